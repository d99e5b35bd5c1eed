import { expect, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { VipStore } from './VipStore';

test('what the device remembers of a membership holds while the service is silent, and only until it ends', async () => {
  const clock = new FakeClock(Date.parse('2026-05-06T12:00:00Z'));
  const vipStatus = vi.fn(async () => ({ is_vip: true, expire_at: '2026-05-07T12:00:00Z' }));
  const preferences = new MemoryPreferences();
  const storeOf = (uid: number) =>
    new VipStore({ preferences, api: { vipStatus }, clock, viewerUid: () => uid });
  await storeOf(1).reload();

  vipStatus.mockRejectedValue(new Error('offline'));
  const isVip = async (uid: number) => {
    const store = storeOf(uid);
    await store.reload();
    return store.state.isVip;
  };
  expect([await isVip(1), await isVip(2)]).toEqual([true, undefined]);
  await clock.advance(2 * 24 * 3600_000);
  expect(await isVip(1)).toBe(false);
});

test('what a payment has brought holds, whatever was asked before it', async () => {
  const renewed = { is_vip: true, expire_at: '2027-05-07T12:00:00Z' };
  let answer = (_status: object) => {};
  const vipStatus = () =>
    new Promise<never>((resolve) => {
      answer = resolve as typeof answer;
    });
  const preferences = new MemoryPreferences();
  const parts = { preferences, api: { vipStatus }, clock: new FakeClock(), viewerUid: () => 1 };
  const store = new VipStore(parts);
  const reloading = store.reload();
  await settle();
  await store.learnFrom(Promise.resolve(renewed));
  answer({ is_vip: false });
  await reloading;
  expect(store.state).toMatchObject({ isVip: true, expireAt: renewed.expire_at });

  const restarted = new VipStore(parts);
  void restarted.reload();
  await settle();
  expect(restarted.state.expireAt).toBe(renewed.expire_at);
});

test('a member stays one when what the device remembers is damaged', async () => {
  const preferences = new MemoryPreferences({ im_vip_status_1: '{"is_vip":tr' });
  const api = { vipStatus: async () => ({ is_vip: true }) };
  const store = new VipStore({ preferences, api, clock: new FakeClock(), viewerUid: () => 1 });
  await store.reload();
  expect(store.state.isVip).toBe(true);
});
