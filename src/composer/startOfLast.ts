import { ParleyEmojiCatalog } from '@/bubbles';

const characters = new Intl.Segmenter('zh', { granularity: 'grapheme' });

/** Where the last thing that one sees of a text begins: a classic emoji or a character, however long. */
export function startOfLast(text: string): number {
  const emoji = ParleyEmojiCatalog.findTokenHits(text).at(-1);
  if (emoji?.end === text.length) return emoji.start;
  return Array.from(characters.segment(text)).at(-1)?.index ?? 0;
}
