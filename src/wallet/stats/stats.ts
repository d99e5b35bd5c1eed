/*
 * Works out the statistics from ledger entries, without keeping any state. entriesIn picks the
 * entries of a period and flow, and its result is what sumOf, compositionOf and largestOf are
 * meant to be given; sixMonths does the picking and adding for each of its months itself. Amounts
 * are in fen and lose their sign when added, so entries of opposite direction must be separated by
 * flow beforehand.
 */
import { bizTypeOf, createdAtOf, deltaOf, titleOf } from '../ledger/entry';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';

export type Flow = 'expense' | 'income' | 'other';
export const flowLabels: Readonly<Record<Flow, string>> = { expense: '支出', income: '收入', other: '其他' };

export type Category = 'transfer' | 'red_packet' | 'recharge' | 'withdraw' | 'consume';
export const categories: Readonly<Record<Category, { label: string; color: string }>> = {
  transfer: { label: '转账', color: '#77adfe' },
  red_packet: { label: '红包', color: '#f23b3b' },
  recharge: { label: '充值', color: '#fa9d3b' },
  withdraw: { label: '提现', color: '#649af2' },
  consume: { label: '消费支出', color: '#5b8ff9' },
};

/** `month` is 1 to 12, and absent for a whole year. */
export interface Period {
  year: number;
  month?: number;
}

/** Amounts without their signs. */
export const sizeOf = (entry: LedgerEntry): number => Math.abs(deltaOf(entry));
export const sumOf = (entries: readonly LedgerEntry[]): number =>
  entries.reduce((sum, entry) => sum + sizeOf(entry), 0);

/** Refunds are neither earned nor spent. */
function isOf(flow: Flow, entry: LedgerEntry): boolean {
  const isRefund = bizTypeOf(entry).includes('refund');
  // A refund belongs to 'other' and to nothing else, whatever its sign, and 'other' takes nothing
  // but refunds.
  if (flow === 'other' || isRefund) return flow === 'other' && isRefund;
  // An entry of zero is in neither flow.
  return flow === 'expense' ? deltaOf(entry) < 0 : deltaOf(entry) > 0;
}

/** In the order of the ledger. An entry without a time belongs to no period. */
export function entriesIn(
  entries: readonly LedgerEntry[],
  { year, month }: Period,
  flow: Flow,
): LedgerEntry[] {
  return entries.filter((entry) => {
    const ms = createdAtOf(entry);
    if (ms === undefined || !isOf(flow, entry)) return false;
    // Year and month are those of the device's time zone, as in the rest of the date handling
    // here.
    const time = new Date(ms);
    return time.getFullYear() === year && (month === undefined || time.getMonth() + 1 === month);
  });
}

export function categoryOf(entry: LedgerEntry): Category {
  const type = bizTypeOf(entry);
  if (type.startsWith('transfer')) return 'transfer';
  if (type.startsWith('red_packet')) return 'red_packet';
  // These two must match exactly; types not named above, withdraw_refund among them, count as
  // 'consume'.
  return type === 'recharge' || type === 'withdraw' ? type : 'consume';
}

interface CategoryShare {
  category: Category;
  fen: number;
  /** Of the whole, between 0 and 1. */
  share: number;
}

/** The largest first. */
export function compositionOf(entries: readonly LedgerEntry[]): CategoryShare[] {
  const sums = new Map<Category, number>();
  for (const entry of entries) {
    const category = categoryOf(entry);
    sums.set(category, (sums.get(category) ?? 0) + sizeOf(entry));
  }
  // Entries that are all zero give a total of 0, and the shares are then 0 rather than NaN.
  const total = sumOf(entries);
  return [...sums]
    .sort(([, a], [, b]) => b - a)
    .map(([category, fen]) => ({ category, fen, share: total ? fen / total : 0 }));
}

/**
 * Sorting works in place, hence the copy. Equal amounts keep their order in the ledger.
 */
export const largestOf = (entries: readonly LedgerEntry[]): LedgerEntry[] =>
  [...entries].sort((a, b) => sizeOf(b) - sizeOf(a)).slice(0, 10);

/** The selected month and the five before it. */
export function sixMonths(
  entries: readonly LedgerEntry[],
  { year, month }: Required<Period>,
  flow: Flow,
): (Required<Period> & { fen: number })[] {
  return [5, 4, 3, 2, 1, 0].map((back) => {
    // Date carries a month below zero into the year before: January 2025 with back at 5 gives
    // month -5, which is August 2024.
    const start = new Date(year, month - 1 - back, 1);
    const period = { year: start.getFullYear(), month: start.getMonth() + 1 };
    return { ...period, fen: sumOf(entriesIn(entries, period, flow)) };
  });
}

export const statsTitleOf = (entry: LedgerEntry): string => titleOf(entry) || '交易';
