import { expect, it } from 'vitest';
import { idOfRecord } from './keepMessages';

it('the same messages have the same id, which never gets too long', () => {
  expect(idOfRecord(['20', '3', '', '100'])).toBe('merge_100_20_3');
  const long = (length: number) => ['a', 'b'.repeat(length)];
  expect(idOfRecord(long(172))).toHaveLength(180);
  expect(idOfRecord(long(173))).toBe(`merge_a_${'b'.repeat(173)}_2`);
});
