/*
 * Draws a chat-history record as a card with a title, a few preview lines and a footer. The bubble
 * hands over its message's content, while ItemContent uses the card directly for a record inside a
 * record.
 */
import type { JsonMap } from '@/base';
import type { BubbleProps } from '@/bubbles';
import css from './ChatHistoryBubble.module.css';
import { ChatHistoryUtil } from './ChatHistoryUtil';

export function ChatHistoryBubble({ message }: BubbleProps) {
  return <ChatHistoryCard record={message.content} />;
}

export function ChatHistoryCard({ record }: { record: JsonMap }) {
  // Cut before the lines are made, so a long record needs no more than four previews. Items that
  // aren't an array become an empty list, which shows the line for zero messages.
  const lines = ChatHistoryUtil.parseItems(record.items).slice(0, 4).map(ChatHistoryUtil.previewLine);
  return (
    <span className={css.card}>
      <span className={css.title}>{ChatHistoryUtil.titleOf(record)}</span>
      {(lines.length > 0 ? lines : ['共 0 条消息']).map((line, index) => (
        <span key={index} className={css.line}>
          {line}
        </span>
      ))}
      <span className={css.foot}>聊天记录</span>
    </span>
  );
}
