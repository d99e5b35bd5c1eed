/*
 * Turns one raw ledger entry into the title, status and labelled rows that a bill's page shows.
 * The entry's type picks a set of labels, and the rows are then built in display order, leaving
 * out a time or order number that is empty. Times pass through formatDetailTime, which also works
 * by itself. Nothing is kept between calls.
 */
import { firstOf, intOf, type JsonMap, lineOf, parseTime, textOf, twoDigits, yuan } from '@/base';
import { bizTypeOf, deltaOf, kindNameOf } from '../ledger/entry';

/** What the page of one bill says of it, in the words for its kind. */
interface BillDetail {
  title: string;
  status: string;
  rows: { label: string; value: string; isOrder?: boolean }[];
  orderNo: string;
  kind: 'transfer' | 'red_packet' | 'other';
}

const words = {
  transfer: {
    about: '转账说明',
    time: '转账时间',
    receive: '收款时间',
    order: '转账单号',
    description: '转账',
  },
  red_packet: {
    about: '红包祝福语',
    time: '发送时间',
    receive: '领取时间',
    order: '红包单号',
    description: '红包',
  },
  recharge: { order: '充值单号' },
  withdraw: { order: '提现单号' },
  other: { about: '交易说明', time: '交易时间', receive: '完成时间', order: '交易单号' },
};

export function detailOf(entry: JsonMap): BillDetail {
  const bizType = bizTypeOf(entry);
  // Only the prefix counts, so 'transfer_send' and 'transfer_receive' share one set of words. A
  // type such as 'withdraw_refund' falls to 'other'.
  const kind = bizType.startsWith('transfer')
    ? 'transfer'
    : bizType.startsWith('red_packet')
      ? 'red_packet'
      : 'other';
  const special = bizType === 'recharge' || bizType === 'withdraw' ? words[bizType] : undefined;
  // Later spreads win. A transfer's own description replaces the name from kindNameOf, while
  // 'other' has none and keeps that name. For 'recharge' and 'withdraw' only the order label
  // changes.
  const labels = { description: kindNameOf(entry), ...words[kind], ...special };

  const first = (...keys: string[]) => textOf(firstOf(entry, ...keys)).trim();
  const statusText = first('status_text');
  const status = statusText || (deltaOf(entry) >= 0 ? '已存入零钱' : '支付成功');
  const time = formatDetailTime(first('transfer_time', 'created_at'));
  const receiveTime = formatDetailTime(first('receive_time'));
  // A sent transfer has no type of its own for having been received, so its status text decides:
  // '对方已收钱' contains '已' and shows the receive time, '待对方收款' doesn't.
  const isReceived =
    bizType === 'transfer_receive' ||
    (bizType === 'transfer_send' && statusText.includes('已')) ||
    bizType === 'red_packet_claim' ||
    bizType.includes('refund');
  const orderNo = first('order_no', 'biz_id', 'ledger_id');
  return {
    title: lineOf(firstOf(entry, 'title', 'remark'), '交易'),
    status,
    kind,
    orderNo,
    rows: [
      { label: '当前状态', value: status },
      { label: labels.about, value: first('description', 'note') || labels.description },
      ...(time ? [{ label: labels.time, value: time }] : []),
      ...(receiveTime && isReceived ? [{ label: labels.receive, value: receiveTime }] : []),
      { label: '交易后余额', value: yuan(intOf(entry.balance_after)) },
      ...(orderNo ? [{ label: labels.order, value: orderNo, isOrder: true }] : []),
    ],
  };
}

/** As in "2025年3月1日 08:05:09", by the device's clock. What can't be read is shown as it came. */
export function formatDetailTime(text: string): string {
  // For example '2025-03-01T08:05:09.000Z' becomes '2025-03-01 08:05:09'.
  const cleaned = text.replace('T', ' ').replaceAll('Z', '').replace(/\..*$/, '');
  // The text as it came goes first, because cleaning drops the Z that marks UTC.
  const ms = parseTime(text) ?? parseTime(cleaned);
  if (ms === undefined) return cleaned;
  const time = new Date(ms);
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':');
  return `${time.getFullYear()}年${time.getMonth() + 1}月${time.getDate()}日 ${clock}`;
}
