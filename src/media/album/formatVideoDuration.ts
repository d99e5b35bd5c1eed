/*
 * Turns a number of seconds into the text for a video's length.
 */
import { clamp, twoDigits } from '@/base';

/** "01:15", or "1:02:05" from an hour on. */
export function formatVideoDuration(seconds: number): string {
  // The cap is 99 × 3600, so hours never need three digits.
  const whole = clamp(Math.trunc(seconds), 0, 356_400);
  const two = (value: number) => twoDigits(Math.trunc(value) % 60);
  const hours = Math.trunc(whole / 3600);
  return `${hours > 0 ? `${hours}:` : ''}${two(whole / 60)}:${two(whole)}`;
}
