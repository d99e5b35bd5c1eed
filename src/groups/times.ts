import { parseTime } from '@/base';

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function clockTime(time: Date): string {
  return `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

/** Day and minute, as in "2026-05-06 09:30". */
export function fullTime(time: Date): string {
  const day = [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-');
  return `${day} ${clockTime(time)}`;
}

/** A time of the service to the second. It is the device's where the text names its zone, else as it was written. */
export function noticeTime(text: string): string {
  const ms = /(Z|[+-]\d\d:?\d\d)$/i.test(text) ? parseTime(text) : undefined;
  if (ms === undefined) return text.replace('T', ' ').replace(/\..*/s, '');
  const time = new Date(ms);
  return `${fullTime(time)}:${twoDigits(time.getSeconds())}`;
}
