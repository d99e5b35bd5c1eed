import { type JsonMap, textOf } from '@/base';
import { ParleyEmojiText } from '@/bubbles';

/** What a comment says. One that is nothing but a picture says so. */
export function CommentWords({ comment, emojiSize }: { comment: JsonMap; emojiSize: number }) {
  const text = textOf(comment.content);
  if (!text && textOf(comment.image).trim()) return '[图片]';
  return <ParleyEmojiText text={text} emojiSize={emojiSize} />;
}
