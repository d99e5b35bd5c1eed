/*
 * Checks how tasks are summed up and dated, and walks one NewTask through its refusals up to a
 * request that goes out. The last test depends on its order: type, target and time carry over from
 * step to step, and the fake clock moves only where it is told to.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { TimeFmt } from '@/ui';
import { NewTask } from './NewTask';
import { taskSummary, taskTime } from './tasks';

test.each([
  [{ task_type: 'send_message', content: ` ${'山'.repeat(40)} ` }, '山'.repeat(40)],
  [{ task_type: 'send_message', content: '山'.repeat(41) }, `${'山'.repeat(40)}…`],
  [{ task_type: 'send_message' }, '发送消息'],
  [{ task_type: 'mute_member_on', target_nickname: ' 陈屿 ' }, '禁言：陈屿'],
  [{ task_type: 'mute_member_off' }, '开言'],
  [{ task_type: 'mute_all_on', task_label: '定时全体禁言' }, '定时全体禁言'],
])('%o is told as %s', (task, summary) => {
  expect(taskSummary(task)).toBe(summary);
});

// Late on the last day of December, tomorrow lies in another month and year. Five past midnight
// has long gone by but is still today.
test('times are near days or dates, in the time of the device', () => {
  const now = new Date(2026, 11, 31, 23, 50);
  const at = (...time: [number, number, number, number, number]) =>
    taskTime(new Date(...time).getTime(), now);
  expect(at(2026, 11, 31, 0, 5)).toBe('今天 00:05');
  expect(at(2027, 0, 1, 8, 0)).toBe('明天 08:00');
  expect(at(2027, 0, 2, 8, 0)).toBe('1月2日 08:00');
  expect([taskTime(0, now), taskTime('soon', now)]).toEqual(['-', '-']);

  const time = new Date(2026, 4, 6, 12, 30, 5);
  expect(TimeFmt.full(time.toISOString())).toBe('2026-05-06 12:30:05');
  expect(TimeFmt.full('2026-05-06T12:30:05.123')).toBe('2026-05-06 12:30:05');
});

test('a task is sent once it is complete, in seconds', async () => {
  const clock = new FakeClock(1_800_000_000_500);
  const create = vi.fn(async () => ({}));
  const toast = vi.fn();
  const ensureVip = vi.fn(async () => false);
  const parts = { clock, api: { groupScheduleCreate: create }, ensureVip, toast, close() {} };
  const task = new NewTask('7', { ...parts, isMuteAllLocked: false });
  task.enter();
  // A second task, since the lock is fixed at construction. It must be refused before the
  // membership question comes up.
  const locked = new NewTask('7', { ...parts, isMuteAllLocked: true });
  locked.setType('mute_all_on');
  await locked.submit();
  expect(toast).toHaveBeenCalledWith('该项已被平台锁定，无法修改', 4000);
  expect(ensureVip).not.toHaveBeenCalled();
  const refusal = async () => {
    toast.mockClear();
    await task.submit();
    expect(create).not.toHaveBeenCalled();
    return toast.mock.calls[0]?.[0];
  };
  task.setContent('  ');
  expect(await refusal()).toBe('请输入要发送的内容');
  task.setType('mute_all_on');
  // The refused membership ends submit without a toast, so there is no message to give back.
  expect(await refusal()).toBeUndefined();
  task.setType('mute_member_on');
  expect(await refusal()).toBe('请选择成员');
  task.setTarget({ user_id: '5' });
  task.setTime(new Date(clock.now() + 59_000));
  expect(toast).toHaveBeenLastCalledWith('执行时间须至少 1 分钟后', 4000);
  // The refused time left the first one in place, 300 seconds after the start. With 246 gone only
  // 54 remain, fewer than submit accepts.
  await clock.advance(246_000);
  expect(await refusal()).toBe('执行时间须至少 1 分钟后');

  task.setTime(new Date(clock.now() + 60_000));
  task.setType('mute_member_off');
  await task.submit();
  // The start of 1,800,000,000.5 seconds plus 246 and 60 gives 1,800,000,306.5, and the half
  // second is cut off.
  const executeAtSeconds = 1_800_000_306;
  expect(create).toHaveBeenCalledWith('7', {
    taskType: 'mute_member_off',
    executeAtSeconds,
    content: '',
    targetUserId: 5,
  });
});
