/*
 * Drives the page states for red packets, transfers and scanned codes through their own methods,
 * without rendering anything. Each case builds a state over stubbed parts, enters it, sets or is
 * given an amount and awaits submit, then reads the mocks to see what was asked, sent, told and
 * closed. Pages built over one shared MemoryPreferences show what outlives a page when a payment
 * gets no answer. Amounts go in as yuan text and come out as whole fen.
 */
import { describe, expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { ApiException } from '@/service';
import { QrPayState } from './code/QrPayState';
import { SendRedPacketState } from './redPacket/SendRedPacketState';
import { paymentStubs } from './testing';
import { SendTransferState } from './transfer/SendTransferState';

const reply = { message: {} };

/**
 * The mocks are spread after the stubs, so they replace stubs of the same name while all the
 * others, such as blockIfMinorMode, stay as the caller passed them. A group packet gets peerUid 0
 * and a packet without a group goes to user 7, so one receiver is named either way. The page is
 * already entered when it is returned.
 */
function openPacket(groupId = '', stubs = paymentStubs()) {
  const parts = {
    ...stubs,
    ensurePayPassword: vi.fn(async (): Promise<string | undefined> => '123456'),
    sendRedPacket: vi.fn(async (_packet: object) => reply),
    toast: vi.fn(),
    close: vi.fn(),
  };
  const page = new SendRedPacketState(parts, { peerUid: groupId ? 0 : 7, groupId });
  page.enter();
  return { page, ...parts };
}

describe('a red packet', () => {
  // An undefined message means that the packet goes through. Each share needs at least one fen:
  // 0.05 yuan is 5 fen, which is enough for 5 shares but not for 6. Without a group the count is
  // not looked at, so even "单" passes, and in a group a blank count passes too.
  it.each([
    ['', '2000', '单', undefined],
    ['', '2000.01', '', '单个红包金额应在 0.01～2000 元'],
    ['', '0.00', '', '单个红包金额应在 0.01～2000 元'],
    ['g', '1', '0', '红包个数应在 1～100'],
    ['g', '1', '101', '红包个数应在 1～100'],
    ['g', '0.05', '5', undefined],
    ['g', '0.05', '6', '红包总额不能小于个数（每个至少 0.01 元）'],
    ['g', '0.05', '', undefined],
  ])('for the group "%s" of %s yuan in "%s" shares: %s', async (groupId, amount, count, message) => {
    const { page, toast, close } = openPacket(groupId);
    page.setAmount(amount);
    page.setCount(count);
    await page.submit();
    // All calls are compared, not just the last, so a refusal must give exactly one message and
    // leave the page open, while a success closes it silently with the service's reply.
    expect(toast.mock.calls).toEqual(message ? [[message]] : []);
    expect(close.mock.calls).toEqual(message ? [] : [[reply]]);
  });

  it('to one person has one share, and a blank greeting becomes the usual one', async () => {
    const { page, sendRedPacket, ensurePayPassword } = openPacket();
    // The third decimal is cut, not rounded: 12.345 yuan becomes 1234 fen, and both the password
    // prompt and the packet must carry that same amount.
    page.setAmount('12.345');
    page.setCount('9');
    page.setGreeting('  ');
    await page.submit();
    expect(ensurePayPassword).toHaveBeenCalledWith('红包 ¥12.34', 1234);
    expect(sendRedPacket.mock.calls[0]![0]).toMatchObject({
      amountFen: 1234,
      greeting: '恭喜发财，大吉大利',
      peerUid: 7,
      groupId: '',
      count: 1,
      payPassword: '123456',
    });
  });

  it('holds its page from the password until the answer', async () => {
    const { page, sendRedPacket, ensurePayPassword, toast } = openPacket();
    // The promise's resolver is kept outside it, so the test decides when the service answers and
    // can look at the page while the payment is under way.
    let answer = (_: typeof reply) => {};
    sendRedPacket.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    page.setAmount('1');
    const paying = page.submit();
    // The password has not come back yet, so nothing has been sent and the user may still leave.
    // Settling lets the request go out, and from then on mayLeave refuses and tells the user to
    // wait.
    expect(page.mayLeave()).toBe(true);
    await settle();
    expect(ensurePayPassword).toHaveBeenCalled();
    expect(page.mayLeave()).toBe(false);
    expect(toast.mock.calls).toEqual([['正在支付，请稍候…']]);
    answer(reply);
    await paying;
    expect(page.mayLeave()).toBe(true);
  });

  it('is asked for once however often the button is tapped, and again under its id after a lost answer', async () => {
    const { page, sendRedPacket, ensurePayPassword, toast, close } = openPacket();
    page.setAmount('1');
    // An undefined password means the user backed out of the prompt, so no request may follow.
    ensurePayPassword.mockResolvedValueOnce(undefined);
    await page.submit();
    expect(sendRedPacket).not.toHaveBeenCalled();
    sendRedPacket.mockRejectedValueOnce(new ApiException(-1, '超时', true));
    // Both calls start before either has finished, so the second must find the first one in
    // progress and do nothing.
    await Promise.all([page.submit(), page.submit()]);
    expect(sendRedPacket).toHaveBeenCalledTimes(1);
    expect(toast.mock.lastCall![0]).toContain('暂未确认');
    // Another amount is another order with its own id. The 400 is a clear refusal: its text is
    // shown as it is, and the page keeps the amount and can pay again.
    page.setAmount('2');
    sendRedPacket.mockRejectedValueOnce(new ApiException(400, '零钱余额不足'));
    await page.submit();
    expect(toast).toHaveBeenLastCalledWith('零钱余额不足');
    expect([page.state.amount, page.state.isPaying]).toEqual(['2', false]);
    // Back at 1 yuan, the page takes up the order that timed out. The ids belong to 1, 2 and 1
    // yuan in turn, so the third must equal the first, which marks the repeat as the same payment
    // and not a new one.
    page.setAmount('1');
    await page.submit();
    const ids = sendRedPacket.mock.calls.map(([packet]) => (packet as { requestId: string }).requestId);
    expect(ids[2]).toBe(ids[0]);
    expect(ids[1]).not.toBe(ids[0]);
    expect(close).toHaveBeenCalledTimes(1);
  });

  it('without an answer is remembered for its user and receiver until one has come', async () => {
    const device = new MemoryPreferences();
    const lost = new ApiException(-1, '超时', true);
    // Each call opens a new page over the given stubs, as if the user had come back later. It
    // notes the open orders before paying 1 yuan, so the amounts told are those left by earlier
    // calls, not by this one.
    const idAfter = async (stubs: ReturnType<typeof paymentStubs>, groupId: string, failure?: Error) => {
      const { page, sendRedPacket } = openPacket(groupId, stubs);
      await settle();
      const told = page.state.openOrders?.map(({ amountFen }) => amountFen);
      page.setAmount('1');
      if (failure) sendRedPacket.mockRejectedValueOnce(failure);
      await page.submit();
      const [packet] = sendRedPacket.mock.calls[0] as unknown as [{ requestId: string }];
      return [packet.requestId, told];
    };
    const [id, none] = await idAfter(paymentStubs(device), 'g', lost);
    expect(none).toEqual([]);
    // Other receivers and users have orders of their own.
    for (const [stubs, groupId] of [
      [paymentStubs(device), 'h'],
      [paymentStubs(device, 2), 'g'],
    ] as const) {
      const [other, told] = await idAfter(stubs, groupId);
      expect([other === id, told]).toEqual([false, []]);
    }
    // Neither a broken service, nor one that wants a new sign-in, nor a proxy has said anything of the money.
    for (const failure of [
      new ApiException(500, '开小差'),
      new ApiException(503, '维护中'),
      new ApiException(332, '请先登录'),
      new ApiException(-1, '服务器返回异常状态 403', false, 403),
    ])
      expect(await idAfter(paymentStubs(device), 'g', failure)).toEqual([id, [100]]);
    // The open order is noted and the request sent before this refusal arrives, so the old id and
    // its 100 fen still show here. Unlike the failures above, a 400 settles the order, which the
    // next page proves.
    expect(await idAfter(paymentStubs(device), 'g', new ApiException(400, '余额不足'))).toEqual([id, [100]]);
    const [next, told] = await idAfter(paymentStubs(device), 'g');
    // The new page knows of no open order and takes a new id. Its own payment succeeds, so nothing
    // is left on the device.
    expect([next === id, told, device.keys()]).toEqual([false, [], []]);
  });

  it('is refused to minors before they are asked for anything', async () => {
    // A true result stops the payment, and the reason reaches the user through the callback.
    const blockIfMinorMode = async (tell: (message: string) => void) => {
      tell('不可使用');
      return true;
    };
    const { page, ensurePayPassword, toast } = openPacket('', { ...paymentStubs(), blockIfMinorMode });
    page.setAmount('1');
    await page.submit();
    expect(toast.mock.calls).toEqual([['不可使用']]);
    expect(ensurePayPassword).not.toHaveBeenCalled();
    expect(page.state.isPaying).toBe(false);
  });
});

it('a transfer has its bounds, and nobody to tell once its page has gone', async () => {
  const parts = {
    ...paymentStubs(),
    ensurePayPassword: vi.fn(async () => ''),
    sendTransfer: vi.fn(async () => reply),
    toast: vi.fn(),
    close: vi.fn(),
  };
  const page = new SendTransferState(parts, { peerUid: 7, name: '小明' });
  page.enter();
  await page.submit();
  // The text is typed one character at a time, as on a keypad. 20000.01 is one fen above the
  // limit.
  for (const key of '20000.01') page.onKey(key);
  await page.submit();
  expect(parts.toast.mock.calls).toEqual([['请输入转账金额'], ['单笔转账不能超过 20000 元']]);
  // Replacing the last digit gives 20000.00, exactly the limit, which must be accepted as
  // 2,000,000 fen.
  page.onKey('del');
  page.onKey('0');
  const sent = page.submit();
  await settle();
  expect(parts.ensurePayPassword).toHaveBeenCalledWith('转账给 小明 ¥20000.00', 2_000_000);
  await sent;
  expect(parts.close).toHaveBeenCalledWith(reply);
  page.leave();
  await page.submit();
  expect(parts.sendTransfer).toHaveBeenCalledTimes(1);
});

// An amount fixed by the code can't be typed over: with 1 fen the key 9 changes nothing. With 0
// the payer types it, and "05" becomes 5 yuan, or 500 fen. 2,000,001 fen is shown but not paid,
// which the undefined stands for.
it.each([
  [1250, '', '12.50', 1250],
  [1, '9', '0.01', 1],
  [2_000_001, '', '20000.01', undefined],
  [0, '05', '5', 500],
])('a code of %i fen with the keys "%s" shows %s and pays %s fen', async (amountFen, keys, shown, paid) => {
  const qrPay = vi.fn(async (_uid: number, _fen: number) => ({}));
  const parts = { ...paymentStubs(), ensurePayPassword: async () => '123456', qrPay, toast: vi.fn() };
  const page = new QrPayState(parts, { payeeUid: 7, name: '小明', amountFen });
  page.enter();
  for (const key of keys) page.onKey(key);
  expect(page.state.amount).toBe(shown);
  await page.submit();
  expect(qrPay.mock.calls.map((call) => call.slice(0, 2))).toEqual(paid ? [[7, paid]] : []);
  expect(page.state.isDone).toBe(paid !== undefined);
});
