/*
 * Drives Withdraw with stubs for the service, the card store, the password and the navigation, and
 * with a clock moved by hand. openPage enters the page and waits for the cards, and its submit
 * also carries the clock past the pause before the status query. The cases cover the fee, the
 * outcome, the repeat of an order under the same request id, the refusals and the choice of card.
 */
import { expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { paymentStubs } from '@/money/testing';
import { MemoryPreferences } from '@/platform/testing';
import { ApiException } from '@/service';
import { BankCardItem } from '../cards/BankCardItem';
import { feeOf, Withdraw } from './Withdraw';

const card = (id: string, is_default = false) =>
  BankCardItem.fromJson({ id, bank_name: `银行${id}`, is_default });
/**
 * With an order number and 'processing' this reply makes send go on to ask for the status.
 */
const taken = { order_sn: 'W1', withdraw_status: 'processing', message: '已提交', balance_fen: 2340 };

/**
 * Passing the same preferences to two calls lets the second page find the orders the first one
 * left open.
 */
async function openPage(
  balanceFen = 12_340,
  cards = [card('1'), card('2', true)],
  preferences = new MemoryPreferences(),
) {
  const clock = new FakeClock();
  const parts = {
    ...paymentStubs(preferences),
    clock,
    api: {
      walletWithdraw: vi.fn(async (_order: object): Promise<JsonMap> => taken),
      walletWithdrawStatus: vi.fn(async (): Promise<JsonMap> => ({})),
    },
    store: { list: vi.fn(async () => cards) },
    watchTop: vi.fn((): (() => boolean) => () => true),
    ensurePayPassword: vi.fn(async (): Promise<string | undefined> => '123456'),
    toast: vi.fn(),
    pickCard: vi.fn(),
    openCards: vi.fn(async () => {}),
    close: vi.fn(),
  };
  const page = new Withdraw(parts, balanceFen);
  page.enter();
  // enter starts loading the cards without waiting, and a submit before they are there would open
  // the picker instead.
  await settle();
  const submit = async () => {
    const submitting = page.submit();
    // send sleeps for 800 ms on this clock, so awaiting the submit without moving it would not
    // end.
    await clock.advance(1000);
    await submitting;
  };
  return { page, submit, ...parts };
}

// Half a fen rounds up: 50 fen cost 1.5 and thus 2, 17 cost 0.51 and thus 1, 16 cost 0.48 and thus
// nothing.
test.each([
  [10_000, 300],
  [50, 2],
  [17, 1],
  [16, 0],
  [1, 0],
])('%i fen cost %i', (fen, fee) => expect(feeOf(fen)).toBe(fee));

it('is done once the service has taken it, whatever becomes of the question after its state', async () => {
  // The text of the status comes first. An empty one leads to the built-in sentence, and a failed
  // query leaves the message of the first reply.
  for (const [status, text] of [
    [Promise.resolve({ status_text: '银行处理中', balance_fen: 1 }), '银行处理中'],
    [Promise.resolve({ status_text: '' }), '提现申请已提交，实际到账¥97.00，预计2小时内到账'],
    [Promise.reject(new ApiException(-1, 'offline')), '已提交'],
  ] as const) {
    const { page, submit, api, ensurePayPassword, toast, close } = await openPage();
    api.walletWithdrawStatus.mockReturnValue(status as Promise<JsonMap>);
    for (const key of '100') page.onKey(key);
    await submit();
    expect(ensurePayPassword).toHaveBeenCalledWith('提现到银行2，实际到账 ¥97.00', 10_000);
    expect(page.state.outcome).toMatchObject({ hasFailed: false, text, feeFen: 300, arrivalFen: 9700 });
    expect(toast).not.toHaveBeenCalled();
    // Leaving is refused because mayLeave closes the page itself, which is how the reply reaches
    // the opener.
    expect(page.mayLeave()).toBe(false);
    expect(close.mock.calls[0]![0]).toHaveProperty('balance_fen');
  }
});

it('names the chosen card, be it the default one', async () => {
  const { page, submit, api, pickCard } = await openPage();
  page.takeAll();
  expect(page.state.amount).toBe('123.40');
  // Card 1 is picked on purpose, as card 2 is the default and would be used without a choice.
  pickCard.mockResolvedValue(BankCardItem.toPayChannel(card('1')));
  await page.pickCard();
  api.walletWithdraw.mockRejectedValueOnce(new ApiException(-1, '网络异常'));
  await submit();
  // A lost answer keeps the amount and sets no outcome, so the same order can be sent once more.
  expect(page.state).toMatchObject({ amount: '123.40', isPaying: false, outcome: undefined });
  await submit();
  const [first, second] = api.walletWithdraw.mock.calls.map(([order]) => order as JsonMap);
  expect(first).toMatchObject({ amountFen: 12_340, cardId: '1' });
  // The same id lets the service recognise the repeat as the same order.
  expect(second!.requestId).toBe(first!.requestId);

  // Without a choice the default card is named, though it is second in the list.
  const standard = await openPage();
  standard.page.onKey('1');
  await standard.submit();
  expect(standard.api.walletWithdraw.mock.calls[0]![0]).toMatchObject({ cardId: '2' });
});

it('can be asked for again after a lost answer, though the money has already left the wallet', async () => {
  const preferences = new MemoryPreferences();
  const first = await openPage(12_340, undefined, preferences);
  first.page.takeAll();
  first.api.walletWithdraw.mockRejectedValueOnce(new ApiException(-1, '网络异常'));
  await first.submit();

  // The balance of 100 fen stands for a wallet the first withdrawal has already emptied. '123.4'
  // and '123.40' are both 12340 fen and so match the open order.
  const later = await openPage(100, undefined, preferences);
  for (const key of '123.4') later.page.onKey(key);
  expect(later.page.canSubmit).toBe(true);
  await later.submit();
  expect(later.page.state.outcome).toBeDefined();
  const [one, again] = [first, later].map(({ api }) => api.walletWithdraw.mock.calls[0]![0] as JsonMap);
  expect(again!.requestId).toBe(one!.requestId);
});

it('tells a failure apart', async () => {
  const { page, submit, api } = await openPage();
  // This reply has no order number and is not 'processing', so no status is asked for.
  api.walletWithdraw.mockResolvedValue({ withdraw_status: 'failed', message: '卡已注销' });
  page.onKey('1');
  await submit();
  expect(page.state.outcome).toMatchObject({ hasFailed: true, text: '卡已注销' });
});

// The second amount is a single fen above the balance of 12340.
it.each([
  ['', '请输入提现金额'],
  ['123.41', '提现金额超过零钱余额'],
])('of "%s" is refused: %s', async (amount, message) => {
  const { page, submit, api, toast } = await openPage();
  for (const key of amount) page.onKey(key);
  await submit();
  expect(toast.mock.calls).toEqual([[message]]);
  expect(api.walletWithdraw).not.toHaveBeenCalled();
});

it('shows the cards once, though both taps came before them', async () => {
  const parts = await openPage();
  let topId = 0;
  // Each watch remembers the top at the time of its tap and later tells whether it is still the
  // same.
  parts.watchTop.mockImplementation(() => {
    const atTap = topId;
    return () => topId === atTap;
  });
  // Opening the picker changes the top, as a real sheet would.
  parts.pickCard.mockImplementation(async () => void topId++);
  const page = new Withdraw(parts, 100);
  // This page was not entered, so both taps wait for the cards. The first to go on opens the
  // picker, which makes the second give up.
  await Promise.all([page.pickCard(), page.pickCard()]);
  expect(parts.pickCard).toHaveBeenCalledTimes(1);
});

it('follows the cards as they come and go', async () => {
  const { page, store, openCards, pickCard, toast } = await openPage(100, []);
  expect(page.state.selected).toBeUndefined();
  store.list.mockResolvedValue([card('1', true)]);
  // An empty list leads straight to the card page, after which the list is loaded again.
  await page.pickCard();
  expect(toast).toHaveBeenCalledWith('请先添加银行卡');
  expect(page.state.selected?.id).toBe('1');
  pickCard.mockResolvedValue('manage');
  store.list.mockResolvedValue([card('1'), card('3', true)]);
  await page.pickCard();
  // The selected card is kept while it exists, even though another has become the default.
  expect(page.state.selected?.id).toBe('1');
  store.list.mockResolvedValue([card('4'), card('3', true)]);
  await page.pickCard();
  // Card 1 is gone now, and the default goes before card 4, the first in the list.
  expect(page.state.selected?.id).toBe('3');
  expect(openCards).toHaveBeenCalledTimes(3);
});
