/*
 * Registers message kinds with their looks and tap actions as a side effect of being imported.
 * Kinds without `menu` or `without` leave the message menu unrestricted here.
 */
import { openFile } from '../link/openFile';
import { ImageBubble } from './ChatBubbleMedia';
import { VideoBubble } from './ChatVideoBubble';
import { FileBubble } from './FileMessageBubble';
import { registerMessageKind } from './messageKinds';
import { openPicture, openVideo } from './openers';
import { TextBody } from './TextBody';
import { CardBubble } from './UserCardBubble';

// `kindOf` relies on this entry for types that nobody registered. It has no `open`, so a tap on
// the bubble as a whole does nothing.
registerMessageKind('text', { Bubble: TextBody, look: 'plain' });
registerMessageKind('image', {
  Bubble: ImageBubble,
  look: 'media',
  open: openPicture,
  menu: ['emoji', 'forward', 'delete', 'multi', 'recall', 'fav', 'reply'],
});
registerMessageKind('video', { Bubble: VideoBubble, look: 'media', open: openVideo });
registerMessageKind('file', { Bubble: FileBubble, look: 'card', open: openFile });
registerMessageKind('user_card', {
  Bubble: CardBubble,
  look: 'card',
  open: ({ userCardData }, chat) => chat.openProfile(userCardData?.user_id ?? 0, userCardData),
});
