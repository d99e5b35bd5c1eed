/*
 * Checks how invite codes and links are read, and how InviteStore keeps an inviter until the
 * service has answered. The store tests run on preferences in memory, with a mocked service and
 * clipboard; sharing the preferences between two stores plays a restart.
 */
import { expect, test, vi } from 'vitest';
import { FakeHostBridge, MemoryPreferences } from '@/platform/testing';
import { InviteStore } from './InviteStore';
import { buildInviteCode, parseInviteUid } from './invitePayload';

test('codes are the ones that the service reads', () => {
  // Numbers below 1 and 2 ** 31 have no code and give an empty text.
  expect([1, 0, -1, 2 ** 31].map(buildInviteCode)).toEqual(['ZR-B7E1-5A3C', '', '', '']);
});

/**
 * The path /i/5 names an inviter under this origin, but not under a foreign one.
 */
const base = 'http://127.0.0.1:8002';

test.each<[string, number | undefined]>([
  ['zrb7e15a38', 5],
  ['我的邀请码是ZR-B7E1_5A38，快来', 5],
  ['https://any.example/x?code=ZR-B7E1-5A38', 5],
  ['xZR-B7E1-5A38', undefined],
  // An account ID.
  ['zr20240614', undefined],
  ['corvane://invite?id=5', 5],
  ['brento://x/invite?uid=5', 5],
  [`${base}/i/5`, 5],
  [`${base}/?inviter=5`, 5],
  ['https://any.example/?i=5', undefined],
  ['https://any.example/i/5', undefined],
  ['https://any.example/invite?id=5', undefined],
  ['corvane://user?id=5', undefined],
])('the inviter in %j', (text, uid) => {
  expect(parseInviteUid(text)).toBe(uid);
});

function storeWith({ preferences = new MemoryPreferences(), clipboard = '', startAddress = base } = {}) {
  const inviteBind = vi.fn(async () => ({}));
  const peekClipboard = vi.fn(async () => clipboard);
  const parts = { preferences, peekClipboard, host: new FakeHostBridge(), startAddress: () => startAddress };
  return { store: new InviteStore({ ...parts, api: { inviteBind } }), inviteBind, peekClipboard };
}

test('an inviter found at the start is bound at the sign-in, also after a restart', async () => {
  const preferences = new MemoryPreferences();
  // The address names 5 and the clipboard 7. The clipboard is read last and so wins.
  const first = storeWith({ preferences, clipboard: buildInviteCode(7), startAddress: `${base}/i/5` });
  expect(await first.store.captureFromClipboardOnce()).toBe(7);
  await first.store.captureFromClipboardOnce();
  expect(first.peekClipboard).toHaveBeenCalledOnce();

  const { store, inviteBind } = storeWith({ preferences });
  // This error doesn't say that the user is bound already, so the inviter stays pending for the
  // next try.
  inviteBind.mockRejectedValueOnce(new Error('网络异常'));
  expect(await store.applyAfterLogin(1)).toBe(false);
  expect(store.pendingUid).toBe(7);
  expect(await store.applyAfterLogin(1)).toBe(true);
  expect(inviteBind).toHaveBeenLastCalledWith(buildInviteCode(7));
  // The binding has also removed the stored inviter, so a third store finds none.
  expect(await storeWith({ preferences }).store.captureFromClipboardOnce()).toBe(0);
});

test('nobody invites himself, and a final refusal ends the matter', async () => {
  const { store, inviteBind } = storeWith();
  await store.savePending(1);
  expect([await store.applyAfterLogin(1), store.pendingUid]).toEqual([false, 0]);
  expect(inviteBind).not.toHaveBeenCalled();
  await store.savePending(2);
  // This wording counts as final: the inviter is dropped and the message kept as the refusal.
  inviteBind.mockRejectedValueOnce(new Error('已绑定邀请人，不可更改'));
  expect([await store.applyAfterLogin(1), store.pendingUid]).toEqual([false, 0]);
  expect(store.refusal).toBe('已绑定邀请人，不可更改');
});
