import { expect, test } from 'vitest';
import {
  cursorOf,
  dedupeMoments,
  type FeedList,
  feedFingerprint,
  withFirstPage,
  withOlderPage,
  withoutMoment,
} from './mergeFeed';

/** Moments from one number down to another, the newest first. */
const down = (from: number, to: number) =>
  Array.from({ length: from - to + 1 }, (_, at) => ({ moment_id: String(from - at) }));
const list = (moments: FeedList['moments'], more: Partial<FeedList> = {}): FeedList => ({
  moments,
  hasMore: true,
  gapAfter: '',
  ...more,
});
const spans = ({ moments }: FeedList) => {
  const ids = moments.map(({ moment_id }) => Number(moment_id));
  return ids.filter((id, at) => ids[at - 1] !== id + 1 || ids[at + 1] !== id - 1).join(' ');
};

test.each<[string, FeedList, ReturnType<typeof down>, string, Partial<FeedList>]>([
  ['nothing was known', list([]), down(50, 21), '50 21', { hasMore: true, gapAfter: '' }],
  ['nothing is new', list(down(50, 1)), down(50, 21), '50 1', { gapAfter: '' }],
  ['two are new', list(down(50, 1)), down(52, 23), '52 23 20 1', { gapAfter: '23' }],
  ['it was long ago', list(down(50, 1)), down(150, 121), '150 121 20 1', { gapAfter: '121' }],
  ['a whole feed lost its last one', list(down(20, 1)), down(20, 2), '20 2', { hasMore: false }],
  ['everything was deleted', list(down(9, 1)), [], '', { hasMore: false }],
])('a refresh when %s', (_, before, page, expected, more) => {
  const after = withFirstPage(before, page);
  expect(spans(after)).toBe(expected);
  expect(after).toMatchObject(more);
});

test('the hole that a refresh leaves is filled from its upper edge, page by page', () => {
  let feed = withFirstPage(list(down(50, 1)), down(100, 71));
  expect(cursorOf(feed)).toBe('71');
  feed = withOlderPage(feed, down(70, 41), '71');
  expect(spans(feed)).toBe('100 41 20 1');
  feed = withOlderPage(feed, down(40, 11), '41');
  expect(spans(feed)).toBe('100 1');
  expect(cursorOf(feed)).toBe('1');
});

test('a second refresh before that forgets what lies below the first hole, and pages bring it again', () => {
  let feed = withFirstPage(list(down(100, 1)), down(150, 121));
  feed = withOlderPage(feed, down(120, 91), '121');
  feed = withFirstPage(feed, down(160, 131));
  for (let cursor = cursorOf(feed); Number(cursor) > 1; cursor = cursorOf(feed)) {
    feed = withOlderPage(feed, down(Number(cursor) - 1, Math.max(1, Number(cursor) - 30)), cursor);
  }
  expect(spans(feed)).toBe('160 1');
});

test('a page for a hole that a refresh has moved is dropped, and a deleted edge moves up', () => {
  const feed = list([...down(60, 31), ...down(9, 1)], { gapAfter: '31' });
  expect(withOlderPage(feed, down(25, 1), '26')).toBe(feed);
  expect(withoutMoment(feed, '31').gapAfter).toBe('32');
});

test('a feed ends with a page of less than twenty', () => {
  expect(withOlderPage(list(down(50, 21)), down(20, 2), '21').hasMore).toBe(false);
  expect(withOlderPage(list(down(50, 21)), down(20, 1), '21').hasMore).toBe(true);
});

test('fingerprints and repeats', () => {
  const ids = (...all: string[]) => all.map((moment_id) => ({ moment_id }));
  expect([ids(), ids('a'), ids('a', 'b'), ids('a', 'b', 'c')].map(feedFingerprint)).toEqual([
    '0',
    '1|a||a',
    '2|a|b|b',
    '3|a|b|c',
  ]);
  expect(dedupeMoments([...ids('a', ' a ', '', 'b'), {}])).toHaveLength(4);
});
