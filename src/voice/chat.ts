import { registerMessageKind } from '@/bubbles';
import { composerSlots } from '@/composer';
import { HoldToTalk } from './HoldToTalk';
import { RecordingCard } from './RecordingCard';
import { VoiceBubble } from './VoiceBubble';
import { voicePlayer } from './voice';

registerMessageKind('voice', {
  Bubble: VoiceBubble,
  look: 'plain',
  open: (message, chat) => voicePlayer.playVoice(message, chat),
  without: ['forward', 'reply'],
});
Object.assign(composerSlots, { HoldToTalk, RecordingCard });
