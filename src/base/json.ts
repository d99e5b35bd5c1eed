import { cutText, tamed } from './text';

/** A decoded JSON value. An integer beyond 2^53 is a bigint, so that its digits survive. */
export type JsonValue = string | number | bigint | boolean | null | JsonValue[] | JsonMap;
export type JsonMap = { [key: string]: JsonValue | undefined };

/** A reply whose shape is not what the operation promises. */
export class ParseError extends Error {
  override name = 'ParseError';
}

const longNumber = /(?:^|[[:,\s])-?\d{16,}/;
const quotesAndNumbers = /\\.|"|-?\d[-+.\deE]*/gs;
/** Marks a long integer where only texts and common numbers may stand. No text of anybody begins like it. */
const longMark = `long ${Math.random()} `;
const markedLong = new RegExp(`"${longMark}(-?\\d+)"`, 'g');

export function decodeJson(text: string): JsonValue {
  const value = JSON.parse(text) as JsonValue;
  // Nearly no reply holds a long integer.
  if (!longNumber.test(text)) return value;
  const withTexts = (mark: string) => {
    let isInText = false;
    return text.replace(quotesAndNumbers, (found) => {
      if (found === '"') isInText = !isInText;
      const isLong = !isInText && /^-?\d{16,}$/.test(found) && !Number.isSafeInteger(Number(found));
      return isLong ? `"${mark}${found}"` : found;
    });
  };
  try {
    return JSON.parse(withTexts(longMark), (_key, part) =>
      typeof part === 'string' && part.startsWith(longMark) ? BigInt(part.slice(longMark.length)) : part,
    ) as JsonValue;
  } catch {
    // Something in it is too deep to be gone through. As texts the long integers keep their digits too.
    return JSON.parse(withTexts('')) as JsonValue;
  }
}

/** Leaves out what lies deeper than anything that people send, where the encoder can't follow. */
export function encodeJson(value: unknown): string {
  try {
    return JSON.stringify(value);
  } catch {
    const mark = (_key: string, part: unknown) => (typeof part === 'bigint' ? longMark + part : part);
    return JSON.stringify(withoutDepths(value, 200), mark).replace(markedLong, '$1');
  }
}

function withoutDepths(value: unknown, levels: number): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (levels === 0) return null;
  if (Array.isArray(value)) return value.map((item) => withoutDepths(item, levels - 1));
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, withoutDepths(item, levels - 1)]),
  );
}

export function isMap(value: unknown): value is JsonMap {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/**
 * The value's text form: a text itself, the digits of a number, "true" or "false"; `absent` for null, undefined and a
 * text of which nothing would be seen. All that is read from outside passes here, so it comes out `tamed`.
 */
export function textOf(value: unknown, absent = ''): string {
  if (value === null || value === undefined) return absent;
  const text = typeof value === 'object' ? encodeJson(value) : String(value);
  return text && (tamed(text) || absent);
}

/** For names, titles and previews: the text form as far as one line could show it. */
export function lineOf(value: unknown, absent?: string): string {
  return cutText(textOf(value, absent), 240);
}

/** The first of the keys whose value is neither absent nor null. */
export function firstOf(map: JsonMap, ...keys: string[]): JsonValue | undefined {
  for (const key of keys) {
    const value = map[key];
    if (value !== null && value !== undefined) return value;
  }
  return undefined;
}

const decimalInteger = /^\s*[+-]?\d+\s*$/;

/** Tolerant reading: an integer or decimal text; none for anything else, fractions included. */
export function intOrNone(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isInteger(value) ? value : undefined;
  const text = textOf(value);
  if (!decimalInteger.test(text)) return undefined;
  const number = Number(text);
  // Ids and amounts are below 2^53. A longer one would be rounded to somebody else's, so it counts as unreadable.
  return Number.isSafeInteger(number) ? number : undefined;
}

export function intOf(value: unknown, otherwise = 0): number {
  return intOrNone(value) ?? otherwise;
}

/** Like `intOf`, but a fraction loses its decimals. */
export function truncatedIntOrNone(value: unknown): number | undefined {
  return typeof value === 'number' ? Math.trunc(value) : intOrNone(value);
}

/** Strict reading: only a JSON integer will do. */
export function requiredInt(value: unknown, what: string): number {
  if (typeof value === 'number' && Number.isSafeInteger(value)) return value;
  throw new ParseError(`${what} is not an integer`);
}

export function requiredMap(value: unknown, what = 'data'): JsonMap {
  if (isMap(value)) return value;
  throw new ParseError(`${what} is not an object`);
}

/** Absent gives an empty list; anything but a list fails. */
export function listOf(value: unknown, what = 'data'): JsonValue[] {
  if (value === null || value === undefined) return [];
  if (Array.isArray(value)) return value as JsonValue[];
  throw new ParseError(`${what} is not a list`);
}
