import { ParleyEmojiText } from '@/bubbles';
import css from './MarkedText.module.css';

/** A message's text with its emoji as pictures, and what was searched for in colour. */
export function MarkedText({
  text,
  keyword,
  emojiSize,
}: {
  text: string;
  keyword: string;
  emojiSize?: number;
}) {
  return ParleyEmojiText.spans(text, emojiSize).map((piece, at) =>
    typeof piece === 'string' ? <Marked key={at} text={piece} keyword={keyword} /> : piece,
  );
}

function Marked({ text, keyword }: { text: string; keyword: string }) {
  return splitAtHits(text, keyword).map((part, at) =>
    at % 2 === 0 ? (
      part
    ) : (
      <mark key={at} className={css.hit}>
        {part}
      </mark>
    ),
  );
}

/** Every second part is a hit. */
export function splitAtHits(text: string, keyword: string): string[] {
  if (!keyword) return [text];
  const literal = keyword.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  return text.split(new RegExp(`(${literal})`, 'giu'));
}
