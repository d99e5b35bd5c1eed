/*
 * Pins masking with the default stars, with other stars, and for a number too short to mask.
 */
import { expect, test } from 'vitest';
import { maskMobile } from './mobile';
import { mobile } from './testing';

test('a mobile number is shown without its middle', () => {
  expect([maskMobile(mobile), maskMobile(mobile, '****'), maskMobile('123456')]).toEqual([
    '138 **** 8000',
    '138****8000',
    '123456',
  ]);
});
