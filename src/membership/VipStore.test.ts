/*
 * Checks how VipStore weighs what the device remembers, what the service answers to questions, and
 * what it answers to payments. Stores that share one MemoryPreferences play the app before and
 * after a restart, since the state of a store itself is lost with it. Where the order of answers
 * matters, they are given by hand.
 */
import { describe, expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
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

  // From here on only the stored copy can tell anything about a membership.
  vipStatus.mockRejectedValue(new Error('offline'));
  const isVip = async (uid: number) => {
    const store = storeOf(uid);
    await store.reload();
    return store.state.isVip;
  };
  // Nothing is stored under the key of user 2, so that status stays undefined instead of turning
  // false.
  expect([await isVip(1), await isVip(2)]).toEqual([true, undefined]);
  // Two days go one day past the end, so the same stored status that gave true now reads as no
  // membership.
  await clock.advance(2 * 24 * 3600_000);
  expect(await isVip(1)).toBe(false);
});

describe.each(['reload', 'askForStatus'] as const)('the newest word on a membership holds, by %s', (ask) => {
  it.each([
    ['asked before a payment', ['ask', 'pay', 'answer 1', 'answer 0'], 'answer 1'],
    ['asked during one', ['pay', 'ask', 'answer 0', 'answer 1'], 'answer 0'],
    ['asked and answered during one', ['pay', 'ask', 'answer 1', 'answer 0'], 'answer 0'],
    ['asked after one', ['pay', 'answer 0', 'ask', 'answer 1'], 'answer 1'],
    ['asked twice, and answered the other way round', ['ask', 'ask', 'answer 1', 'answer 0'], 'answer 1'],
    ['asked again in vain', ['ask', 'ask', 'fail 1', 'answer 0'], 'answer 0'],
  ])('when it was %s', async (_when, steps, expected) => {
    const requests: { answer: (status: JsonMap) => void; fail: (error: Error) => void }[] = [];
    // Questions and payments both come through here, so "answer 0" settles whichever was started
    // first.
    const request = () => new Promise<JsonMap>((answer, fail) => requests.push({ answer, fail }));
    const preferences = new MemoryPreferences();
    const parts = { preferences, api: { vipStatus: request }, clock: new FakeClock(), viewerUid: () => 1 };
    const store = new VipStore(parts);
    for (const step of steps) {
      const [what, at] = step.split(' ');
      // A failed request makes askForStatus reject, while reload swallows it; the catch serves
      // both.
      if (what === 'ask') store[ask]().catch(() => {});
      if (what === 'pay') void store.learnFrom(request());
      // The step itself becomes the plan, so the state shows which answer has won.
      if (what === 'answer') requests[Number(at)]!.answer({ is_vip: true, plan: step });
      if (what === 'fail') requests[Number(at)]!.fail(new Error('offline'));
      // reload waits for the preferences before it sends its request; without settling, the
      // requests wouldn't be numbered in the order of the steps.
      await settle();
    }
    expect(store.state.plan).toBe(expected);

    const restarted = new VipStore(parts);
    // This request is never answered, so the plan can only come from what the first store kept.
    void restarted.reload();
    await settle();
    expect(restarted.state.plan).toBe(expected);
  });
});

test('a member stays one when what the device remembers is damaged', async () => {
  const preferences = new MemoryPreferences({ im_vip_status_1: '{"is_vip":tr' });
  const api = { vipStatus: async () => ({ is_vip: true }) };
  const store = new VipStore({ preferences, api, clock: new FakeClock(), viewerUid: () => 1 });
  await store.reload();
  expect(store.state.isVip).toBe(true);
});
