import { expect, test } from 'vitest';
import { accountIn, digitsIn, mobileIn } from './typedNumbers';

const mobile = '13800138000';

test.each([
  '138 0013 8000',
  '+86 138-0013-8000',
  '\u202d+86 138 0013 8000\u202c',
  '（＋８６）１３８００１３８０００',
  '+86\u00ad138\u00a00013\u20118000',
  '8613800138000',
  '0086 138 0013 8000',
  '+٨٦ ١٣٨ ٠٠١٣ ٨٠٠٠',
  '۱۳۸۰۰۱۳۸۰۰۰',
  '๑๓๘๐๐๑๓๘๐๐๐',
])('reads a mobile number in %j', (text) => {
  expect(mobileIn(text)).toBe(mobile);
  expect(accountIn(text)).toBe(mobile);
});

test.each([
  ['86', '86'],
  ['8613001234', '8613001234'],
  ['+86 138', '138'],
  ['+852 9123 4567', '85291234567'],
])('leaves of %s the digits %s', (text, digits) => expect(mobileIn(text)).toBe(digits));

test.each([
  [' \u202dzr20240614\u202c ', 'zr20240614'],
  ['ｄｅｍｏ１', 'demo1'],
  ['qingshan-xu_13800138000', 'qingshan-xu_13800138000'],
  ['no.13800138000', 'no.13800138000'],
  ['ﬁona①号', 'ﬁona①号'],
  ['علي٣', 'علي٣'],
  ['👩\u200d💻', '👩\u200d💻'],
])('takes %j for the account %j', (text, account) => expect(accountIn(text)).toBe(account));

test('reads the digits of a card or code', () => {
  expect(digitsIn('\u202d6228-4801 ２３４５\u200b')).toBe('622848012345');
});
