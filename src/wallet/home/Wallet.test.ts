/*
 * Tests how Wallet keeps its balance and when it lets a withdrawal begin. openWallet builds an
 * entered wallet on mocks, and the tests then change what the mocks answer. Several of them check
 * that late or failed answers neither replace a newer balance nor pass for zero.
 */
import { expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { Wallet } from './Wallet';

async function openWallet({
  identity = {} as JsonMap,
  balanceFen = 500,
  hidden = '',
  disabled = '',
  failures = 0,
} = {}) {
  const walletBalance = vi.fn(async () => balanceFen);
  // These rejections are used up first, one for each question, before the balance is told.
  for (let n = 0; n < failures; n++) walletBalance.mockRejectedValueOnce(new Error('offline'));
  const parts = {
    api: { walletBalance, identityInfo: async () => identity },
    prefs: { getBool: async () => true },
    features: {
      visible: (key: string) => key !== hidden,
      enabled: (key: string) => key !== disabled,
      tip: () => '维护中',
      markRedDotSeen: vi.fn(async () => {}),
    },
    toast: vi.fn(),
    watchTop: vi.fn((): (() => boolean) => () => true),
    openRecharge: vi.fn(async (): Promise<JsonMap | undefined> => ({ balance_fen: '900' })),
    openWithdraw: vi.fn(async (_fen: number): Promise<JsonMap | undefined> => ({ pay_status: 'paid' })),
    openRealName: vi.fn(async () => {}),
  };
  const wallet = new Wallet(parts);
  wallet.enter();
  await settle();
  return { wallet, ...parts };
}

it('takes a balance that nobody told for unknown, not for nothing, and asks again before a withdrawal', async () => {
  // Entering uses up the first failure and the first withdrawal the second, so only the second
  // withdrawal learns of the 500 fen.
  const { wallet, openWithdraw } = await openWallet({ identity: { auth_status: 2 }, failures: 2 });
  expect(wallet.state.balanceFen).toBeUndefined();
  await wallet.withdraw();
  expect(openWithdraw).not.toHaveBeenCalled();
  await wallet.withdraw();
  expect(openWithdraw).toHaveBeenCalledWith(500);
});

it('takes the new balance from where money moved, and keeps the old one where none is told', async () => {
  const { wallet, api, features, openWithdraw } = await openWallet({ identity: { auth_status: '2' } });
  // The result of the recharge tells "900" as a string, and the state must hold the number 900.
  // The withdrawal's result names no balance, so 900 stays.
  await wallet.recharge();
  expect(features.markRedDotSeen.mock.calls).toEqual([['wallet_recharge']]);
  expect(wallet.state.balanceFen).toBe(900);
  api.walletBalance.mockResolvedValue(900);
  await wallet.withdraw();
  expect(openWithdraw).toHaveBeenCalledWith(900);
  expect(wallet.state.balanceFen).toBe(900);
});

it('withdraws from what is there by then, unless the user has gone on', async () => {
  const { wallet, api, watchTop, openWithdraw } = await openWallet({ identity: { auth_status: 2 } });
  // The wallet was entered with 500, so 700 shows that the withdrawal asks anew.
  api.walletBalance.mockResolvedValue(700);
  watchTop.mockReturnValueOnce(() => false);
  await wallet.withdraw();
  expect(openWithdraw).not.toHaveBeenCalled();
  await wallet.withdraw();
  expect(openWithdraw).toHaveBeenCalledWith(700);
});

it('goes back to no balance that is older than what a payment or a later question has told', async () => {
  const { wallet, api } = await openWallet();
  // Holds the open questions in the order they were asked, so that the test can answer them in
  // another.
  const answers: ((fen: number) => void)[] = [];
  api.walletBalance.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const loads = [wallet.load({ isQuiet: true }), wallet.load()];
  // The later question is answered first with 600. The older 500 must then be ignored, though both
  // loads still count as successful.
  answers[1]!(600);
  await settle();
  answers[0]!(500);
  expect(await Promise.all(loads)).toEqual([true, true]);
  expect(wallet.state).toMatchObject({ balanceFen: 600, isLoading: false });

  void wallet.load({ isQuiet: true });
  await wallet.recharge();
  void wallet.load({ isQuiet: true });
  // This question was asked before the recharge, so its 600 must not replace the 900. The next was
  // asked afterwards, and its 950 is taken.
  answers[2]!(600);
  await settle();
  expect(wallet.state.balanceFen).toBe(900);
  answers[3]!(950);
  await settle();
  expect(wallet.state.balanceFen).toBe(950);
});

it('shows a balance that a later question has brought while the first still waits', async () => {
  const { wallet, api } = await openWallet();
  // The first question is never answered, so only the quiet second one can end the loading.
  api.walletBalance.mockReturnValueOnce(new Promise(() => {}));
  void wallet.load();
  expect(wallet.state.isLoading).toBe(true);
  await wallet.load({ isQuiet: true });
  expect(wallet.state).toMatchObject({ balanceFen: 500, isLoading: false });
});

// The first three cases have no verified identity either, yet none leads to the real-name page:
// the switch and the balance are looked at before it. In the last, "true" as a string doesn't make
// somebody verified.
it.each([
  ['without money', { balanceFen: 0 }, ['余额不足']],
  ['while switched off', { disabled: 'wallet_withdraw' }, ['维护中']],
  ['while hidden', { hidden: 'wallet_withdraw' }, []],
  [
    'of somebody unknown',
    { identity: { real_name_verified: 'true', auth_status: 0 } },
    ['请先完成实名认证后再提现'],
  ],
])('opens no withdrawal %s', async (_what, options, messages) => {
  const { wallet, toast, openWithdraw, openRealName } = await openWallet(options);
  await wallet.withdraw();
  expect(toast.mock.calls.flat()).toEqual(messages);
  expect(openWithdraw).not.toHaveBeenCalled();
  expect(openRealName).toHaveBeenCalledTimes('identity' in options ? 1 : 0);
});
