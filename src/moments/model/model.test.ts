/*
 * Tests the model of a moment: how comments are sorted into threads, what likes, reactions and
 * comments change, and how times are worded. The tables feed in damaged or oddly typed data as
 * well, such as numbers sent as text, missing counts and doubled ids. Times are checked against a
 * fixed `now`.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { UserSession } from '@/service';
import { react, toggleLike, withComment, withoutComment } from './editMoment';
import { MomentCommentThread } from './MomentCommentThread';
import { commentTime, noticeTime, postTime, relativeTime } from './momentTimes';

const comment = (comment_id: JsonMap[string], by: number, to: JsonMap[string] = '', toUid = 0) => ({
  comment_id,
  user_id: by,
  reply_to_comment_id: to,
  reply_to_uid: toUid,
});

// Comment d answers one that is gone, so it goes to what user 7 said last, which is b, and from
// there up to the root a. In the circle, a answers b; the search for a root gives up after its
// step limit and settles for b, so a lands under b. Of two comments with the same id only the
// first is placed.
test.each<[string, JsonMap[string][], Record<string, string[]>]>([
  [
    'an answer to an answer',
    [comment('a', 1), comment('b', 2, 'a'), comment('c', 1, 'b')],
    { a: ['b', 'c'] },
  ],
  ['an answer before what it answers', [comment('b', 2, 'a'), comment('a', 1)], { a: ['b'] }],
  [
    'an answer to a deleted comment',
    [comment('a', 7), comment('b', 7, 'a'), comment('c', 3), comment('d', 4, 'gone', 7)],
    { a: ['b', 'd'], c: [] },
  ],
  ['an answer to somebody who said nothing', [comment('a', 1), comment('b', 2, '', 7)], { a: [], b: [] }],
  ['comments that answer each other', [comment('a', 1, 'b'), comment('b', 2, 'a')], { b: ['a'] }],
  ['ids of other types', [comment(12, 1), comment('13', 2, ' 12 ')], { 12: ['13'] }],
  ['damage', [null, 'x', comment('', 1), comment('a', 1), comment('a', 2)], { a: [] }],
])('threads of %s', (_, comments, expected) => {
  const threads = MomentCommentThread.build(comments).map(({ root, replies }) => [
    root.comment_id,
    replies.map(({ comment_id }) => comment_id),
  ]);
  // Object keys are text, so the numeric id 12 matches the key '12'. The order of the threads
  // isn't compared here.
  expect(Object.fromEntries(threads)).toEqual(expected);
});

const me = new UserSession({ id: 5, token: 't', username: 'me', nickname: '我' });

// Without a count the two likers are counted, which gives 2 + 1 = 3. In the second row the user is
// already listed as '5' and isn't added again. In the third, `liked: 1` is read as true, the count
// stays at 0 and both entries of the user go.
test.each<[JsonMap, JsonMap]>([
  [{ like_users: [{ id: 1 }, { id: 2 }] }, { liked: true, like_count: 3, first: 5 }],
  [
    { like_count: '4', like_users: [{ id: '5' }] },
    { liked: true, like_count: 5, first: '5' },
  ],
  [
    { liked: 1, like_count: 0, like_users: [{ id: '5' }, { id: 5 }] },
    { liked: false, like_count: 0 },
  ],
])('a tap on the heart of %j', (moment, { first, ...expected }) => {
  const after = toggleLike(moment, me);
  expect(after).toMatchObject(expected);
  // `first` only tells whether the user must be listed, and then exactly once.
  expect((after.like_users as JsonMap[]).filter(({ id }) => String(id) === '5')).toHaveLength(first ? 1 : 0);
});

// In the last row 👍 falls from '2' to 1 and is no longer the user's, while the unreadable count of
// 🔥 is taken as 0 and becomes 1.
test.each<[JsonMap, string, JsonMap]>([
  [{}, '👍', { my_emoji: '👍', reactions: [{ emoji: '👍', count: 1, mine: true }] }],
  [{ my_emoji: '👍', reactions: [{ emoji: '👍', count: 1 }] }, '👍', { my_emoji: '', reactions: [] }],
  [
    {
      my_emoji: '👍',
      reactions: [
        { emoji: '👍', count: '2' },
        { emoji: '🔥', count: 'x' },
      ],
    },
    '🔥',
    {
      my_emoji: '🔥',
      reactions: [
        { emoji: '👍', count: 1, mine: false },
        { emoji: '🔥', count: 1, mine: true },
      ],
    },
  ],
])('a reaction to %j with %s', (before, emoji, after) => {
  expect(react(before, emoji)).toEqual(after);
});

test('comments are counted, also where the service did not', () => {
  const [a, b] = [comment('a', 1), comment('b', 1, 'a')];
  expect(withComment(b)({ comment_count: 4, comments: [a] })).toEqual({ comment_count: 5, comments: [a, b] });
  expect(withComment(b)({ comments: [a] }).comment_count).toBe(2);
  // The answer stays.
  expect(withoutComment('a')({ comment_count: 0, comments: [a, b] })).toEqual({
    comment_count: 0,
    comments: [b],
  });
});

/**
 * May 10, one in the morning: months count from 0. So soon after midnight, "less than a day ago"
 * and "today" differ.
 */
const now = new Date(2026, 4, 10, 1, 0).getTime();

// May 9, 23:00 is two hours ago, but for a notice it is another day and over an hour old, so the
// date is shown. May 4, 23:00 is six midnights back and still counted in days; May 3 is seven back
// and gets its date. A time five minutes ahead is "just now".
test.each([
  [new Date(2026, 4, 10, 0, 59, 31), '刚刚', '刚刚'],
  [new Date(2026, 4, 10, 1, 5), '刚刚', '刚刚'],
  [new Date(2026, 4, 10, 0, 1), '59分钟前', '59分钟前'],
  [new Date(2026, 4, 9, 23, 0), '2小时前', '5月9日'],
  [new Date(2026, 4, 9, 0, 30), '昨天', '5月9日'],
  [new Date(2026, 4, 4, 23, 0), '6天前', '5月4日'],
  [new Date(2026, 4, 3, 23, 0), '5月3日', '5月3日'],
  [new Date(2025, 11, 31), '2025年12月31日', '2025年12月31日'],
])('%s is %s on a moment and %s on a notice', (time, onMoment, onNotice) => {
  expect(relativeTime(time.toISOString(), now)).toBe(onMoment);
  expect(noticeTime(time.toISOString(), now)).toBe(onNotice);
});

test('exact times, and those that can not be read', () => {
  expect(postTime('2024-03-05T09:07:00')).toBe('2024年 3月 5日 09:07');
  expect(commentTime('2026-03-05T09:07:00', now)).toBe('3月 5日 09:07');
  expect(commentTime('2024-03-05T09:07:00', now)).toBe('2024年 3月 5日 09:07');
  // Slashes make this text unreadable as a time, so it is shown with a space for the T and cut at
  // the dot.
  expect(postTime('2024/03/05T09:07:00.000')).toBe('2024/03/05 09:07:00');
  expect([commentTime('?', now), relativeTime('', now)]).toEqual(['', '']);
});
