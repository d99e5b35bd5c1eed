/*
 * Fills the table of `bubbleTable` when it is imported; it exports nothing. A later registration
 * for the same type would replace the one made here.
 */
import { registerBubble } from './bubbleTable';
import { CallLine } from './CallLine';
import { ImageBubble } from './ChatBubbleMedia';
import { FileBubble } from './FileMessageBubble';
import { RedPacket, Transfer } from './moneyMessages';
import { TextBody } from './TextBody';
import { CardBubble } from './UserCardBubble';
import { VoiceLine } from './VoiceLine';

// `bubbleFor` falls back to this entry without checking that it exists, so it must stay.
registerBubble('text', { Bubble: TextBody, look: 'plain' });
registerBubble('voice', { Bubble: VoiceLine, look: 'plain' });
registerBubble('call', { Bubble: CallLine, look: 'plain' });
registerBubble('image', { Bubble: ImageBubble, look: 'media' });
registerBubble('file', { Bubble: FileBubble, look: 'card' });
registerBubble('user_card', { Bubble: CardBubble, look: 'card' });
registerBubble('red_packet', { Bubble: RedPacket, look: 'card' });
registerBubble('transfer', { Bubble: Transfer, look: 'card' });
