/*
 * Checks how GroupNoticeEdit decides what to save and which message it ends with. Each test gets
 * its edit from editOf, which joins it to a stubbed service and to shared mocks for saving, toasts
 * and closing. The cases cover untouched values taken from the group's present state, locks on
 * either half, and edits that differ in spaces alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { GroupInfo } from '@/service';
import { GroupNoticeEdit } from './GroupNoticeEdit';

const saved = vi.fn(async () => ({}));
const toast = vi.fn();
const close = vi.fn();
// The mocks are shared by the whole file, so without this the call counts of one case would run
// into the next.
beforeEach(() => vi.clearAllMocks());

/**
 * Leaving out the group makes groupInfo reject, which stands for a failed lookup. The edit itself
 * opens on the notice "旧" and a blank prompt.
 */
function editOf(now: GroupInfo | undefined) {
  const groupInfo = async () => now ?? Promise.reject(new Error('offline'));
  const shown = new GroupInfo({ notice: '旧', checkinSuccessPrompt: ' ' });
  const edit = new GroupNoticeEdit('7', shown, {
    api: { groupInfo, updateGroupProfile: saved },
    toast,
    close,
  });
  edit.enter();
  return edit;
}

test('sends what was left alone as the group has it by now', async () => {
  const edit = editOf(new GroupInfo({ checkinPromptEnabled: true, checkinSuccessPrompt: '到！' }));
  edit.toggleCheckin();
  await edit.submit();
  const checkin = { checkinEnabled: true, checkinPromptEnabled: true, checkinSuccessPrompt: '到！' };
  // One call shows that the unchanged notice isn't sent. The prompt is "到！" from the fetched
  // group, not the one the edit was opened with.
  expect(saved.mock.calls).toEqual([['7', checkin]]);
  expect(close).toHaveBeenCalledWith(true);
});

// With check-in alone locked, the notice has been saved before the error, hence one call. With no
// group to ask, nothing counts as locked and both saves go out, hence two.
test.each<[locks: string[] | undefined, changesCheckin: boolean, message: string, calls: number]>([
  [['notice'], true, '群公告已被平台锁定，无法修改', 0],
  [['checkin'], true, '开课签到已被平台锁定，无法修改', 1],
  [['notice', 'checkin'], true, '群公告与签到已被平台锁定，无法修改', 0],
  [['notice', 'checkin'], false, '群公告已被平台锁定，无法修改', 0],
  [['checkin'], false, '群公告已更新', 1],
  [undefined, true, '群公告已更新', 2],
])(
  'with %j locked, a new notice (and check-in: %s) ends in %s',
  async (locks, changesCheckin, message, calls) => {
    const adminLocks = Object.fromEntries((locks ?? []).map((key) => [key, true as const]));
    const edit = editOf(locks && new GroupInfo({ adminLocks }));
    edit.setNotice('新');
    if (changesCheckin) edit.toggleCheckin();
    await edit.submit();
    expect(toast).toHaveBeenCalledWith(message, 4000);
    expect(saved).toHaveBeenCalledTimes(calls);
  },
);

test('only a real change can be saved', () => {
  const edit = editOf(undefined);
  edit.setNotice(' 旧 ');
  expect(edit.canSave).toBe(false);
  edit.setNotice('');
  expect(edit.canSave).toBe(true);
});
