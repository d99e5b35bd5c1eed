import { clamp } from '@/base';
import type { PixelSize } from '@/platform';

const gap = 4;
const maxHeight = 240;
const shortest = 72;

/** How large a picture that stands alone is shown. One of unknown size gets a square. */
export function fitPicture(picture: PixelSize | undefined, maxWidth: number): PixelSize {
  if (!picture || picture.width <= 0 || picture.height <= 0) return { width: maxWidth, height: maxWidth };
  const ratio = picture.width / picture.height;
  return ratio >= 1
    ? { width: maxWidth, height: clamp(maxWidth / ratio, shortest, maxHeight) }
    : { width: clamp(ratio * maxHeight, shortest, maxWidth), height: maxHeight };
}

/** The square cells of several pictures. */
export function gridOf(count: number, gridWidth: number): { cell: number; columns: number; width: number } {
  const cell = clamp((gridWidth - 2 * gap) / 3, 64, 112);
  const columns = count === 2 || count === 4 ? 2 : 3;
  return { cell, columns, width: cell * columns + gap * (columns - 1) };
}
