/*
 * Checks that long integers survive decoding and encoding, and that malformed text still throws.
 */
import { expect, test } from 'vitest';
import { decodeJson, encodeJson } from './json';

const long = '12345678901234567890';

// 9007199254740991 is 2^53 - 1 and stays a number; 9007199254740993 would be rounded, so it
// becomes a bigint.
test.each([
  ['an id', `{"id":${long},"a":[-${long}, 1.5]}`, { id: BigInt(long), a: [-BigInt(long), 1.5] }],
  ['digits in a text', `{"t":"\\\\\\",${long}:","n":${long}}`, { t: `\\",${long}:`, n: BigInt(long) }],
  ['a long fraction', '[0.1234567890123456, 1234567890123456e30]', [0.1234567890123456, 1234567890123456e30]],
  [
    'the largest common integer',
    '[9007199254740991,9007199254740993]',
    [9007199254740991, 9007199254740993n],
  ],
])('%s keeps its digits both ways', (_what, text, value) => {
  const decoded = decodeJson(text);
  expect(decoded).toEqual(value);
  // Values are compared, not texts, since encoding drops spaces and may write a number
  // differently.
  expect(decodeJson(encodeJson(decoded))).toEqual(value);
});

test('what is no JSON is refused, with long integers as well', () => {
  for (const text of [`{"id":0${long}}`, `{"id":${long}`, `["${long},${long}]`])
    expect(() => decodeJson(text)).toThrow(SyntaxError);
});
