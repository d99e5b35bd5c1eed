/*
 * Checks when `OnceOnly` passes an error on, by counting its calls and by ending the session in
 * the middle of a change.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { ApiException } from '@/service';
import { OnceOnly } from './OnceOnly';
import { endSession } from './sessionResets';

const lost = new ApiException(-1, '网络异常', true);
const refusal = new ApiException(400, '原密码错误');

test('once it is known that a lost change was not made, a refusal is one again', async () => {
  const changes = new OnceOnly(new FakeClock());
  const change = vi.fn<() => Promise<void>>().mockRejectedValueOnce(lost).mockRejectedValue(refusal);
  const isMade = vi.fn<() => Promise<boolean>>().mockRejectedValueOnce(lost).mockRejectedValue(refusal);
  await expect(changes.make(change, isMade)).rejects.toBe(lost);
  await expect(changes.make(change, isMade)).rejects.toBe(refusal);
  await expect(changes.make(change, isMade)).rejects.toBe(refusal);
  // The first `make` asks after the loss and the second before its change. The third knows where
  // it stands and doesn't ask, hence three changes but two questions.
  expect([change.mock.calls.length, isMade.mock.calls.length]).toEqual([3, 2]);
});

test('a change that got no answer before its session ended is not said to be made', async () => {
  const changes = new OnceOnly(new FakeClock());
  const change = async () => {
    // Moves the session on before the error arrives, so the "true" of `isMade` no longer counts.
    endSession('switch');
    throw lost;
  };
  await expect(changes.make(change, async () => true)).rejects.toBe(lost);
});
