import { parse } from 'lossless-json';
import { isMap, type JsonMap } from '@/base';

/** The object that a code's text holds, with its numbers as they are written there: 12.0 is no id. */
export function jsonPayload(text: string): JsonMap | undefined {
  if (!text.startsWith('{')) return undefined;
  try {
    const value = parse(text, undefined, (digits) => digits);
    return isMap(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
