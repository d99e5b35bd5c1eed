/*
 * Checks through the service's API who sees a moment, who is notified about it, and how comments,
 * reactions and paging behave. The tests sign in as seeded users whose ties to each other are part
 * of the data: 2 is a friend of 1, 10 a stranger, 17 and 18 have deleted and blocked user 1. The
 * reset before each test restores that data, so flags and blocks set in one do not reach the next.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

type User = Awaited<ReturnType<typeof signedIn>>;
/**
 * Publishes without pictures unless `more` says otherwise, and gives back the id that the tests go
 * by.
 */
const publish = async (user: User, content: string, more = {}) =>
  (await user.api('moment/publish', { content, images: [], ...more })).moment_id as string;
const feedOf = async (user: User): Promise<string[]> =>
  (await user.api('moment/feed')).map((moment: { moment_id: string }) => moment.moment_id);

test.each([
  ['a friend', 2, {}, true],
  ['a stranger', 10, {}, false],
  ['a friend, when it is private', 2, { visibility: 'private' }, false],
  ['one of the chosen', 2, { visibility: 'partial', visible_uids: [2] }, true],
  ['a friend who is not among the chosen', 2, { visibility: 'partial', visible_uids: [3] }, false],
  ['a friend who deleted the author', 17, {}, false],
  ['a friend who blocked the author', 18, {}, false],
])('a moment and whether %s sees it', async (_, uid, more, isSeen) => {
  const [author, reader] = [await signedIn(service, 1), await signedIn(service, uid)];
  const id = await publish(author, '你好', more);
  // The feed and the direct requests below are checked separately, because leaving a moment out of
  // the list does not by itself keep somebody who knows its id from opening it.
  expect((await feedOf(reader)).includes(id)).toBe(isSeen);
  for (const [path, body] of [
    [`moment/detail?moment_id=${id}`, undefined],
    ['moment/like', { moment_id: id }],
    ['moment/comment', { moment_id: id, content: '嗯' }],
  ] as const) {
    // A hidden moment answers 404, as a deleted one does, so the reply does not reveal that it
    // exists. The path is passed as the message to show which request failed.
    expect((await reader.refused(path, body)).code, path).toBe(isSeen ? 200 : 404);
  }
});

test.each([
  [1, 'hide_my_moments'],
  [1, 'chat_only'],
  [2, 'hide_their_moments'],
  [2, 'chat_only'],
])('user %i keeps moments from showing by %s', async (uid, flag) => {
  const users = { 1: await signedIn(service, 1), 2: await signedIn(service, 2) };
  const id = await publish(users[1], '你好');
  // `3 - uid` is the other of the two users: 2 for 1, and 1 for 2.
  await users[uid as 1 | 2].api('friend/perm', { friend_id: 3 - uid, [flag]: true });
  expect(await feedOf(users[2])).not.toContain(id);
  // Whichever side sets the flag, the author goes on seeing their own moment.
  expect(await feedOf(users[1])).toContain(id);
});

test('a like and an answer reach those whom they concern, once', async () => {
  const [author, friend] = [await signedIn(service, 1), await signedIn(service, 2)];
  // Marks everything so far as read, so that the counts below start from 0.
  await author.api('moment/interactions/read', {});
  await friend.api('moment/interactions/read', {});
  // Both connect before the moment is published, as the first event they wait for comes from that.
  const [atAuthor, atFriend] = [await author.connect(), await friend.connect()];
  const moment_id = await publish(author, '你好');

  // The friend hears of the moment itself too.
  expect((await atFriend.next('moment.interaction')).data).toMatchObject({ count: 0, moment_id });

  await friend.api('moment/like', { moment_id });
  // Liking twice is allowed but counts once, both in `like_count` and in the author's unread
  // notices.
  const liked = await friend.api('moment/like', { moment_id });
  expect(liked).toMatchObject({ liked: true, like_count: 1, like_users: [{ id: 2 }] });
  expect((await atAuthor.next('moment.interaction')).data).toMatchObject({ count: 1, moment_id });

  const comment = await friend.api('moment/comment', { moment_id, content: '真好' });
  // One like and one comment make 2; the repeated like has added nothing.
  expect((await atAuthor.next('moment.interaction')).data).toMatchObject({ count: 2 });
  // The request says that it answers somebody else.
  const answer = { moment_id, content: '谢谢', reply_to_uid: 3, reply_to_comment_id: comment.comment_id };
  // The answered comment belongs to user 2, and that wins over the 3 in the request.
  expect(await author.api('moment/comment', answer)).toMatchObject({
    reply_to_uid: 2,
    reply_user: { id: 2 },
  });
  // The publishing itself came with a count of 0, so the answer is the friend's first unread
  // notice.
  expect((await atFriend.next('moment.interaction')).data).toMatchObject({ count: 1 });

  const news = await author.api('moment/interactions');
  // The newest comes first: the comment, then the like.
  expect(news.slice(0, 2)).toMatchObject([
    { type: 'comment', content: '真好', actor: { id: 2 }, moment_id, moment_text: '你好' },
    { type: 'like' },
  ]);
  // Fetching the list does not mark it as read, and the author's own answer is not among the 2.
  expect(await author.api('moment/interactions/unread')).toMatchObject({ count: 2 });
  await friend.api('moment/unlike', { moment_id });
  // Taking back the like withdraws its notice too, which leaves the comment's.
  expect(await author.api('moment/interactions/unread')).toMatchObject({ count: 1 });
});

// The last column is how many notices the friend has in the end. Hiding the moment takes away even
// the notice of the earlier answer, so 0; blocking user 3 keeps out just that user's answer, so
// the author's remains.
test.each([
  ['the moment is kept from them', 1, 'friend/perm', { friend_id: 2, hide_my_moments: true }, 0],
  ['they have blocked who answers', 2, 'friend/black', { friend_id: 3, black: true }, 1],
])('nobody hears of an answer to their comment when %s', async (_, uid, path, body, before) => {
  const [author, friend, other] = [
    await signedIn(service, 1),
    await signedIn(service, 2),
    await signedIn(service, 3),
  ];
  await friend.api('moment/interactions/read', {});
  const moment_id = await publish(author, '你好');
  const { comment_id } = await friend.api('moment/comment', { moment_id, content: '真好' });
  const answer = (user: User) =>
    user.api('moment/comment', { moment_id, content: '谢谢', reply_to_comment_id: comment_id });
  // One answer before the change and one after it, to tell notices that vanish from those that
  // never come.
  await answer(author);
  // `uid` names who makes the change: the author hides, the friend blocks.
  await (uid === 1 ? author : friend).api(path, body);
  await answer(other);
  // Narrowed to this moment, since the list may hold notices about others that were merely marked
  // as read.
  const heard = (await friend.api('moment/interactions')).filter(
    (notice: { moment_id: string }) => notice.moment_id === moment_id,
  );
  expect(heard).toHaveLength(before);
  expect((await friend.api('moment/interactions/unread')).count).toBe(before);
});

test('everybody has one reaction to a comment, and only its author or the host deletes it', async () => {
  const [author, friend, other] = [
    await signedIn(service, 1),
    await signedIn(service, 2),
    await signedIn(service, 3),
  ];
  const moment_id = await publish(author, '你好');
  const { comment_id } = await friend.api('moment/comment', { moment_id, content: '真好' });
  // Returns the reactions as the reacting user sees them, which is what `mine` depends on.
  const react = async (user: User, emoji: string) =>
    (await user.api('moment/comment/react', { comment_id, emoji })).reactions;
  await react(friend, '👍');
  expect(await react(author, '👍')).toEqual([{ emoji: '👍', count: 2, mine: true }]);
  // Choosing another emoji moves the author's reaction: 👍 falls from 2 to 1 and is no longer
  // theirs.
  expect(await react(author, '🔥')).toEqual([
    { emoji: '👍', count: 1, mine: false },
    { emoji: '🔥', count: 1, mine: true },
  ]);
  // The same emoji again takes it back, which leaves the friend's 👍 alone.
  expect(await react(author, '🔥')).toHaveLength(1);

  // User 3 sees the comment but neither wrote it nor hosts it, hence 403 and not 404.
  expect((await other.refused('moment/comment/delete', { comment_id })).code).toBe(403);
  expect((await friend.refused('moment/delete', { moment_id })).code).toBe(403);
  // The host removes a comment that somebody else wrote.
  await author.api('moment/comment/delete', { comment_id });
  expect((await author.api(`moment/detail?moment_id=${moment_id}`)).comments).toEqual([]);
  await author.api('moment/delete', { moment_id });
  expect((await friend.refused(`moment/detail?moment_id=${moment_id}`)).code).toBe(404);
});

// In turn: nothing but a blank, a text of 1001 characters, ten pictures, a picture that is a
// script address, and a picture given as an object where text is expected.
test.each([
  [{ content: ' ', images: [] }],
  [{ content: '你'.repeat(1001) }],
  [{ images: Array(10).fill('/api/uploads/im/a.jpg') }],
  [{ images: ['javascript:alert(1)'] }],
  [{ images: [{ url: 'x' }] }],
])('%j is refused', async (body) => {
  const user = await signedIn(service, 1);
  expect((await user.refused('moment/publish', body)).code).toBe(400);
});

test('the feed goes on below a moment without gap or repeat', async () => {
  // Enough moments that the feed cannot come in one page of 30.
  await service.call('/__control/moments', { count: 70 });
  const user = await signedIn(service, 1);
  const ids: string[] = [];
  // Each round asks for what lies below the last id so far, and an empty page ends the loop.
  for (let page = await feedOf(user); page.length > 0; ) {
    ids.push(...page);
    page = (await user.api(`moment/feed?limit=30&before_id=${ids.at(-1)}`)).map(
      (moment: { moment_id: string }) => moment.moment_id,
    );
  }
  // An overlap between pages would make the set smaller than the list.
  expect(new Set(ids).size).toBe(ids.length);
  // The 70 added above and 13 that the feed holds after a reset; a gap between pages would leave
  // fewer.
  expect(ids).toHaveLength(83);
});
