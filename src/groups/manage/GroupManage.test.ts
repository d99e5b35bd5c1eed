/*
 * Checks how GroupManage shows setting changes before the service has answered, and what remains
 * after a refusal, a late reply or a new visit. The service is a mock whose update requests stay
 * open until a test settles them by hand, so every order of events can be played out.
 * SettingChanges lives outside the manager here, which lets a test leave and open again while
 * requests wait. The last tests cover locks, paid switches and the labels of the choices.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { GroupInfo, type ImApiService } from '@/service';
import { GroupManage } from './GroupManage';
import { SettingChanges } from './SettingChanges';
import { choices, switches } from './settings';

/**
 * An admin's view, since set ignores users who are not managers. The locked forbid_export is there
 * for the test on locks.
 */
const group = new GroupInfo({ groupId: '7', role: 'admin', adminLocks: { forbid_export: true } });
const ensureVip = vi.fn(async () => true);
const toast = vi.fn();
/**
 * Holds one entry per request that was really sent, in order. Changes go out one at a time, so
 * replies[1] does not exist until replies[0] has been settled.
 */
let replies: { resolve: (group: GroupInfo) => void; reject: (error: Error) => void }[];
const updateGroupSettings = vi.fn(
  (_groupId: string, _settings: JsonMap) =>
    new Promise<GroupInfo>((resolve, reject) => replies.push({ resolve, reject })),
);

/**
 * Assigned when the manager subscribes to packets, so a test can push only after open has run.
 */
let push: (data: JsonMap) => void;
const im = {
  onPacket(listener: (packet: never) => void) {
    push = (data) => listener({ type: 'group.update', data } as never);
    return () => {};
  },
};
const groupInfo = vi.fn(async () => group);

let changes: SettingChanges;
let manage: GroupManage;
/**
 * Builds a new manager on the current changes, so a second call within a test acts as a return to
 * the page.
 */
async function open(): Promise<void> {
  const api = { updateGroupSettings, groupInfo } as unknown as ImApiService;
  manage = new GroupManage('7', group, { api, im: im as never, myUid: () => 1, toast, changes, ensureVip });
  manage.enter();
  await settle();
}
// Fresh replies and changes keep a request left open in one test from reaching the next.
beforeEach(async () => {
  vi.clearAllMocks();
  replies = [];
  changes = new SettingChanges();
  await open();
});

const isOn = (key: string) => manage.state.group?.manageBool(key);

test('shows changes at once, sends them one after another, and takes back what is refused', async () => {
  const change = manage.toggle(switches.rules[0]!, true);
  // Made while the first request is still open: both values show at once, yet only one call has
  // gone out.
  const next = manage.set('read_receipt', true);
  await settle();
  expect([isOn('forbid_member_invite'), isOn('read_receipt')]).toEqual([true, true]);
  expect(updateGroupSettings).toHaveBeenCalledOnce();

  // What somebody else changes meanwhile arrives without undoing the wish, and stays when that fails.
  groupInfo.mockResolvedValueOnce(group.copyWithManage({ show_recall: false }));
  // The packet makes the manager fetch the group again, and the mock above answers with
  // show_recall off.
  push({ group_id: '7', event: 'settings' });
  await settle();
  expect([isOn('forbid_member_invite'), manage.state.group?.manageBool('show_recall', true)]).toEqual([
    true,
    false,
  ]);
  // The refusal drops only its own change. show_recall stays false because it came with the
  // fetched group and was not a waiting change.
  replies[0]!.reject(new Error('网络异常'));
  await change;
  expect([isOn('forbid_member_invite'), manage.state.group?.manageBool('show_recall', true)]).toEqual([
    false,
    false,
  ]);
  expect(toast).toHaveBeenCalledWith('网络异常', 4000);

  expect(isOn('read_receipt')).toBe(true);
  await settle();
  expect(updateGroupSettings).toHaveBeenLastCalledWith('7', { read_receipt: true });
  // The reply also turns on screenshot_tip, which nobody here asked for. Seeing it afterwards
  // shows that the whole returned group is taken over, not just the key that was sent.
  replies[1]!.resolve(group.copyWithManage({ read_receipt: true, screenshot_tip: true }));
  await next;
  expect([isOn('read_receipt'), isOn('screenshot_tip')]).toEqual([true, true]);
});

test('the last of several choices holds, though the page was left and opened again between them', async () => {
  void manage.set('read_receipt', true);
  void manage.set('recall_limit_sec', 300);
  // Leaving ends the listening, not the requests. The new manager starts from the old group and
  // still shows both values, as it lays the waiting changes over it.
  manage.leave();
  await open();
  expect([isOn('read_receipt'), manage.state.group?.manageInt('recall_limit_sec')]).toEqual([true, 300]);
  void manage.set('read_receipt', false);
  expect(isOn('read_receipt')).toBe(false);
  // The service is slow to tell of the group, and has looked at it before it made the change.
  let tell = (_group: GroupInfo) => {};
  // This fetch starts before any change is answered and is resolved last, through tell.
  groupInfo.mockReturnValueOnce(new Promise((resolve) => (tell = resolve)));
  push({ group_id: '7' });

  replies[0]!.resolve(group.copyWithManage({ read_receipt: true }));
  await settle();
  replies[1]!.reject(new Error('网络异常'));
  await settle();
  expect(toast).toHaveBeenCalledExactlyOnceWith('网络异常', 4000);
  // The refused limit is gone and the group never had one, so the given default of 180 is what
  // comes back.
  expect(manage.state.group?.manageInt('recall_limit_sec', 180)).toBe(180);
  // The first and third change share a key and are still sent separately, in the order they were
  // made.
  expect(updateGroupSettings.mock.calls.map(([, change]) => change)).toEqual([
    { read_receipt: true },
    { recall_limit_sec: 300 },
    { read_receipt: false },
  ]);
  replies[2]!.resolve(group.copyWithManage({ read_receipt: false }));
  await settle();
  // The late answer still says true. fetch lays the changes made since its question over it, and
  // the last of those set read_receipt to false.
  tell(group.copyWithManage({ read_receipt: true }));
  await settle();
  expect(isOn('read_receipt')).toBe(false);
});

test('sends nothing that the platform has locked, nor what takes a membership that the user declines', async () => {
  await manage.set('forbid_export', true);
  expect(toast).toHaveBeenCalledWith('该项已被平台锁定，无法修改', 4000);
  ensureVip.mockResolvedValue(false);
  await manage.toggle(switches.muteAll, true);
  expect(updateGroupSettings).not.toHaveBeenCalled();
  // Turning a paid switch off skips the membership question, so the request goes out although
  // ensureVip would say no.
  void manage.toggle(switches.muteAll, false);
  await settle();
  expect(updateGroupSettings).toHaveBeenCalledWith('7', { mute_all: false });
});

// Missing or odd values must still give a label: -1 reads 关闭 and the unknown permission x reads
// 允许查看. The flood setting may also arrive as text, as '30' does here.
test.each([
  [{}, '关闭', '允许查看', '3分钟内'],
  [
    { anti_flood_sec: '30', history_perm: 'deny', recall_limit_sec: 60 },
    '30秒发一条',
    '不允许查看',
    '2分钟内',
  ],
  [{ anti_flood_sec: -1, history_perm: 'x', recall_limit_sec: 330 }, '关闭', '允许查看', '6分钟内'],
  [{ recall_limit_sec: -5 }, '关闭', '允许查看', '不限制'],
  [{ recall_limit_sec: 200 }, '关闭', '允许查看', '5分钟内'],
])('%o reads %s, %s and %s', (settings, ...labels) => {
  const changed = group.copyWithManage(settings);
  expect([choices.flood, choices.history, choices.recall].map(({ label }) => label(changed))).toEqual(labels);
});
