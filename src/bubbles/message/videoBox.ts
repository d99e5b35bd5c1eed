/*
 * Works out the size of a video's box and the text for its length.
 */
import { clamp, twoDigits } from '@/base';

/** In px. */
export function videoBox(width: number, height: number): { width: number; height: number } {
  // Unknown sizes end here, which also keeps a zero height out of the division.
  if (width < 1 || height < 1) return { width: 160, height: 200 };
  const ratio = width / height;
  // 1920×1080 gives 180×101.25, and 1080×1920 gives 112.5×200.
  return ratio >= 1
    ? { width: 180, height: clamp(180 / ratio, 100, 180) }
    : { width: clamp(ratio * 200, 100, 160), height: 200 };
}

/** "0:07" or "60:00"; nothing for an unknown length. */
export function videoLength(seconds: number): string {
  if (seconds < 1) return '';
  return `${Math.floor(seconds / 60)}:${twoDigits(Math.floor(seconds) % 60)}`;
}
