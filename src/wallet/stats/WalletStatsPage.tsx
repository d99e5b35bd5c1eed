/*
 * Draws the statistics from one StatsState: the entries it holds are narrowed once to the chosen
 * period and flow, and that narrowed list feeds the total, the composition and the ranking. The
 * six-month bars take the full list instead, since they reach beyond the chosen month. Tabs, flow
 * buttons and the period picker write to the state, and the page is then drawn again from it. Rows
 * lead on to a category's entries or to a single bill.
 */
import { type ReactNode, useMemo } from 'react';
import { type JsonMap, usePageState, useStore, yuan } from '@/base';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import {
  Button,
  ChevronDownIcon,
  ChevronRightIcon,
  CloseIcon,
  FolderIcon,
  LoadState,
  VemoPullRefresh,
} from '@/ui';
import { createdAtOf } from '../ledger/entry';
import { CategoryPicture } from './CategoryPicture';
import { MonthBars } from './MonthBars';
import { pickMonth, pickYear } from './pickPeriod';
import { StatsState } from './StatsState';
import {
  type Category,
  categories,
  categoryOf,
  compositionOf,
  entriesIn,
  type Flow,
  flowLabels,
  largestOf,
  sixMonths,
  sizeOf,
  statsTitleOf,
  sumOf,
} from './stats';
import css from './WalletStatsPage.module.css';

/** What came in and went out, by month or by year. */
export default function WalletStatsPage({ entries: known }: { entries: readonly JsonMap[] }) {
  // The entries known to the opener are read only when the state is made, so a later change of the
  // prop has no effect by itself.
  const stats = usePageState(() => new StatsState(imApi, known));
  const { entries, isLoading, error, tab, flow, year, month } = useStore(stats, (state) => state);
  // On the year tab the month is left out of the period, which makes entriesIn take the whole
  // year. The month itself stays in the state and is used again on return to the month tab.
  const inPeriod = useMemo(
    () => entriesIn(entries, tab === 'month' ? { year, month } : { year }, flow),
    [entries, tab, year, month, flow],
  );
  // Without entries there is nothing to add up until the service has said that there are none.
  const isKnown = entries.length > 0 || (!isLoading && !error);
  // The dashes stand for an unknown total while the first load runs or after it has failed. A
  // ledger known to be empty shows a sum of zero instead.
  const total = isKnown ? yuan(sumOf(inPeriod)) : '--';
  const pickPeriod = async () => {
    const period = await (tab === 'month' ? pickMonth({ year, month }) : pickYear(year));
    // A picker closed without a choice gives undefined and changes nothing. A choice from pickYear
    // carries no month, so the month in the state stays as it was.
    if (period) stats.setPeriod(period);
  };
  // The loading and failure views need an empty list. Pulling to refresh calls load without
  // silent, which sets isLoading, yet entries already on screen stay there meanwhile. The length
  // of the total goes to the style sheet as --length, where a long amount can be told from a short
  // one.
  return (
    <div className={css.page}>
      <Tabs stats={stats} />
      <div className={css.filters}>
        <button type="button" className={css.period} onClick={() => void pickPeriod()}>
          {year}年{tab === 'month' && `${month}月`}
          <ChevronDownIcon size={16} />
        </button>
        <div className={css.flows}>
          {(Object.keys(flowLabels) as Flow[]).map((key) => (
            <button
              key={key}
              type="button"
              className={css.flow}
              aria-pressed={key === flow}
              onClick={() => stats.setFlow(key)}
            >
              {flowLabels[key]}
            </button>
          ))}
        </div>
      </div>
      <div className={css.summary}>
        <p>
          共{flowLabels[flow]}
          {isKnown && `${inPeriod.length}笔，合计`}
        </p>
        <strong data-testid="total" style={{ '--length': total.length } as object}>
          {total}
        </strong>
      </div>
      <div className={css.body}>
        {entries.length === 0 && isLoading ? (
          <LoadState />
        ) : entries.length === 0 && error ? (
          <div className={css.failure}>
            <p>{error}</p>
            <Button look="text" onClick={() => void stats.load()}>
              重试
            </Button>
          </div>
        ) : (
          <VemoPullRefresh onRefresh={() => stats.load()}>
            {tab === 'month' && (
              <Section title="近六月趋势">
                <MonthBars months={sixMonths(entries, { year, month }, flow)} />
              </Section>
            )}
            <Section title={tab === 'month' ? '构成占比' : '全年构成'}>
              <Composition entries={inPeriod} />
            </Section>
            {tab === 'month' && (
              <Section title="金额排行" trailing="TOP 10">
                <Ranking entries={inPeriod} />
              </Section>
            )}
          </VemoPullRefresh>
        )}
      </div>
    </div>
  );
}

function Tabs({ stats }: { stats: StatsState }) {
  const page = usePage();
  // Only the tab is selected from the state here; the other fields are of no use to the header.
  const tab = useStore(stats, (state) => state.tab);
  return (
    <header className={css.tabs}>
      <button type="button" className={css.close} aria-label="关闭" onClick={page.back}>
        <CloseIcon size={22} />
      </button>
      {(['month', 'year'] as const).map((key) => (
        <button key={key} type="button" aria-pressed={key === tab} onClick={() => stats.setTab(key)}>
          {key === 'month' ? '月账单' : '年账单'}
        </button>
      ))}
    </header>
  );
}

function Section({ title, trailing, children }: { title: string; trailing?: string; children: ReactNode }) {
  return (
    <section className={css.section}>
      <h2>
        {title}
        {trailing && <small>{trailing}</small>}
      </h2>
      <div className={css.card}>{children}</div>
    </section>
  );
}

function Composition({ entries }: { entries: readonly JsonMap[] }) {
  // The filter makes a new array, so sorting it newest first leaves the memoized list of the page
  // alone. The times can be asserted as present because entriesIn has already dropped entries
  // without one.
  const open = (category: Category) =>
    void nav.open('stats-category', {
      title: categories[category].label,
      entries: entries
        .filter((entry) => categoryOf(entry) === category)
        .sort((a, b) => createdAtOf(b)! - createdAtOf(a)!),
    });
  if (entries.length === 0) return <Empty />;
  // The share becomes the width of the bar: 1001 fen out of 2002 give 0.5 and thus 50%. The bars
  // are measured against the whole, not against the largest category.
  return compositionOf(entries).map(({ category, fen, share }) => {
    const { label, color } = categories[category];
    return (
      <button key={category} type="button" className={css.row} onClick={() => open(category)}>
        <CategoryPicture category={category} />
        <span className={css.category}>{label}</span>
        <span className={css.bar}>
          <i style={{ width: `${share * 100}%`, background: color }} />
        </span>
        <span className={css.amount}>{yuan(fen)}</span>
        <ChevronRightIcon size={16} color="var(--vemo-chevron)" />
      </button>
    );
  });
}

function Ranking({ entries }: { entries: readonly JsonMap[] }) {
  if (entries.length === 0) return <Empty />;
  // The place is the position plus one, so equal amounts still get different places. largestOf has
  // already cut the list to ten.
  return largestOf(entries).map((entry, at) => (
    <button
      key={at}
      type="button"
      className={css.row}
      onClick={() => void nav.open('bill-detail', { entry })}
    >
      <span className={css.place}>{at + 1}</span>
      <CategoryPicture category={categoryOf(entry)} />
      <span className={css.title}>{statsTitleOf(entry)}</span>
      <span className={css.amount}>{yuan(sizeOf(entry))}</span>
      <ChevronRightIcon size={16} color="var(--vemo-chevron)" />
    </button>
  ));
}

/**
 * Stands in for a composition or a ranking without entries in the chosen period, even when the
 * ledger has others.
 */
function Empty() {
  return (
    <p className={css.empty}>
      <FolderIcon size={36} />
      暂无数据
    </p>
  );
}
