/** The first `length` UTF-16 units, one fewer where the cut would halve an emoji. */
export function cutText(text: string, length: number): string {
  if (text.length <= length) return text;
  const last = text.charCodeAt(length - 1);
  return text.slice(0, last >= 0xd800 && last <= 0xdbff ? length - 1 : length);
}

/** Leaves out the middle: the end tells what kind of file it is. */
export function cutFileName(name: string, length: number): string {
  return name.length <= length ? name : `${cutText(name, length - 13)}…${name.slice(-12)}`;
}

/** Nearly no text holds any of these, so nearly none is looked at closely. */
const oddSign =
  /[\u0300-\u1fff\u200b-\u200f\u202a-\u202e\u2060-\u20ff\u2800\u3164\ua000-\uabff\ud800-\ud83c\udb40\ufdff-\ufeff\uffa0\xad]/;
const turningSign = /[\u202a-\u202e\u2066-\u2069]/g;
const pileOfAccents = /([\u0300-\u036f]{3})[\u0300-\u036f]+/g;
// Eight are more than any script needs, and as many as the longest emoji flag has.
const pileOfSigns =
  /([\p{M}\p{Grapheme_Extend}\p{Emoji_Modifier}\u200d]{8})[\p{M}\p{Grapheme_Extend}\p{Emoji_Modifier}\u200d]+/gu;
const visibleSign = /[^\s\p{M}\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u;

/**
 * A text from outside as it may stand among others: nothing in it turns the direction of what it stands in, no
 * symbol carries a pile of accents, and one of which nothing would be seen is empty.
 */
export function tamed(text: string): string {
  if (!oddSign.test(text)) return text;
  const calm = text.replace(turningSign, '').replace(pileOfAccents, '$1').replace(pileOfSigns, '$1');
  return visibleSign.test(calm) ? calm : '';
}

let segmenter: Intl.Segmenter | undefined;

/** The characters as people see them: an emoji that is made of several signs is one. */
export function graphemesOf(text: string): string[] {
  segmenter ??= new Intl.Segmenter('zh', { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}

/** The order of the texts' code units, the same in every language. */
export function compareText(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

/** Nothing for what is no address. */
export function parseUrl(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base);
  } catch {
    return undefined;
  }
}

/** What can be told of a failure. */
export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** An amount of money, as in "12.50". */
export const plainYuan = (fen: number): string => (fen / 100).toFixed(2);

/** As in "¥12.50". */
export const yuan = (fen: number): string => `¥${plainYuan(fen)}`;

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** A length of time, as in "03:07". */
export function minutesAndSeconds(seconds: number): string {
  return `${twoDigits(Math.trunc(seconds / 60))}:${twoDigits(seconds % 60)}`;
}
