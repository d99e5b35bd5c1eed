import { expect, test } from 'vitest';
import { fenOf, typeAmount } from './amountText';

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
  ['.', undefined],
])('%s is %s fen', (text, fen) => expect(fenOf(text)).toBe(fen));
