import type { JsonMap } from '@/base';
import { momentIdOf } from '../model/readMoment';

/** Of the 30 that a page holds at most; with fewer there is nothing older. */
const fullPage = 20;

export interface FeedList {
  /** Newest first. */
  readonly moments: readonly JsonMap[];
  readonly hasMore: boolean;
  /**
   * The moment after which others may be missing: a refresh brings the newest ones only, and what is known from
   * before may be much older. The next page is asked for from there.
   */
  readonly gapAfter: string;
}

/** Each moment once. Those without an id can't be told apart and all stay. */
export function dedupeMoments(moments: readonly JsonMap[]): JsonMap[] {
  const seen = new Set<string>();
  return moments.filter((moment) => {
    const id = momentIdOf(moment);
    if (id && seen.has(id)) return false;
    seen.add(id);
    return true;
  });
}

/** Two lists with the same one hold the same moments. */
export function feedFingerprint(moments: readonly JsonMap[]): string {
  if (moments.length === 0) return '0';
  const middle = moments.length > 1 ? moments[Math.floor(moments.length / 2)]! : {};
  return [moments.length, ...[moments[0]!, middle, moments.at(-1)!].map(momentIdOf)].join('|');
}

/** The list after a refresh has brought its newest page. */
export function withFirstPage(list: FeedList, page: readonly JsonMap[]): FeedList {
  const hasMore = page.length >= fullPage;
  // Whatever else is known has been deleted or hidden.
  if (!hasMore) return { moments: page, hasMore, gapAfter: '' };
  const head = list.moments.slice(0, page.length);
  const tail = list.moments.slice(page.length);
  if (feedFingerprint(head) === feedFingerprint(page))
    return { ...list, hasMore: list.hasMore || tail.length === 0, moments: [...page, ...tail] };
  // Only one gap is kept in mind: what lies below an older one comes again with the pages.
  const oldGap = tail.findIndex((moment) => momentIdOf(moment) === list.gapAfter);
  const rest = unknownTo(page, list.gapAfter && oldGap >= 0 ? tail.slice(0, oldGap + 1) : tail);
  return {
    moments: [...page, ...rest],
    hasMore,
    gapAfter: rest.length > 0 ? momentIdOf(page.at(-1)!) : '',
  };
}

/** The id below which the next page is to begin. */
export function cursorOf({ moments, gapAfter }: FeedList): string {
  return gapAfter || momentIdOf(moments.at(-1) ?? {});
}

/** The list with the page that was asked for below `cursor`. */
export function withOlderPage(list: FeedList, page: readonly JsonMap[], cursor: string): FeedList {
  const { moments, gapAfter } = list;
  const hasMore = page.length >= fullPage;
  const news = unknownTo(moments, page);
  if (!gapAfter) return { moments: [...moments, ...news], hasMore, gapAfter };
  // A refresh has moved the gap meanwhile.
  if (cursor !== gapAfter) return list;
  const at = moments.findIndex((moment) => momentIdOf(moment) === gapAfter) + 1;
  const [above, below] = [moments.slice(0, at), moments.slice(at)];
  if (!hasMore) return { moments: [...above, ...page], hasMore, gapAfter: '' };
  const isClosed = news.length < page.length;
  return {
    moments: [...above, ...news, ...below],
    hasMore: true,
    gapAfter: isClosed ? '' : momentIdOf(page.at(-1)!),
  };
}

export function withoutMoment(list: FeedList, id: string): FeedList {
  const at = list.moments.findIndex((moment) => momentIdOf(moment) === id);
  const above = list.moments[at - 1];
  return {
    ...list,
    moments: list.moments.filter((moment) => momentIdOf(moment) !== id),
    gapAfter: list.gapAfter === id && above ? momentIdOf(above) : list.gapAfter,
  };
}

function unknownTo(known: readonly JsonMap[], moments: readonly JsonMap[]): JsonMap[] {
  const ids = new Set(known.map(momentIdOf));
  return moments.filter((moment) => !ids.has(momentIdOf(moment)));
}
