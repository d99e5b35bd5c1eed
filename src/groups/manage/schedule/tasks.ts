/*
 * Names the kinds of scheduled task and turns a task from the service into the words, colours and
 * times shown for it. TaskType is derived from the taskTypes table, so a new kind is added there.
 * The text functions accept incomplete data and fall back to a general wording, the raw status or
 * a dash.
 */
import { type JsonMap, lineOf, textOf, truncatedIntOrNone } from '@/base';
import { clockTime } from '../../times';

export const taskTypes = [
  ['send_message', '定时发消息'],
  ['mute_all_on', '定时全体禁言'],
  ['mute_all_off', '定时全体开言'],
  ['mute_member_on', '定时禁言成员'],
  ['mute_member_off', '定时解除禁言'],
] as const;

export type TaskType = (typeof taskTypes)[number][0];

export function isForMember(type: string): boolean {
  return type.startsWith('mute_member');
}

const statusLooks: Record<string, readonly [text: string, color: string]> = {
  pending: ['待执行', 'var(--vemo-brand)'],
  processing: ['执行中', 'var(--vemo-muted-text)'],
  done: ['已完成', 'var(--vemo-muted-text)'],
  cancelled: ['已取消', 'var(--vemo-text-secondary)'],
  failed: ['失败', 'var(--vemo-badge)'],
};

export function statusLook(status: string): readonly [text: string, color: string] {
  return statusLooks[status] ?? [status, 'var(--vemo-muted-text)'];
}

const longestSummary = 40;

/** What a task will do, in a few words. */
export function taskSummary(task: JsonMap): string {
  const type = textOf(task.task_type);
  if (type === 'send_message') {
    const content = textOf(task.content).trim() || '发送消息';
    return content.length > longestSummary ? `${content.slice(0, longestSummary)}…` : content;
  }
  if (!isForMember(type)) return textOf(task.task_label);
  // Without a name the colon goes too, leaving just the verb.
  const name = lineOf(task.target_nickname).trim();
  return `${type === 'mute_member_on' ? '禁言' : '开言'}${name && `：${name}`}`;
}

/** The service tells the time of a task in milliseconds. */
export function taskTime(executeAt: unknown, now = new Date()): string {
  const ms = truncatedIntOrNone(executeAt) ?? 0;
  if (ms <= 0) return '-';
  const time = new Date(ms);
  // Compares calendar days in the device's time zone, not spans of 24 hours. Date carries an
  // overflowing day into the next month, so 31 December plus 1 is 1 January.
  const isOn = (daysAhead: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead).toDateString() ===
    time.toDateString();
  if (isOn(0)) return `今天 ${clockTime(time)}`;
  if (isOn(1)) return `明天 ${clockTime(time)}`;
  return `${time.getMonth() + 1}月${time.getDate()}日 ${clockTime(time)}`;
}
