import { registerMessageKind } from '@/bubbles';
import { MomentShareBubble } from './share/MomentShareBubble';
import { openSharedMoment } from './share/openSharedMoment';

registerMessageKind('moment_share', { Bubble: MomentShareBubble, look: 'card', open: openSharedMoment });
