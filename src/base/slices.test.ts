import { expect, it } from 'vitest';
import { sortInSlices } from './slices';

it.each([0, 1, 200, 1500])('sorts %i items as `sort` does, equal ones in their order', async (count) => {
  const items = Array.from({ length: count }, (_, index) => ({ key: (index * 7919) % 101, index }));
  const compare = (a: { key: number }, b: { key: number }) => a.key - b.key;
  expect(await sortInSlices(items, compare)).toEqual(items.toSorted(compare));
});
