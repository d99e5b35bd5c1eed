/*
 * Runs the recharge flow against stubbed services and a clock that moves only when told to. A
 * helper builds an entered page together with its stubs, and each test then types an amount,
 * submits, and advances the clock in steps of the two-second poll. Together the tests cover the
 * normal path, refused amounts and orders, giving up after the last poll, and answers that arrive
 * at awkward moments.
 */
import { expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { paymentStubs } from '@/money/testing';
import { Recharge } from './Recharge';

/** Orders are numbered "1", "2" …; those in `paid` have been paid. */
function openPage(order: JsonMap = { qr_code: 'c&1' }) {
  let orders = 0;
  const paid = new Set<string>();
  const clock = new FakeClock();
  // The given order is spread after the numbered order_sn, so a test can blank the number as well
  // as change the code. By default no app takes the payment, which leads to the QR code.
  const parts = {
    ...paymentStubs(),
    clock,
    api: {
      walletRecharge: vi.fn(async (_fen: number, _password: string) => ({
        order_sn: String(++orders),
        ...order,
      })),
      walletRechargeStatus: vi.fn(
        async (sn: string): Promise<JsonMap> => (paid.has(sn) ? { pay_status: 'paid', balance_fen: 7 } : {}),
      ),
    },
    ensurePayPassword: vi.fn(async (): Promise<string | undefined> => '123456'),
    toast: vi.fn(),
    openPayment: vi.fn(async (_url: string) => false),
    showQrCode: vi.fn(),
    confirmStop: vi.fn(async () => true),
    uncover: vi.fn(),
    close: vi.fn(),
  };
  const page = new Recharge(parts);
  page.enter();
  return { page, paid, ...parts };
}

it('hands the order over, waits for the money, and gives the new balance to the wallet', async () => {
  const { page, paid, clock, api, openPayment, showQrCode, ensurePayPassword, close } = openPage();
  page.setAmount('50');
  page.onKey('.');
  await page.submit();
  expect(ensurePayPassword).toHaveBeenCalledWith('支付宝充值 ¥50.00', 5000);
  expect(openPayment.mock.calls[0]![0]).toMatch(/qrcode=c%261$/);
  expect(showQrCode).toHaveBeenCalledWith('c&1', 5000);
  // Keys are ignored outside the input phase, so the amount stays "50." in the check below.
  page.onKey('9');
  await clock.advance(2000);
  expect(page.state).toMatchObject({ phase: 'waiting', amount: '50.' });
  // The first poll found nothing; the one at four seconds sees the payment.
  paid.add('1');
  await clock.advance(2000);
  expect(page.state.phase).toBe('success');
  await clock.advance(60_000);
  // A further minute brings no third question, because success cancels the timer.
  expect(api.walletRechargeStatus).toHaveBeenCalledTimes(2);
  // Leaving is refused since the page closes itself here, passing on the service's reply.
  expect(await page.mayLeave()).toBe(false);
  expect(close).toHaveBeenCalledWith({ pay_status: 'paid', balance_fen: 7 });
});

// The first two amounts fall outside 1 to 5,000,000 fen: 50000.01 yuan is 5,000,001. The last two
// sit exactly on the limits, pass, and fail only on what the order lacks.
it.each([
  ['0.', {}, '请输入 0.01～50000 元'],
  ['50000.01', {}, '请输入 0.01～50000 元'],
  ['50000', { order_sn: ' ' }, '下单失败：无订单号'],
  ['0.01', { qr_code: '' }, '未获取到支付宝支付参数'],
])('of %s with the answer %o stays with the amount and says "%s"', async (amount, order, message) => {
  const { page, toast } = openPage(order);
  page.setAmount(amount);
  await page.submit();
  expect(toast.mock.calls).toEqual([[message]]);
  expect(page.state).toMatchObject({ phase: 'input', amount });
});

it('stops after 90 questions, and asks none once the page has gone', async () => {
  const { page, clock, api, toast, uncover } = openPage();
  page.setAmount('1');
  await page.submit();
  // 90 polls of 2 seconds fill 180 seconds. The timer after that asks nothing more and gives up.
  await clock.advance(180_000);
  expect(uncover).not.toHaveBeenCalled();
  expect(page.state.phase).toBe('waiting');
  await clock.advance(2000);
  expect(api.walletRechargeStatus).toHaveBeenCalledTimes(90);
  expect(toast).toHaveBeenCalledWith('暂未检测到支付结果，请稍后在零钱明细中查看');
  expect(uncover).toHaveBeenCalled();
  expect(page.state).toMatchObject({ phase: 'input', amount: '1' });
  await page.submit();
  // The second order has just started its own timer, and leaving must cancel it.
  page.leave();
  expect(clock.pendingTimers).toBe(0);
});

it('keeps the success that comes in while the user is asked whether to stop', async () => {
  const { page, paid, clock, confirmStop, uncover } = openPage();
  page.setAmount('1');
  await page.submit();
  // The poll that finds the payment fires while the question is open, so the later yes meets the
  // success phase and changes nothing.
  confirmStop.mockImplementation(async () => {
    paid.add('1');
    await clock.advance(2000);
    return true;
  });
  await page.stopWaiting();
  expect(page.state.phase).toBe('success');
  expect(uncover).toHaveBeenCalled();
});

it('shows a payment that is told late with its own amount, and never as that of the next order', async () => {
  for (const isNextOrdered of [false, true]) {
    const { page, clock, api } = openPage();
    let tell = (_reply: JsonMap) => {};
    // Holds back the answer to the first poll until the test calls tell, by which time that order
    // is no longer waited for.
    api.walletRechargeStatus.mockReturnValueOnce(
      new Promise((resolve) => {
        tell = resolve;
      }),
    );
    page.setAmount('1');
    await page.submit();
    await clock.advance(2000);
    await page.stopWaiting();
    page.setAmount('200');
    if (isNextOrdered) await page.submit();
    tell({ pay_status: 'paid' });
    await settle();
    // Back at input, the late word shows order 1 with its 100 fen, not the 200 yuan typed since.
    // With order 2 waiting, it is dropped.
    expect(page.state).toMatchObject(
      isNextOrdered
        ? { phase: 'waiting', order: { orderSn: '2', amountFen: 20_000 } }
        : { phase: 'success', order: { orderSn: '1', amountFen: 100 } },
    );
  }
});
