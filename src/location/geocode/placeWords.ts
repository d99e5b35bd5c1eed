import { cutText, textOf } from '@/base';

/** What somebody reads about a point: a short name, and the line under it. */
export interface ReverseGeocodeResult {
  name: string;
  address: string;
}

export function looksLikeCoord(text: string): boolean {
  const trimmed = text.trim();
  return /^-?\d+(\.\d+)?\s*[,，]\s*-?\d+(\.\d+)?$/.test(trimmed) || /^-?\d+\.\d{4,}$/.test(trimmed);
}

/** The answer with both texts filled, or nothing when neither says anything. */
export function normalize(answer: ReverseGeocodeResult | undefined): ReverseGeocodeResult | undefined {
  if (!answer) return undefined;
  const { name, address } = answer;
  const isNamed = !isBadText(name);
  if (isBadText(address)) return isNamed ? { name, address: name } : undefined;
  return { name: isNamed ? name : shortFromAddress(address), address };
}

function isBadText(text: string): boolean {
  const trimmed = text.trim();
  return trimmed === '' || trimmed === '选定位置' || looksLikeCoord(trimmed);
}

export function shortFromAddress(address: string): string {
  const trimmed = address.trim();
  if (trimmed.length <= 18) return trimmed;
  const last = trimmed.split(/[·\s]+/).findLast(Boolean) ?? '';
  return last.length > 1 && !looksLikeCoord(last) ? last : cutText(trimmed, 18);
}

/** Empty when none of the values is a word. */
export function firstWord(...values: unknown[]): string {
  return words(values).find((text) => !looksLikeCoord(text)) ?? '';
}

/** All different words in a row, as Chinese addresses are written. */
export function joinWords(...values: unknown[]): string {
  return [...new Set(words(values))].join('');
}

function words(values: unknown[]): string[] {
  return values.map((value) => textOf(value).trim()).filter((text) => text !== '' && text !== 'null');
}
