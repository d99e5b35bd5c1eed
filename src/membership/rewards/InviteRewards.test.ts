/*
 * Checks that InviteRewards ends up with the service's true numbers when answers are lost or come
 * late. The first test lets the service act and then fail, so only loading again can reveal what
 * happened. The second holds the summaries back and releases them in an order of its own.
 */
import { expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { ApiException } from '@/service';
import { InviteRewards } from './InviteRewards';

it('learns what a turn or a withdrawal has brought also when its answer was lost', async () => {
  let turns = 1;
  let isWithdrawn = false;
  const api = {
    // The balance follows from what has happened so far: 200 before the turn, 288 with its prize
    // of 88 fen, 0 after the withdrawal.
    inviteSummary: async (): Promise<JsonMap> => ({ balance_fen: isWithdrawn ? 0 : turns ? 200 : 288 }),
    inviteList: async () => [],
    inviteWheelStatus: async (): Promise<JsonMap> => ({ turns, prizes: [{ title: '0.88 元' }] }),
    inviteWheelSpin: async (): Promise<JsonMap> => {
      // The turn is used up before the error, as when only the answer gets lost.
      turns = 0;
      throw new ApiException(-1, '网络异常');
    },
    inviteWithdraw: async (): Promise<JsonMap> => {
      isWithdrawn = true;
      throw new ApiException(-1, '网络异常');
    },
  };
  const toast = vi.fn();
  const onWithdrawn = vi.fn();
  const page = new InviteRewards({ api, toast, onWithdrawn });
  page.enter();
  await settle();
  expect(page.state).toMatchObject({ turns: 1, balanceFen: 200 });
  await page.spin();
  expect(toast.mock.calls).toEqual([['网络异常']]);
  expect(page.state).toMatchObject({ turns: 0, balanceFen: 288, isSpinning: false });
  expect(onWithdrawn).not.toHaveBeenCalled();
  await page.withdraw();
  expect(onWithdrawn).toHaveBeenCalledOnce();
  // The error is not shown: the balance was 288 before and is 0 after loading, which proves that
  // the reward has moved.
  expect(toast).toHaveBeenLastCalledWith('¥2.88 已转入零钱');
});

it('brings no reward back that was taken, whatever answer comes late', async () => {
  let balance_fen = 200;
  const summaries: (() => void)[] = [];
  const api = {
    inviteSummary: (): Promise<JsonMap> => {
      // Fixed when the question is asked, so a summary released later still tells the balance of
      // that earlier moment.
      const summary = { balance_fen };
      return new Promise((resolve) => summaries.push(() => resolve(summary)));
    },
    inviteList: async () => [],
    inviteWheelStatus: async (): Promise<JsonMap> => ({ turns: 0, prizes: [{ title: '0.88 元' }] }),
    inviteWheelSpin: async () => ({}),
    inviteWithdraw: async (): Promise<JsonMap> => {
      balance_fen = 0;
      return { amount_fen: 200 };
    },
  };
  const page = new InviteRewards({ api, toast: vi.fn(), onWithdrawn: vi.fn() });
  page.enter();
  summaries[0]!();
  await settle();
  // Asks while the balance is still 200; the withdrawal that follows makes this answer out of
  // date.
  const late = page.load();
  const withdrawal = page.withdraw();
  await settle();
  // Brings 200, but the withdrawal has overtaken it, so the balance stays at 0.
  summaries[1]!();
  await late;
  expect(page.state.balanceFen).toBe(0);
  // The load that withdraw itself starts; until it is answered, isWithdrawing stays true.
  summaries[2]!();
  await withdrawal;
  expect(page.state).toMatchObject({ balanceFen: 0, isWithdrawing: false });
});
