import { parseTime, twoDigits } from '@/base';

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;

/** How long ago a moment was posted. */
export function relativeTime(text: string, nowMs = Date.now()): string {
  const time = localTime(text);
  if (!time) return rawTime(text);
  const ageMs = nowMs - time.getTime();
  const days = Math.round((midnight(new Date(nowMs)) - midnight(time)) / dayMs);
  // A day on which clocks are put back has 25 hours.
  if (ageMs < dayMs || days === 0) return shortAge(ageMs);
  if (days === 1) return '昨天';
  return days < 7 ? `${days}天前` : monthAndDay(time, nowMs);
}

/** The day under which an album shows a moment; empty when its time can't be read. */
export function albumDay(text: string, nowMs = Date.now()): string {
  const time = localTime(text);
  if (!time) return '';
  const days = Math.round((midnight(new Date(nowMs)) - midnight(time)) / dayMs);
  return ['今天', '昨天'][days] ?? monthAndDay(time, nowMs);
}

/** When somebody liked or commented. */
export function noticeTime(text: string, nowMs = Date.now()): string {
  const time = localTime(text);
  if (!time) return rawTime(text);
  const ageMs = nowMs - time.getTime();
  const isToday = time.getDate() === new Date(nowMs).getDate();
  return ageMs < 60 * minuteMs || (ageMs < dayMs && isToday) ? shortAge(ageMs) : monthAndDay(time, nowMs);
}

/** On a moment's own page: 2024年 3月 5日 09:07. */
export function postTime(text: string): string {
  const time = localTime(text);
  return time ? `${time.getFullYear()}年 ${dayAndHour(time)}` : rawTime(text);
}

export function commentTime(text: string, nowMs = Date.now()): string {
  const time = localTime(text);
  if (!time) return '';
  return time.getFullYear() === new Date(nowMs).getFullYear() ? dayAndHour(time) : postTime(text);
}

function localTime(text: string): Date | undefined {
  const ms = parseTime(text);
  return ms === undefined ? undefined : new Date(ms);
}

/** What can't be read as a time is shown as it came, without the technical parts. */
function rawTime(text: string): string {
  return text.replace('T', ' ').split('.')[0]!;
}

/** A time ahead of the device's clock is now. */
function shortAge(ageMs: number): string {
  const minutes = Math.floor(ageMs / minuteMs);
  if (minutes < 1) return '刚刚';
  return minutes < 60 ? `${minutes}分钟前` : `${Math.floor(minutes / 60)}小时前`;
}

function monthAndDay(time: Date, nowMs: number): string {
  const label = `${time.getMonth() + 1}月${time.getDate()}日`;
  const year = time.getFullYear();
  return year === new Date(nowMs).getFullYear() ? label : `${year}年${label}`;
}

function dayAndHour(time: Date): string {
  const [hour, minute] = [time.getHours(), time.getMinutes()].map(twoDigits);
  return `${time.getMonth() + 1}月 ${time.getDate()}日 ${hour}:${minute}`;
}

function midnight(time: Date): number {
  return new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime();
}
