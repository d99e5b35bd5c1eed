/*
 * Feeds `sizeInHeader` short headers built by hand. Most describe a picture 40 wide and 30 high,
 * so swapped sides or a wrong byte order show up.
 */
import { expect, test } from 'vitest';
import { sizeInHeader } from './sizeInHeader';

/**
 * Latin-1 keeps each character one byte; in UTF-8 the `\x89` of PNG would become two.
 */
const bytes = (...parts: (string | number[])[]) =>
  new DataView(
    Uint8Array.from(
      parts.flatMap((part) => (typeof part === 'string' ? [...Buffer.from(part, 'latin1')] : part)),
    ).buffer,
  );

const frame = [0xff, 0xc0, 0, 17, 8, 0, 30, 0, 40];
const exif = (orientation: number) => [
  ...[0xff, 0xe1, 0, 34, ...Buffer.from('Exif\0\0MM')],
  ...[0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0],
];

test.each([
  ['PNG', bytes('\x89PNG\r\n\x1a\n', [0, 0, 0, 13], 'IHDR', [0, 0, 0, 40, 0, 0, 0, 30])],
  ['GIF', bytes('GIF89a', [40, 0, 30, 0])],
  ['lossy WebP', bytes('RIFF....WEBPVP8 ', [0, 0, 0, 0, 0, 0, 0, 0x9d, 1, 0x2a, 40, 0, 30, 0])],
  ['lossless WebP', bytes('RIFF....WEBPVP8L', [0, 0, 0, 0, 0x2f, 39, 0x40, 7, 0])],
  ['extended WebP', bytes('RIFF....WEBPVP8X', [0, 0, 0, 0, 0, 0, 0, 0, 39, 0, 0, 29, 0, 0])],
  ['JPEG', bytes([0xff, 0xd8], exif(3), frame)],
])('%s', (_, header) => {
  expect(sizeInHeader(header)).toEqual({ width: 40, height: 30 });
});

test('a JPEG that lies on its side is measured upright', () => {
  expect(sizeInHeader(bytes([0xff, 0xd8], exif(6), frame))).toEqual({ width: 30, height: 40 });
});

test('Exif entries that a segment only claims are not looked for behind it', () => {
  const claim = [0xff, 0xe1, 0, 18, ...Buffer.from('Exif\0\0MM'), 0, 42, 0, 0, 0, 8, 0xff, 0xff];
  // The eight zeros put this false entry exactly where the claimed directory's second entry would
  // lie. A reader that believed the count of 65535 would find orientation 6 there and give 30 by
  // 40.
  const comment = [0xff, 0xfe, 0, 22, ...Array(8).fill(0), 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0];
  expect(sizeInHeader(bytes([0xff, 0xd8], claim, comment, frame))).toEqual({ width: 40, height: 30 });
});

test('a file that ends within its header has no size', () => {
  // The segment's length leads to offset 20, past the end. `GIF8` is recognised but lacks its
  // size, and the empty file matches no format.
  expect(sizeInHeader(bytes([0xff, 0xd8, 0xff, 0xe0, 0, 16]))).toBeUndefined();
  expect(sizeInHeader(bytes('GIF8'))).toBeUndefined();
  expect(sizeInHeader(bytes(''))).toBeUndefined();
});
