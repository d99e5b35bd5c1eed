import { expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { ApiException } from '@/service';
import { formatTransferTime, TransferReceiveState } from './TransferReceiveState';

test.each([
  ['2024-05-06T04:03:02.123Z', new Date('2024-05-06T04:03:02Z')],
  ['2024-05-06 04:03:02', new Date(2024, 4, 6, 4, 3, 2)],
])('writes %s by the local clock', (text, time) => {
  const hour = String(time.getHours()).padStart(2, '0');
  const day = String(time.getDate()).padStart(2, '0');
  expect(formatTransferTime(text)).toBe(`2024年05月${day}日 ${hour}:03:02`);
  expect(formatTransferTime(formatTransferTime(text))).toBe(formatTransferTime(text));
});

async function open(detail: JsonMap = { status: 'pending' }) {
  const parts = {
    now: () => 0,
    transferDetail: vi.fn(async () => detail),
    receiveTransfer: vi.fn(async () => ({})),
    refundTransfer: vi.fn(async () => ({})),
    follow: vi.fn((_onNews: () => void) => () => {}),
    confirmRefund: vi.fn(async () => true),
    toast: vi.fn(),
  };
  const page = new TransferReceiveState(parts, {
    transferId: 't',
    amountFen: 500,
    isReceiver: true,
    note: '',
    status: 'pending',
    createdAt: '',
    receivedAt: '',
  });
  page.enter();
  await settle();
  return { page, ...parts };
}

it('takes the money once however often the button is tapped', async () => {
  const { page, receiveTransfer } = await open({ status: 'pending', amount_fen: '1000' });
  expect(page.state.amountFen).toBe(1000);
  await Promise.all([page.receive(), page.receive(), page.refund()]);
  expect(receiveTransfer).toHaveBeenCalledTimes(1);
  expect(page.state.status).toBe('received');
});

it.each([
  ['转账已过期', 'refunded', 1],
  ['转账已处理', 'received', 2],
  ['零钱异常', 'pending', 1],
])('refused with %s it is %s', async (message, status, asked) => {
  const { page, receiveTransfer, transferDetail, toast } = await open();
  transferDetail.mockResolvedValue({ status: 'received', updated_at: '2024-05-06T04:03:02Z' });
  receiveTransfer.mockRejectedValueOnce(new ApiException(400, message));
  await page.receive();
  expect(page.state).toMatchObject({ status, isBusy: false });
  expect(transferDetail).toHaveBeenCalledTimes(asked);
  expect(toast).toHaveBeenCalledWith(message);
});

it('hears that the other side has answered, and of no older state after that', async () => {
  const { page, transferDetail, follow } = await open();
  const answers: ((detail: JsonMap) => void)[] = [];
  transferDetail.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const [onNews] = follow.mock.calls[0]!;
  onNews();
  onNews();
  answers[1]!({ status: 'received' });
  await settle();
  answers[0]!({ status: 'pending' });
  await settle();
  expect(page.state.status).toBe('received');
});

it('gives back only what the user confirms', async () => {
  const { page, refundTransfer, confirmRefund, toast } = await open();
  confirmRefund.mockResolvedValueOnce(false);
  await page.refund();
  expect(refundTransfer).not.toHaveBeenCalled();
  await page.refund();
  expect(page.state.status).toBe('refunded');
  expect(toast).toHaveBeenCalledWith('已退还');
});
