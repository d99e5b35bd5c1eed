import { isMap } from './door';
import { type Json, type JsonMap, Refusal } from './Service';

/**
 * Readers of request keys. Query values arrive as text, body values as JSON; both are taken. An absent key and null are
 * the same; a value of another type is refused.
 */
export function textIn(input: JsonMap, key: string, maxLength = Number.POSITIVE_INFINITY): string {
  const value = input[key] ?? '';
  if (typeof value === 'object') throw new Refusal('参数错误');
  const text = String(value);
  // Not by code units, which would cut an emoji in two.
  return text.length > maxLength ? [...text].slice(0, maxLength).join('') : text;
}

/** What people send inside a message may be of any type; only text and numbers have words to show. */
export function wordsOf(value: Json | undefined): string {
  return typeof value === 'object' || value === undefined ? '' : String(value);
}

export function requiredText(input: JsonMap, key: string, message = '参数错误'): string {
  const text = textIn(input, key).trim();
  if (!text) throw new Refusal(message);
  return text;
}

export function intIn(input: JsonMap, key: string, otherwise = 0): number {
  const value = input[key] ?? undefined;
  if (typeof value === 'object' || typeof value === 'boolean') throw new Refusal('参数错误');
  return readInt(value) ?? otherwise;
}

/** How many items a request asks for, between 1 and `most`. */
export function limitIn(input: JsonMap, otherwise: number, most: number): number {
  return Math.min(Math.max(intIn(input, 'limit', otherwise), 1), most);
}

function readInt(value: Json | undefined): number | undefined {
  const number = typeof value === 'string' || typeof value === 'number' ? Number(value) : Number.NaN;
  return Number.isSafeInteger(number) ? number : undefined;
}

/** Undefined when the key is absent or null, which means "unchanged". */
export function flagIn(input: JsonMap, key: string): boolean | undefined {
  const value = input[key] ?? undefined;
  if (value !== undefined && typeof value !== 'boolean') throw new Refusal('参数错误');
  return value;
}

export function listIn(input: JsonMap, key: string): Json[] {
  const value = input[key] ?? [];
  if (!Array.isArray(value)) throw new Refusal('参数错误');
  return value;
}

/** Each user once. What is no id reads as 0, which is nobody's. */
export function uidsIn(input: JsonMap, key: string): number[] {
  return [...new Set(listIn(input, key).map((value) => readInt(value) ?? 0))];
}

export function mapIn(input: JsonMap, key: string): JsonMap {
  const value = input[key] ?? {};
  if (!isMap(value)) throw new Refusal('参数错误');
  return value;
}
