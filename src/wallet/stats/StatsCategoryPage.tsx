/*
 * Shows the number and sum of the entries handed over by the opener, then a button for each that
 * opens its bill. Nothing is loaded, filtered or sorted here, so the rows keep the order of the
 * given list.
 */
import { type JsonMap, textOf, yuan } from '@/base';
import { nav } from '@/nav';
import { BillIcon, Page } from '@/ui';
import css from './StatsCategoryPage.module.css';
import { sizeOf, statsTitleOf, sumOf } from './stats';

/** The entries of one category, as they were when the page was opened. */
export default function StatsCategoryPage({
  title,
  entries,
}: {
  title: string;
  entries: readonly JsonMap[];
}) {
  // A time of 2025-01-05T10:00:00.123Z reads 2025-01-05 10:00:00, as the text is only trimmed, not
  // moved to another zone.
  return (
    <Page title={title} bodyClassName={css.body}>
      {entries.length === 0 && <p className={css.empty}>暂无明细</p>}
      {entries.length > 0 && (
        <p className={css.summary}>
          <BillIcon size={20} color="var(--vemo-brand)" />共{entries.length}笔 · {yuan(sumOf(entries))}
        </p>
      )}
      {entries.map((entry, at) => (
        <button
          key={at}
          type="button"
          className={css.entry}
          onClick={() => void nav.open('bill-detail', { entry })}
        >
          <span>
            {statsTitleOf(entry)}
            <small>{textOf(entry.created_at).replace('T', ' ').replace(/\..*$/, '')}</small>
          </span>
          <strong>{yuan(sizeOf(entry))}</strong>
        </button>
      ))}
    </Page>
  );
}
