/*
 * Filters ledger entries for the bill list, groups them by calendar month with totals, and words
 * the time of a row. Amounts are whole sums in fen whose sign tells income from expense, and
 * months and times follow the device's clock. The functions share no state and leave the given
 * list as it is.
 */
import { firstOf, lineOf, twoDigits } from '@/base';
import { bizTypeOf, createdAtOf, deltaOf } from '../ledger/entry';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';

export type BillFilter = 'all' | 'income' | 'expense' | 'redPacket' | 'transfer';

export const filterLabels: Readonly<Record<BillFilter, string>> = {
  all: '全部账单',
  income: '收入',
  expense: '支出',
  redPacket: '红包',
  transfer: '转账',
};

/**
 * An entry with a delta of zero is neither income nor expense, so it shows only under 'all' or the
 * filter of its type.
 */
const keeps: Readonly<Record<BillFilter, (entry: LedgerEntry) => boolean>> = {
  all: () => true,
  income: (entry) => deltaOf(entry) > 0,
  expense: (entry) => deltaOf(entry) < 0,
  redPacket: (entry) => bizTypeOf(entry).startsWith('red_packet'),
  // Payments by QR code count as transfers here, so 'qr_receive' is kept beside 'transfer_send'.
  transfer: (entry) => /^(transfer|qr_)/.test(bizTypeOf(entry)),
};

export function filterBills(
  entries: readonly LedgerEntry[],
  filter: BillFilter,
  query: string,
): LedgerEntry[] {
  const wanted = query.trim().toLowerCase();
  // The type is searched only for an entry that has neither title nor remark. The other party's
  // name is searched for each entry.
  const names = (entry: LedgerEntry) => [
    lineOf(firstOf(entry, 'title', 'remark', 'biz_type')),
    lineOf(entry.peer_name),
  ];
  return entries.filter(
    (entry) =>
      keeps[filter](entry) && (!wanted || names(entry).some((name) => name.toLowerCase().includes(wanted))),
  );
}

export interface MonthGroup {
  label: string;
  entries: LedgerEntry[];
  incomeFen: number;
  expenseFen: number;
}

/** Newest month first; within a month the entries stay in the service's order. */
export function groupByMonth(entries: readonly LedgerEntry[], nowMs = Date.now()): MonthGroup[] {
  const groups = new Map<number, MonthGroup>();
  for (const entry of entries) {
    // An entry without a readable time is counted in the month of nowMs rather than dropped.
    const time = new Date(createdAtOf(entry) ?? nowMs);
    // Months are numbered without a break across years: December 2024 is 24299 and January 2025 is
    // 24300. That lets the sort below compare plain numbers.
    const month = time.getFullYear() * 12 + time.getMonth();
    const group = groups.get(month) ?? {
      label: `${time.getFullYear()}年${time.getMonth() + 1}月`,
      entries: [],
      incomeFen: 0,
      expenseFen: 0,
    };
    groups.set(month, group);
    group.entries.push(entry);
    const fen = deltaOf(entry);
    // Subtracting a negative amount makes the expense a positive total: -10 adds 10. A zero
    // changes nothing.
    if (fen > 0) group.incomeFen += fen;
    else group.expenseFen -= fen;
  }
  return [...groups].sort(([a], [b]) => b - a).map(([, group]) => group);
}

/**
 * The year is left out. An undated entry needs the same nowMs here as in groupByMonth, or its date
 * may not fit its group.
 */
export function rowTime(entry: LedgerEntry, nowMs = Date.now()): string {
  const time = new Date(createdAtOf(entry) ?? nowMs);
  const clock = `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
  return `${time.getMonth() + 1}月${time.getDate()}日 ${clock}`;
}
