import { useMemo, useState } from 'react';
import { plainYuan, usePageState, useStore } from '@/base';
import { nav, usePage, useReturn } from '@/nav';
import { LongList, type LongListRow } from '@/peopleList';
import { imApi } from '@/service';
import { chatLocalPrefs } from '@/session';
import {
  AppBarButton,
  ChevronDownIcon,
  ChevronRightIcon,
  CloseButton,
  EmptyNote,
  MoreIcon,
  NoRows,
  Page,
  SearchField,
  VemoPullRefresh,
  VemoToast,
} from '@/ui';
import { deltaOf, signedYuan, titleOf } from '../ledger/entry';
import { LedgerEntryIcon } from '../ledger/LedgerEntryIcon';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import { showChoices } from '../showChoices';
import { BillsState } from './BillsState';
import { type BillFilter, filterBills, filterLabels, groupByMonth, type MonthGroup, rowTime } from './bills';
import css from './WalletBillsPage.module.css';

/** The user's bill by month. */
export default function WalletBillsPage() {
  const page = usePage();
  const bills = usePageState(() => new BillsState(imApi));
  // A bill that was looked at, such as a transfer that waits, may have gone on.
  useReturn(() => void bills.load({ isQuiet: true }));
  const { entries, isLoading, hasFailed, filter, query } = useStore(bills, (state) => state);
  const rows = useMemo(
    () => groupByMonth(filterBills(entries, filter, query)).flatMap(rowsOf),
    [entries, filter, query],
  );
  const isUnknown = entries.length === 0;
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  return (
    <Page
      title="账单"
      leading={<CloseButton size={22} onClick={page.back} />}
      actions={
        <AppBarButton aria-label="更多" onClick={() => VemoToast.show('更多：可导出账单（演示）', 1000)}>
          <MoreIcon size={22} />
        </AppBarButton>
      }
      bodyClassName={css.body}
    >
      <FilterBar bills={bills} />
      <div className={css.months}>
        <VemoPullRefresh
          onRefresh={() => bills.load()}
          scrollRef={setScroller}
          listed={`${filter} ${query.trim()}`}
        >
          {rows.length === 0 && (
            <NoRows
              isLoading={isLoading && isUnknown}
              hasFailed={hasFailed && isUnknown}
              retry={() => void bills.load()}
            >
              <EmptyNote>暂无账单</EmptyNote>
            </NoRows>
          )}
          <LongList rows={rows} scroller={scroller} />
        </VemoPullRefresh>
      </div>
    </Page>
  );
}

function FilterBar({ bills }: { bills: BillsState }) {
  const { filter, query } = useStore(bills, (state) => state);
  const pickFilter = async () => {
    const choices = Object.entries(filterLabels).map(([id, label]) => ({ id: id as BillFilter, label }));
    const picked = await showChoices({ title: '筛选', choices, selected: filter });
    if (picked) bills.setFilter(picked);
  };
  return (
    <div className={css.filters}>
      <button type="button" onClick={() => void pickFilter()}>
        {filterLabels[filter]}
        <ChevronDownIcon size={14} />
      </button>
      <SearchField
        className={css.search}
        hint="查找交易"
        value={query}
        onChange={(text) => bills.search(text)}
      />
      <button
        type="button"
        className={css.link}
        onClick={() => void nav.open('wallet-stats', { entries: bills.state.entries })}
      >
        收支统计
        <ChevronRightIcon size={14} />
      </button>
    </div>
  );
}

function rowsOf(month: MonthGroup, monthAt: number): LongListRow[] {
  // With large text the two totals stand below each other.
  const heightPx = Math.round(48 * Math.max(1, chatLocalPrefs.state.fontScale));
  return [
    { key: month.label, heightPx, render: () => <MonthHeader month={month} /> },
    ...month.entries.map((entry, at) => ({
      key: `${monthAt}-${at}`,
      heightPx: 72,
      lineFromPx: at < month.entries.length - 1 ? 72 : undefined,
      render: () => <BillRow entry={entry} />,
    })),
  ];
}

function MonthHeader({ month }: { month: MonthGroup }) {
  return (
    <header className={css.month}>
      <h2>{month.label}</h2>
      <ChevronDownIcon size={14} />
      <p>
        <span>支出 ¥{plainYuan(month.expenseFen)}</span>
        <span>收入 ¥{plainYuan(month.incomeFen)}</span>
      </p>
    </header>
  );
}

function BillRow({ entry }: { entry: LedgerEntry }) {
  const fen = deltaOf(entry);
  return (
    <button
      type="button"
      className={css.bill}
      data-testid="bill"
      onClick={() => void nav.open('bill-detail', { entry })}
    >
      <LedgerEntryIcon entry={entry} size={44} />
      <span className={css.words}>
        <span className={css.title}>{titleOf(entry)}</span>
        <span className={css.time}>{rowTime(entry)}</span>
      </span>
      <span className={fen < 0 ? css.amount : css.income}>{signedYuan(fen)}</span>
    </button>
  );
}
