/*
 * Drives the store with preferences in memory, a clock that stands still and service replies that
 * a test supplies. Marks are seeded as stored text, then checked in the text written back or
 * through what the store answers from memory.
 */
import { beforeEach, expect, it } from 'vitest';
import { FakeClock } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { endSession } from '../sessionResets';
import { PendingFriendApplyStore } from './PendingFriendApplyStore';

const key = 'im_pending_friend_apply_uids_v1';
const clock = new FakeClock(Date.parse('2026-05-06T12:00:00Z'));

let myUid = 1;
beforeEach(() => {
  myUid = 1;
});

function create(stored: string, api: Partial<ConstructorParameters<typeof PendingFriendApplyStore>[1]> = {}) {
  const preferences = new MemoryPreferences({ [key]: stored });
  const none = { applyFriend: async () => ({}), applyList: async () => [] };
  const pending = new PendingFriendApplyStore(preferences, { ...none, ...api }, clock, () => myUid);
  return { pending, stored: () => preferences.getString(`${key}_1`) };
}

it.each([
  ['[5, "7", 0, -3, "x", 2.5, null]', '[5,7,9]'],
  ['{"5": 1}', '[9]'],
  ['not json', '[9]'],
])('reads %s and writes a whole list', async (text, next) => {
  const { pending, stored } = create(text);
  // The calls overlap while loading. Once the first has set the owner, the others must not read
  // the marks again, or the 9 could be lost.
  await Promise.all([pending.mark(9), pending.mark(0), pending.ensureLoaded()]);
  expect(stored()).toBe(next);
});

// Person 5 is marked beforehand, so an accepted request has to remove the mark, while a refusal
// leaves it for the caller to clear.
it.each([
  [{ status: 'accepted' }, 'accepted', false],
  [{}, 'sent', true],
  [new Error('你已发送过申请，三天内有效'), 'waiting', true],
  [new Error('请等待对方处理'), 'waiting', true],
  [new Error('对方拒绝了你的好友申请'), undefined, true],
])('reads the answer %o as %s', async (reply, outcome, isMarked) => {
  const applyFriend = async () => {
    if (reply instanceof Error) throw reply;
    return reply;
  };
  const { pending } = create('[5]', { applyFriend });
  await pending.ensureLoaded();
  const asked = pending.ask(5, '你好', {}).catch(() => undefined);
  expect(await asked).toBe(outcome);
  expect(pending.contains(5)).toBe(isMarked);
});

// Of the seeded marks only 1 stays: 2 is rejected, 3 was asked exactly 72 hours before the clock's
// time, and 4 has no request.
it('forgets whom this account has no open request to, but not whom it asks meanwhile', async () => {
  const applies = [
    { to_uid: 1, status: 'pending', created_at: '2026-05-06 11:00:00Z' },
    { to_uid: 2, status: 'rejected', created_at: '2026-05-06 11:00:00Z' },
    { to_uid: 3, status: 'pending', created_at: '2026-05-03T12:00:00Z' },
  ];
  const { pending, stored } = create('[1,2,3,4]', {
    applyList: async () => {
      // Comes after the store noted which marks to check, so 6 survives an answer that lacks it.
      await pending.mark(6);
      return applies;
    },
  });
  await pending.review();
  expect(stored()).toBe('[1,6]');
});

it('marks nobody for the next account', async () => {
  const { pending } = create('[6]', {
    applyFriend: async () => {
      // The epoch changes during the request, so 5 isn't marked; 6 belongs to account 1 and no
      // longer counts.
      endSession('switch');
      myUid = 2;
      return {};
    },
  });
  await pending.ensureLoaded();
  expect(pending.contains(6)).toBe(true);
  await pending.ask(5, '你好', {});
  expect([pending.contains(5), pending.contains(6)]).toEqual([false, false]);
});
