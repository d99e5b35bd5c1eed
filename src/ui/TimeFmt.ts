import { parseServiceTime, parseTime, twoDigits } from '@/base';

const weekdays = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六'];
const minTimeGapMs = 5 * 60_000;

/** The short labels made of the service's time texts, in the device's time zone. */
export const TimeFmt = {
  /** Between the messages of a chat. */
  chat(text: string, nowMs = Date.now()): string {
    const time = parse(text);
    if (!time) return '';
    const days = daysBetween(time, new Date(nowMs));
    if (days === 0) return hourMinute(time);
    if (days === 1) return `昨天 ${hourMinute(time)}`;
    if (days >= 2 && days <= 6) return `${weekdays[time.getDay()]} ${hourMinute(time)}`;
    return dated(time, nowMs);
  },

  /** On a conversation row. */
  conversation(text: string, nowMs = Date.now()): string {
    const time = parse(text);
    if (!time) return text.length < 17 ? text : text.slice(5, 16).replace('T', ' ');
    const now = new Date(nowMs);
    const days = daysBetween(time, now);
    if (days === 0) return hourMinute(time);
    if (days === 1) return '昨天';
    const monthDay = `${time.getMonth() + 1}/${time.getDate()}`;
    return time.getFullYear() === now.getFullYear() ? monthDay : `${time.getFullYear()}/${monthDay}`;
  },

  /** On a quoted message. */
  quoteMeta(text: string, nowMs = Date.now()): string {
    const time = parse(text);
    return time ? dated(time, nowMs) : '';
  },

  /** Day and second, as in "2026-05-06 09:30:15". A text that names no zone stays as it was written. */
  full(text: string): string {
    const ms = /(Z|[+-]\d\d:?\d\d)$/i.test(text) ? parseTime(text) : undefined;
    if (ms === undefined) return text.replace('T', ' ').replace(/\..*/s, '').replaceAll('Z', '');
    const time = new Date(ms);
    return `${dayText(time)} ${hourMinute(time)}:${twoDigits(time.getSeconds())}`;
  },

  /** Whether a chat shows the time above a message, given the message before it. */
  shouldShowChatTime(previous: string | undefined, text: string): boolean {
    const time = parse(text);
    if (!time) return false;
    const previousTime = parse(previous ?? '');
    return !previousTime || Math.abs(time.getTime() - previousTime.getTime()) >= minTimeGapMs;
  },
};

function parse(text: string): Date | undefined {
  const ms = parseTime(text) ?? parseServiceTime(text);
  return ms === undefined ? undefined : new Date(ms);
}

/** Calendar days from `from` to `to`. Rounded, since a day with a change of the clocks has 23 or 25 hours. */
function daysBetween(from: Date, to: Date): number {
  return Math.round((midnight(to) - midnight(from)) / 86_400_000);
}

function midnight(time: Date): number {
  return new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime();
}

/** As in "2026-05-06". */
export function dayText(time: Date): string {
  return [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-');
}

function hourMinute(time: Date): string {
  return `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

function dated(time: Date, nowMs: number): string {
  const label = `${time.getMonth() + 1}月${time.getDate()}日 ${hourMinute(time)}`;
  const year = time.getFullYear();
  return year === new Date(nowMs).getFullYear() ? label : `${year}年${label}`;
}
