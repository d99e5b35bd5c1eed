import { memo } from 'react';
import { type BubbleProps, bubbleFor } from './bubbleTable';
import css from './MessageBubble.module.css';
import './ownBubbles';

/**
 * What a message shows in a chat, with the ground it stands on. What opens the message as a whole (a picture, a
 * file, a red packet) is the row's to do; the bubble only reacts where it has controls of its own.
 */
export const MessageBubble = memo(function MessageBubble(props: BubbleProps) {
  const { Bubble, look } = bubbleFor(props.message);
  return (
    <div className={`${css[look]} ${props.isMine ? css.mine : css.theirs}`}>
      <Bubble {...props} />
    </div>
  );
});
