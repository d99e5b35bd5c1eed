/*
 * Checks the sums and groupings of the statistics on one small ledger, then how StatsState treats
 * a failed load with and without entries at hand.
 */
import { expect, it } from 'vitest';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import { StatsState } from './StatsState';
import { compositionOf, entriesIn, largestOf, sixMonths, sumOf } from './stats';

const entry = (biz_type: string, delta_fen: unknown, created_at = '2025-01-05T10:00:00'): LedgerEntry =>
  ({ biz_type, delta_fen, created_at }) as LedgerEntry;
const january = { year: 2025, month: 1 };
/**
 * Amounts come as numbers and as text. The recharge of '12.5' adds nothing to the sums expected
 * below, and the entry dated 'some day' falls in no period.
 */
const ledger = [
  entry('transfer_send', -300),
  entry('qr_pay', '-1001'),
  entry('withdraw', -701),
  entry('recharge', 5000),
  entry('transfer_refund', 100),
  entry('withdraw_refund', 50),
  entry('recharge', '12.5'),
  entry('transfer_send', -9, '2024-08-31T23:59:59'),
  entry('transfer_send', -7, 'some day'),
];

it('counts each entry in one flow, refunds apart, and divides the whole among the categories', () => {
  const [expense, income, other] = (['expense', 'income', 'other'] as const).map((flow) =>
    entriesIn(ledger, january, flow),
  );
  // Spent are 300 + 1001 + 701 = 2002, and the refunds make 100 + 50 = 150.
  expect([expense, income, other].map((entries) => sumOf(entries!))).toEqual([2002, 5000, 150]);
  expect(compositionOf(expense!).map(({ category, fen }) => [category, fen])).toEqual([
    ['consume', 1001],
    ['withdraw', 701],
    ['transfer', 300],
  ]);
  // A withdraw_refund is not exactly 'withdraw', so it falls to 'consume', while any type starting
  // with 'transfer' stays a transfer.
  expect(compositionOf(other!).map(({ category }) => category)).toEqual(['transfer', 'consume']);
  expect(largestOf(expense!)[0]).toBe(ledger[1]);
  expect(sumOf(entriesIn(ledger, { year: 2024 }, 'expense'))).toBe(9);
});

it('shows the half year up to the selected month, over the turn of the year', () => {
  // Counting five months back from January 2025 begins at August 2024, where the entry of 9 lies.
  const months = sixMonths(ledger, january, 'expense');
  expect(months.map(({ month, fen }) => [month, fen])).toEqual([
    [8, 9],
    [9, 0],
    [10, 0],
    [11, 0],
    [12, 0],
    [1, 2002],
  ]);
});

it('keeps what it was given when the newest entries fail to come, and tells a failure otherwise', async () => {
  const api = { walletLedger: () => Promise.reject(new Error('offline')) };
  for (const [entries, error] of [
    [ledger, ''],
    [[], 'offline'],
  ] as const) {
    const stats = new StatsState(api, entries);
    stats.enter();
    // enter does not hand out the promise of its load, so one timer turn lets the rejection arrive
    // first.
    await new Promise((resolve) => setTimeout(resolve));
    expect(stats.state).toMatchObject({ entries, error, isLoading: false });
  }
});
