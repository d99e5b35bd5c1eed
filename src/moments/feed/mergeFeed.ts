import { type JsonMap, textOf } from '@/base';
import { momentIdOf } from '../model/readMoment';

/** Of the 30 that a page holds at most; with fewer there is nothing older. */
const fullPage = 20;

/** An answer of the service, and whether older moments may follow. */
export interface FeedPage {
  readonly moments: readonly JsonMap[];
  readonly isFull: boolean;
}

/** Of the answer some moments may have gone meanwhile: it is as full as it came. */
export function feedPage(answer: readonly JsonMap[], moments = answer): FeedPage {
  return { moments, isFull: answer.length >= fullPage };
}

export interface FeedList {
  /** Newest first. */
  readonly moments: readonly JsonMap[];
  readonly hasMore: boolean;
  /**
   * The last moment that the newest answers reach; empty when all are as the service has them. Below it some may be
   * missing and others gone, until the next page from there tells.
   */
  readonly checkedTo: string;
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

/** The list after a refresh has brought its newest page. What lies below the page stays where the reader has it. */
export function withFirstPage(list: FeedList, { moments: page, isFull }: FeedPage): FeedList {
  // Whatever else is known has been deleted or hidden.
  if (!isFull) return { moments: page, hasMore: false, checkedTo: '' };
  const rest = below(page, list.moments);
  return {
    moments: [...page, ...rest],
    hasMore: list.hasMore || rest.length === 0,
    checkedTo: rest.length > 0 ? idOfLast(page) : '',
  };
}

/** The list with the page that was asked for below `cursor`: its last moment, or where the answers have reached. */
export function withOlderPage(list: FeedList, { moments: page, isFull }: FeedPage, cursor: string): FeedList {
  const { moments, checkedTo } = list;
  if (!cursor || cursor !== checkedTo) {
    // The list has changed meanwhile, and is asked about anew.
    if (cursor !== idOfLast(moments)) return list;
    return { moments: [...moments, ...unknownTo(moments, page)], hasMore: isFull, checkedTo };
  }
  const edge = moments.findIndex(isAt(cursor)) + 1;
  const above = moments.slice(0, edge);
  const news = unknownTo(above, page);
  if (!isFull) return { moments: [...above, ...news], hasMore: false, checkedTo: '' };
  const rest = below(page, moments.slice(edge));
  return {
    moments: [...above, ...news, ...rest],
    hasMore: list.hasMore || rest.length === 0,
    checkedTo: rest.length > 0 ? idOfLast(page) : '',
  };
}

export function withoutMoments(list: FeedList, isOut: (moment: JsonMap) => boolean): FeedList {
  const moments = list.moments.filter((moment) => !isOut(moment));
  if (moments.length === list.moments.length) return list;
  const edge = list.moments.findIndex(isAt(list.checkedTo));
  const lastAbove = list.moments.slice(0, edge + 1).findLast((moment) => !isOut(moment));
  return { ...list, moments, checkedTo: lastAbove ? momentIdOf(lastAbove) : '' };
}

const isAt = (id: string) => (moment: JsonMap) => id !== '' && momentIdOf(moment) === id;
const idOfLast = (moments: readonly JsonMap[]) => momentIdOf(moments.at(-1) ?? {});

/** Of the known moments those that are older than a page; what it passes over is no longer there. */
function below(page: readonly JsonMap[], known: readonly JsonMap[]): JsonMap[] {
  const ids = new Set(page.map(momentIdOf));
  const common = known.findLastIndex((moment) => ids.has(momentIdOf(moment)));
  const endAt = textOf(page.at(-1)?.created_at);
  return known.slice(common + 1).filter(({ created_at }) => !endAt || !(textOf(created_at) > endAt));
}

function unknownTo(known: readonly JsonMap[], moments: readonly JsonMap[]): JsonMap[] {
  const ids = new Set(known.map(momentIdOf));
  return moments.filter((moment) => !ids.has(momentIdOf(moment)));
}
