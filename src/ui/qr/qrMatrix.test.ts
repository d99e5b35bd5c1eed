/*
 * Checks qrMatrix against fixed results at its default error correction, "H": some rows of a small
 * code, the hash of a large one, and the longest text that still fits.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { qrMatrix } from './qrMatrix';

// Both codes agree, module by module, with those of an independent encoder.
test('a short text gives the smallest code', () => {
  const rows = qrMatrix('vemo')!.map((row) => row.map((isDark) => (isDark ? '#' : '.')).join(''));
  expect(rows.slice(8, 14)).toEqual([
    '..###.#.####.###..###',
    '###..#.#....##.#.##.#',
    '###...##..##.#..####.',
    '..#.#...#.#.##.####.#',
    '.#.#.##...#..#..#..#.',
    '........###...#..#.##',
  ]);
});

test('a long address spreads over several blocks', () => {
  const rows = qrMatrix(`https://example.com/${'a1'.repeat(90)}`)!.map((row) => row.map(Number).join(''));
  // A side has 17 + 4 × version modules, so 77 is version 15.
  expect(rows).toHaveLength(77);
  expect(createHash('sha256').update(rows.join('\n')).digest('hex')).toMatch(/^52852428e2b9784b/);
});

test('a text beyond the largest code gives none', () => {
  // 177 is version 40, the largest; at "H" it holds 1273 bytes.
  expect(qrMatrix('x'.repeat(1273))).toHaveLength(177);
  expect(qrMatrix('x'.repeat(1274))).toBeUndefined();
});
