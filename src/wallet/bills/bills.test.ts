/*
 * Checks the bill list and the bill page with made-up ledger entries: filtering, grouping by
 * month, titles, detail rows and times. Most cases are tables of input and expected output over
 * plain functions. The one test of BillsState holds its requests open and answers them out of
 * order, to show which answer wins.
 */
import { describe, expect, it, test } from 'vitest';
import { settle } from '@/base/testing';
import { titleOf } from '../ledger/entry';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import { BillsState } from './BillsState';
import { detailOf, formatDetailTime } from './billDetail';
import { type BillFilter, filterBills, groupByMonth, rowTime } from './bills';

/**
 * The amounts differ in form on purpose: a string, a whole number, zero and a fraction. Neither
 * the zero nor the 12.5 is expected under income or expense.
 */
const entries: LedgerEntry[] = [
  { ledger_id: 1, biz_type: 'transfer_send', delta_fen: '-150', title: '转账', peer_name: 'Ada' },
  { ledger_id: 2, biz_type: 'qr_receive', delta_fen: 20, remark: '收款' },
  { ledger_id: 3, biz_type: 'red_packet_claim', delta_fen: 0, title: '帕言红包' },
  { ledger_id: 4, biz_type: 'recharge', delta_fen: 12.5 },
];

// A blank query keeps everything, and case and outer spaces don't matter. 'RECH' finds entry 4 by
// its type, as it has neither title nor remark. 'ada' under income finds nothing, because her
// entry is an expense.
test.each<[BillFilter, string, number[]]>([
  ['all', '  ', [1, 2, 3, 4]],
  ['income', '', [2]],
  ['expense', '', [1]],
  ['redPacket', '', [3]],
  ['transfer', '', [1, 2]],
  ['all', ' ADA ', [1]],
  ['all', 'RECH', [4]],
  ['income', 'ada', []],
])('the filter %s with "%s" keeps %j', (filter, query, ids) => {
  expect(filterBills(entries, filter, query).map(({ ledger_id }) => ledger_id)).toEqual(ids);
});

it('sums each month to the fen, the newest first, and leaves the order within', () => {
  const at = (created_at: string | undefined, delta_fen: number) => ({ created_at, delta_fen });
  // The undated entry of 7 falls in the month of the given time. That is February 2025, since Date
  // counts months from 0.
  const months = groupByMonth(
    [
      at('2024-12-31T23:59:59.000', -10),
      at('2025-01-02 08:05:00Z', 30),
      at('2025-01-01T00:00:00.5', -1),
      at(undefined, 7),
    ],
    new Date(2025, 1, 3).getTime(),
  );
  expect(months.map(({ label, incomeFen, expenseFen }) => [label, incomeFen, expenseFen])).toEqual([
    ['2025年2月', 7, 0],
    ['2025年1月', 30, 1],
    ['2024年12月', 0, 10],
  ]);
  // The group at index 1 is January 2025. Its first entry is the one of 30, which came before the
  // other January entry in the input.
  expect(rowTime(months[1]!.entries[0]!)).toBe('1月2日 08:05');
});

it('shows the bill that was asked for last, whatever comes of earlier questions, and opens with it again', async () => {
  const requests: { answer: (entries: LedgerEntry[]) => void; fail: (error: Error) => void }[] = [];
  // Each call leaves its resolve and reject in the list, so the test decides when and in what
  // order the requests end.
  const walletLedger = () => new Promise<LedgerEntry[]>((answer, fail) => requests.push({ answer, fail }));
  const page = new BillsState({ walletLedger });
  page.enter();
  // Entering the page has already made request 0, so these two loads are requests 1 and 2.
  const loads = [page.load(), page.load({ isQuiet: true })];
  // The newest request is answered first. The older answer and the failure that follow must change
  // nothing on the page.
  requests[2]!.answer([{ ledger_id: 2 }]);
  await settle();
  requests[0]!.answer([{ ledger_id: 1 }]);
  requests[1]!.fail(new Error('offline'));
  // The first of these loads still resolves to true, although its own request failed.
  expect(await Promise.all(loads)).toEqual([true, true]);
  expect(page.state).toMatchObject({ entries: [{ ledger_id: 2 }], isLoading: false, hasFailed: false });
  // A new page has the entries before any request of its own, so they outlive the page that loaded
  // them.
  expect(new BillsState({ walletLedger }).state.entries).toEqual([{ ledger_id: 2 }]);
});

// The part after '帕言红包-' becomes the title, and without such a part it is '红包'. An empty title
// still counts as one: the remark 'x' isn't used in its place.
test.each<[LedgerEntry, string]>([
  [{ title: ' 帕言红包-新年好' }, '新年好'],
  [{ title: '帕言红包' }, '红包'],
  [{ title: '', remark: 'x' }, ''],
  [{ remark: ' x ' }, 'x'],
  [{ biz_type: 'vip' }, '开通会员'],
  [{}, '交易'],
])('%o is titled "%s"', (entry, title) => expect(titleOf(entry)).toBe(title));

describe('the page of a bill', () => {
  const time = '2025-03-01T08:05:09.000';
  // Labels become keys, so toEqual also fails on a row that shouldn't be there. The order of the
  // rows isn't checked.
  const rowsOf = (entry: LedgerEntry) =>
    Object.fromEntries(detailOf(entry).rows.map(({ label, value }) => [label, value]));

  // The recharge has a receive_time but expects no row for it, since its type isn't among those
  // that count as received. Its balance of '1234' fen reads ¥12.34.
  it.each<[LedgerEntry, object]>([
    [{ delta_fen: 0 }, { 当前状态: '已存入零钱', 交易说明: '交易', 交易后余额: '¥0.00' }],
    [
      { biz_type: 'recharge', delta_fen: 5, receive_time: time, biz_id: 'R1', balance_after: '1234' },
      { 当前状态: '已存入零钱', 交易说明: '零钱充值', 交易后余额: '¥12.34', 充值单号: 'R1' },
    ],
    [
      {
        biz_type: 'transfer_send',
        delta_fen: -5,
        status_text: '对方已收钱',
        receive_time: time,
        note: ' 饭 ',
      },
      { 当前状态: '对方已收钱', 转账说明: '饭', 收款时间: '2025年3月1日 08:05:09', 交易后余额: '¥0.00' },
    ],
    [
      { biz_type: 'transfer_send', delta_fen: -5, status_text: '待对方收款', receive_time: time },
      { 当前状态: '待对方收款', 转账说明: '转账', 交易后余额: '¥0.00' },
    ],
    [
      { biz_type: 'qr_pay', note: '' },
      { 当前状态: '已存入零钱', 交易说明: '扫码付款', 交易后余额: '¥0.00' },
    ],
    [{ biz_type: 'new_kind' }, { 当前状态: '已存入零钱', 交易说明: '交易', 交易后余额: '¥0.00' }],
    [
      { biz_type: 'withdraw_refund', delta_fen: 5, receive_time: time, description: '' },
      {
        当前状态: '已存入零钱',
        交易说明: '提现失败退回',
        完成时间: '2025年3月1日 08:05:09',
        交易后余额: '¥0.00',
      },
    ],
  ])('of %o says %o', (entry, rows) => expect(rowsOf(entry)).toEqual(rows));

  it('shows times by the clock of the device, and what is no time as it came', () => {
    // The expected day and hour come from the same instant through the local getters, so the test
    // holds in whatever time zone it runs.
    const utc = new Date(Date.UTC(2025, 2, 1, 0, 0, 0));
    expect(formatDetailTime('2025-03-01T00:00:00Z')).toContain(
      `${utc.getDate()}日 ${String(utc.getHours()).padStart(2, '0')}:`,
    );
    // Even text that is no time gets cleaned: the T turns into a space and everything from the dot
    // on is cut.
    expect(formatDetailTime('soonT12.5')).toBe('soon 12');
  });
});
