import { type Json, type JsonMap, Refusal } from './Service';

/** Readers of request keys. Query values arrive as text, body values as JSON; both are taken. */
export function textIn(input: JsonMap, key: string, maxLength = 20_000): string {
  const value = input[key];
  if (value === undefined || value === null) return '';
  if (typeof value === 'object') throw new Refusal('参数错误');
  return String(value).slice(0, maxLength);
}

export function requiredText(input: JsonMap, key: string, message = '参数错误'): string {
  const text = textIn(input, key).trim();
  if (!text) throw new Refusal(message);
  return text;
}

export function intIn(input: JsonMap, key: string, otherwise = 0): number {
  const number = Number(input[key] ?? Number.NaN);
  return Number.isSafeInteger(number) ? number : otherwise;
}

/** Undefined when the key is absent or null, which means "unchanged". */
export function flagIn(input: JsonMap, key: string): boolean | undefined {
  const value = input[key];
  return typeof value === 'boolean' ? value : undefined;
}

export function listIn(input: JsonMap, key: string): Json[] {
  const value = input[key];
  return Array.isArray(value) ? value : [];
}

export function mapIn(input: JsonMap, key: string): JsonMap {
  const value = input[key];
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {};
}
