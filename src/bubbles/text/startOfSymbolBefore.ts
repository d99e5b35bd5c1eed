import { ParleyEmojiCatalog } from './ParleyEmojiCatalog';

const segmenter = new Intl.Segmenter('zh', { granularity: 'grapheme' });

/** Where the emoji or character that ends at the cursor begins: what one press of a backspace key deletes. */
export function startOfSymbolBefore(text: string, cursor: number): number {
  const before = text.slice(0, cursor);
  const token = ParleyEmojiCatalog.findTokenHits(before).at(-1);
  if (token?.end === cursor) return token.start;
  return segmenter.segment(before).containing(cursor - 1)?.index ?? 0;
}
