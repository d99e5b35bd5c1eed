/*
 * Draws a message by its kind, which supplies the bubble, the look and perhaps a tap action.
 * './ownKinds' is imported only for what it does on loading.
 */
import { memo } from 'react';
import css from './MessageBubble.module.css';
import { type BubbleProps, kindOf } from './messageKinds';
import './ownKinds';

/** What a message shows in a chat, with the ground it stands on. */
export const MessageBubble = memo(function MessageBubble(props: BubbleProps) {
  // memo compares props by identity, so a changed message has to arrive as a new object to be
  // drawn again.
  const { message, isMine, chat } = props;
  const { Bubble, look, open } = kindOf(message);
  const className = `${css[look]} ${isMine ? css.mine : css.theirs}`;
  if (!open)
    return (
      <div className={className}>
        <Bubble {...props} />
      </div>
    );
  return (
    <button type="button" className={className} onClick={() => void open(message, chat)}>
      <Bubble {...props} />
    </button>
  );
});
