/*
 * Tests how a feed list takes in pages from the service: the newest page, older pages below a
 * cursor, and moments that are removed or doubled. Moments are made from descending numbers, and
 * `spans` shortens a list to the ends of its unbroken runs, so that gaps show at once.
 */
import { expect, test } from 'vitest';
import {
  dedupeMoments,
  type FeedList,
  feedPage,
  withFirstPage,
  withOlderPage,
  withoutMoments,
} from './mergeFeed';

/** Moments from one number down to another, the newest first. */
const down = (from: number, to: number) =>
  Array.from({ length: from - to + 1 }, (_, at) => ({ moment_id: String(from - at) }));
const page = (from: number, to: number) => feedPage(down(from, to));
const list = (moments: FeedList['moments'], more: Partial<FeedList> = {}): FeedList => ({
  moments,
  hasMore: true,
  checkedTo: '',
  ...more,
});
/**
 * Keeps each id that lacks its direct neighbour on either side. 50 to 31 followed by 29 to 1 gives
 * '50 31 29 1'. A run of one number would appear only once.
 */
const spans = ({ moments }: FeedList) => {
  const ids = moments.map(({ moment_id }) => Number(moment_id));
  return ids.filter((id, at) => ids[at - 1] !== id + 1 || ids[at + 1] !== id - 1).join(' ');
};

// Pages of 20 or more count as full. The one from 20 to 2 has 19, so it is taken as the whole feed
// and 1 goes. The page from 150 to 121 shares nothing with the list, so all 50 known moments stay
// below the gap and the check stops at 121.
test.each<[string, FeedList, ReturnType<typeof page>, string, Partial<FeedList>]>([
  ['nothing was known', list([]), page(50, 21), '50 21', { hasMore: true, checkedTo: '' }],
  ['nothing is new', list(down(50, 1)), page(50, 21), '50 1', { checkedTo: '21' }],
  ['four are new', list(down(50, 1)), page(54, 25), '54 1', { checkedTo: '25' }],
  ['it was long ago', list(down(50, 1)), page(150, 121), '150 121 50 1', { checkedTo: '121' }],
  ['a whole feed lost its last one', list(down(20, 1)), page(20, 2), '20 2', { hasMore: false }],
  ['everything was deleted', list(down(9, 1)), feedPage([]), '', { hasMore: false }],
])('a refresh when %s', (_, before, answer, expected, more) => {
  const after = withFirstPage(before, answer);
  expect(spans(after)).toBe(expected);
  expect(after).toMatchObject(more);
});

test('what a page passes over is gone, at its end too', () => {
  // Adding 10 gives every day two digits, so the texts sort like the dates.
  const dated = (...ids: number[]) =>
    ids.map((id) => ({ moment_id: String(id), created_at: `2026-01-${id + 10}` }));
  const answer = { moments: dated(9, 7, 5), isFull: true };
  // Only 9 is in both. 8 and 6 are newer than the page's last moment, 5, and therefore go; 3 is
  // older and stays.
  expect(withFirstPage(list(dated(9, 8, 6, 3)), answer).moments).toEqual(dated(9, 7, 5, 3));
});

test('below the newest page all is checked and filled, page by page', () => {
  let feed = withFirstPage(list([...down(50, 31), ...down(29, 1)]), page(100, 71));
  for (const expected of ['100 31 29 1', '100 1', '100 1']) {
    // The check stands at 71 first, so the pages are 70 to 41, 40 to 11 and 10 to 1. The second
    // fills in the missing 30, and the third, with only 10 moments, ends the check.
    const from = Number(feed.checkedTo) - 1;
    feed = withOlderPage(feed, page(from, Math.max(1, from - 29)), feed.checkedTo);
    expect(spans(feed)).toBe(expected);
  }
  expect(feed.checkedTo).toBe('');
});

test('the end of the list is loaded on wherever the check stands', () => {
  // 31 is the last moment but not the checked one, so the page is simply appended and the check
  // stays at 40.
  const feed = withOlderPage(list(down(60, 31), { checkedTo: '40' }), page(30, 1), '31');
  expect([spans(feed), feed.checkedTo]).toEqual(['60 1', '40']);
  expect(withOlderPage(feed, page(0, -5), '1').hasMore).toBe(false);
});

test('a page for a place that has moved is dropped, and a deleted edge moves up', () => {
  const feed = list(down(60, 1), { checkedTo: '31' });
  // 26 is neither the checked moment nor the last one, so the very same list comes back.
  expect(withOlderPage(feed, page(25, 1), '26')).toBe(feed);
  expect(withoutMoments(feed, ({ moment_id }) => moment_id === '31').checkedTo).toBe('32');
});

test('each moment stands once, but those without an id all stay', () => {
  const ids = (...all: string[]) => all.map((moment_id) => ({ moment_id }));
  // ' a ' is trimmed and dropped as a second 'a'; the empty id and the missing one both stay.
  expect(dedupeMoments([...ids('a', ' a ', '', 'b'), {}])).toHaveLength(4);
});
