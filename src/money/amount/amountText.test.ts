import { expect, test } from 'vitest';
import { dropSmallDecimals, fenOf, typeAmount } from './amountText';

test.each([
  ['05', '5', 500],
  ['00', '0', 0],
  ['.', '0.', 0],
  ['1.2.34', '1.23', 123],
  ['123456789', '1234567', 123_456_700],
  ['12345678.999', '1234567.99', 123_456_799],
  ['12.', '12.', 1200],
  ['8.2xx', '', undefined],
])('the keys %s write %s, which is %s fen', (keys, text, fen) => {
  const typed = [...keys].reduce((amount, key) => typeAmount(amount, key === 'x' ? 'del' : key), '');
  expect(keys.includes('x') ? typeAmount(typed, 'del') : typed).toBe(text);
  expect(fenOf(text)).toBe(fen);
});

test.each([
  ['0.004', 0],
  ['0.005', 1],
  ['1.005', 101],
  ['1.2.3', undefined],
  ['8,88', 888],
  ['8。88', 888],
  ['１２，5', 1250],
  ['1,28', 128],
  ['1,280', 128_000],
  ['1，280.50', 128_050],
  ['1,234,567.8', 123_456_780],
  ['1 000', 100_000],
  ['￥8.88 元', 888],
  ['١٢٫٥', 1250],
  ['۱٬۲۸۰٫۵۰', 128_050],
  ['๘.๘๘', 888],
  ['1,2800', undefined],
  ['0,888', undefined],
  ['8,88,8', undefined],
  ['8 88', undefined],
  ['12a', undefined],
  ['.', undefined],
])('%s is %s fen', (text, fen) => expect(fenOf(text)).toBe(fen));

test.each([
  ['12.345', '12.34'],
  ['1,280。559', '1,280。55'],
  ['١٢٫٣٤٥', '١٢٫٣٤'],
  ['1.2.3', '1.2.3'],
  ['1.234,5', '1.234,5'],
])('of the typed %s the field keeps %s', (text, kept) => expect(dropSmallDecimals(text)).toBe(kept));
