/*
 * Formats dates in the device's local time; clockTime is also the second half of fullTime.
 */
import { twoDigits } from '@/base';
import { dayText } from '@/ui';

export function clockTime(time: Date): string {
  return `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

/** Day and minute, as in "2026-05-06 09:30". */
export function fullTime(time: Date): string {
  return `${dayText(time)} ${clockTime(time)}`;
}
