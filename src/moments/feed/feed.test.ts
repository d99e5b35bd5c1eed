/*
 * Runs the feed, its cache, the moment store, the pull, the news and the cover's motion against
 * databases and preferences in memory, a fake clock and scripted answers. openDevice is for tests
 * of what is stored, openFeed for tests of a whole DiscoverFeed, whose parts it hands back so that
 * a test can change them and watch the result. Timed steps need clock.advance; work that nobody
 * awaits gets its time through settle or vi.waitFor before the state is looked at.
 */
import { expect, test, vi } from 'vitest';
import { type JsonMap, Store } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { MemoryDatabases, MemoryPreferences } from '@/platform/testing';
import { ApiException, FriendUser, UserSession } from '@/service';
import type { FriendList, SessionController } from '@/session';
import { endSession } from '@/session/testing';
import { MomentStore } from '../MomentStore';
import { coverHeight, coverLook, discoverCoverCollapseRange, snapTarget } from './coverMotion';
import { DiscoverFeed } from './DiscoverFeed';
import { DiscoverFeedCache } from './DiscoverFeedCache';
import { DiscoverPull } from './DiscoverPull';
import { InteractionNews } from './InteractionNews';

const moments = (...ids: number[]): JsonMap[] => ids.map((id) => ({ moment_id: String(id) }));
const idsOf = (list: readonly JsonMap[]) => list.map(({ moment_id }) => moment_id).join(' ');
const missing = new ApiException(404, '动态不存在');
/**
 * Both errors carry a 404, but this one has it as the last argument and -1 as the first. The store
 * must tell them apart: missing removes a moment, this one leaves it alone.
 */
const fromProxy = new ApiException(-1, '服务器返回异常状态 404', false, 404);

function openDevice() {
  const databases = new MemoryDatabases();
  const preferences = new MemoryPreferences({
    im_moment_feed_v1_8: JSON.stringify(moments(3)),
    im_moment_cover_v1_8: '/old.jpg',
    im_moment_feed_v1_x: '[]',
  });
  const user = { uid: 7 };
  return {
    databases,
    preferences,
    user,
    // Each call makes a new cache over the same storage, as after a restart. The uid is read
    // through a function, so a test changes the user by setting user.uid.
    cache: () => new DiscoverFeedCache(databases, preferences, () => user.uid),
  };
}

test('the device keeps the newest sixty moments and the cover of each user', async () => {
  const { cache, user, preferences } = openDevice();
  const first = cache();
  // Ids 100 down to 26, none with a date. With the dated one in front that makes 76 moments, of
  // which 60 may stay.
  const undated = moments(...Array.from({ length: 75 }, (_, at) => 100 - at));
  await first.saveFeed([{ moment_id: 'a', created_at: '2026-05-06T08:00:00Z' }, ...undated]);
  await first.saveCover('/mine.jpg');
  expect(first.loadFeedSync()).toHaveLength(60);

  const second = cache();
  await second.ensureCurrentUserLoaded();
  expect(second.loadFeedSync()).toEqual(first.loadFeedSync());
  expect(second.loadCoverSync()).toBe('/mine.jpg');

  // What an earlier version kept elsewhere has moved.
  user.uid = 8;
  // The change of user shows at once: nothing of user 7 is given out, and user 8 has nothing until
  // the load has run. That load also empties the preferences, even of the key that ends in x and
  // belongs to neither user.
  expect(second.loadFeedSync()).toEqual([]);
  await second.ensureCurrentUserLoaded();
  expect([idsOf(second.loadFeedSync()), second.loadCoverSync()]).toEqual(['3', '/old.jpg']);
  expect(preferences.keys()).toEqual([]);
});

class Friends extends Store<FriendList['state']> {
  constructor() {
    super({ friends: [], isFriendListKnown: true });
  }

  become(friends: readonly FriendUser[]): void {
    this.update({ friends });
  }
}

class Session extends Store<SessionController['state']> {
  constructor() {
    super({ session: new UserSession({ id: 7, token: 't', nickname: '林小满' }), bootstrapping: false });
  }

  rename(nickname: string): void {
    this.update({ session: this.state.session!.copyWithProfile({ nickname }) });
  }
}

/**
 * The answers are used up in the order of the calls to momentFeed, and one call too many throws,
 * so a test has to list as many as it expects. Asking for a single moment fails with missing here,
 * which is how a test makes a moment vanish.
 */
function openFeed(
  answers: (() => Promise<JsonMap[]>)[],
  { stored = moments(), databases = new MemoryDatabases() } = {},
) {
  const cache = new DiscoverFeedCache(databases, new MemoryPreferences(), () => 7);
  void cache.saveFeed(stored);
  const toast = vi.fn();
  const momentFeed = vi.fn((_?: string) => answers.shift()!());
  const momentDetail = async () => Promise.reject(missing);
  const store = new MomentStore({ momentDetail });
  const friends = new Friends();
  const session = new Session();
  const clock = new FakeClock();
  const measure = async () => {};
  const api = { momentFeed };
  const feed = new DiscoverFeed({ api, store, friends, session, cache, clock, measure, toast });
  return { feed, cache, toast, momentFeed, store, friends, session, clock };
}
/**
 * A function, so that the rejected promise comes into being when it is asked for and not before
 * somebody can handle it.
 */
const fails = () => Promise.reject(new Error('网络异常'));

test('a device that can not keep anything still shows the feed', async () => {
  const databases = new MemoryDatabases();
  databases.failure = new Error('no space');
  const { feed } = openFeed([async () => moments(2, 1)], { databases });
  await feed.start();
  expect(idsOf(feed.state.moments)).toBe('2 1');
});

// With moments on the screen a failed start stays silent; with an empty screen it is told once.
// Either way the feed counts as settled.
test.each([
  [moments(), 1],
  [moments(2, 1), 0],
])('a failed start with %j on the screen tells %i times', async (stored, times) => {
  const { feed, toast } = openFeed([fails], { stored });
  await feed.start();
  expect(feed.state).toMatchObject({ moments: stored, isSettled: true });
  expect(toast).toHaveBeenCalledTimes(times);
});

test('a feed that is empty or could not be refreshed is asked for again when its tab is opened', async () => {
  const answers = [async () => [], async () => moments(1), fails, async () => moments(2, 1)];
  const { feed, momentFeed } = openFeed(answers);
  await feed.start();
  feed.lookAgain();
  await settle();
  // Moment 1 is there and the last refresh went well, so this look asks for nothing and the count
  // stays at 2. After the failed refresh below, the same call does ask, though the feed isn't
  // empty.
  feed.lookAgain();
  expect(idsOf(feed.state.moments)).toBe('1');
  expect(momentFeed).toHaveBeenCalledTimes(2);
  await feed.refresh();
  feed.lookAgain();
  await settle();
  expect(idsOf(feed.state.moments)).toBe('2 1');
});

test('a page that failed can be asked for again, and never twice at once', async () => {
  // Ids 40 down to 21, so the next page is asked for with '21', the last id shown.
  const page = moments(...Array.from({ length: 20 }, (_, at) => 40 - at));
  const answers = [async () => page, fails, async () => moments(20, 19)];
  const { feed, toast, momentFeed, clock } = openFeed(answers);
  await feed.refresh();
  await Promise.all([feed.loadMore(), feed.loadMore()]);
  expect(momentFeed.mock.calls).toEqual([[], ['21']]);
  expect(toast).toHaveBeenCalledOnce();
  // Right after the failure this asks for nothing: the count is still 2. Once 500 ms have passed
  // the same call gets through, and its page of two ends the list at 22 moments.
  await feed.loadMore();
  expect(momentFeed).toHaveBeenCalledTimes(2);
  await clock.advance(500);
  await feed.loadMore();
  expect(feed.state.moments).toHaveLength(22);
  expect(feed.state.hasMore).toBe(false);
});

test('an answer for somebody who has left reaches neither the screen nor the device', async () => {
  // Takes over the resolver once momentFeed is called. The test relies on refresh making that call
  // before its first wait; otherwise answer would still be the empty function when the session has
  // ended.
  let answer = (_: JsonMap[]) => {};
  const { feed, cache } = openFeed([() => new Promise((resolve) => (answer = resolve))]);
  const refreshing = feed.refresh();
  endSession('switch');
  answer(moments(9));
  await refreshing;
  expect([feed.state.moments, cache.loadFeedSync()]).toEqual([[], []]);
});

test('what is done with moments elsewhere shows in the feed, on the device too', async () => {
  const friends = [
    { moment_id: '3', user_id: 8 },
    { moment_id: '2', user_id: 9 },
    { moment_id: '1', user_id: 8 },
  ];
  const { feed, store, cache, clock } = openFeed([async () => friends, async () => [{ moment_id: '4' }]]);
  await feed.start();
  feed.follow();
  store.change('3', (moment) => ({ ...moment, liked: true }));
  // The service answers that moment 2 is missing, which takes it out of the feed as well as
  // failing the reload.
  await expect(store.reload('2')).rejects.toThrow();
  expect(idsOf(feed.state.moments)).toBe('3 1');
  // The device's copy is compared after 300 ms on the fake clock, while the screen was right
  // before that.
  await clock.advance(300);
  expect(cache.loadFeedSync()).toEqual([{ ...friends[0], liked: true }, friends[2]]);

  store.notePublished();
  await settle();
  expect(idsOf(feed.state.moments)).toBe('4');
});

test('the feed is asked for again only when friends change what it shows', async () => {
  // Friend 8 wrote a moment, 9 likes it, and 10 commented on the user's own. Friend 11 appears
  // nowhere, so a new name for 11 must not cause a question.
  const shown = [
    { moment_id: '3', user_id: 8, like_users: [{ id: 9 }] },
    { moment_id: '2', user_id: 7, comments: [{ user_id: 10 }] },
  ];
  const { feed, friends, session, momentFeed } = openFeed(Array(9).fill(async () => shown));
  const ada = new FriendUser({ id: 8, nickname: 'Ada' });
  const others = [9, 10, 11].map((id) => new FriendUser({ id, nickname: '老友' }));
  friends.become([ada, ...others]);
  await feed.start();
  feed.follow();
  const questionsAfter = async (change: () => void) => {
    momentFeed.mockClear();
    change();
    // Read before settle, so this is what the feed shows at once, ahead of any answer. mockClear
    // forgets the calls but not the implementation, so the list of answers goes on being used up.
    const left = idsOf(feed.state.moments);
    await settle();
    return [momentFeed.mock.calls.length, left];
  };
  const renamed = (uid: number) =>
    friends.state.friends.map((one) => (one.id === uid ? one.copyWith({ nickname: '新名字' }) : one));
  // A remark, hiding one's own moments from a friend and another order of the list change nothing
  // that the feed shows.
  const noted = ada.copyWith({ remark: '表妹', hideMyMoments: true });
  expect(await questionsAfter(() => friends.become([...others, noted]))).toEqual([0, '3 2']);
  expect(await questionsAfter(() => friends.become(renamed(11)))).toEqual([0, '3 2']);
  for (const uid of [8, 9, 10])
    expect(await questionsAfter(() => friends.become(renamed(uid)))).toEqual([1, '3 2']);
  expect(await questionsAfter(() => session.rename('小满'))).toEqual([1, '3 2']);
  // Built from the first ada, so the names turn back in the same step; one question covers both.
  // Moment 3 has to go at once, without waiting for the answer.
  const hidden = ada.copyWith({ hideTheirMoments: true });
  expect(await questionsAfter(() => friends.become([hidden, ...others]))).toEqual([1, '2']);
  expect(await questionsAfter(() => friends.become([ada, ...others]))).toEqual([1, '3 2']);
  expect(await questionsAfter(() => friends.become(others))).toEqual([1, '2']);
  endSession('switch');
  // After the end of the session an empty friend list neither asks nor hides anything. Moment 3 is
  // back because the last answer still listed it.
  expect(await questionsAfter(() => friends.become([]))).toEqual([0, '3 2']);
});

test('what has changed here since the service was asked is newer than its answer', async () => {
  const { store } = openFeed([]);
  store.introduce([{ moment_id: '1' }, { moment_id: '2' }, { moment_id: '3' }]);
  // The question is under way while 1 is changed and 2 removed, so its answer must give way on
  // both. The next question is asked after the removal, and its answer may bring 2 back.
  const answer = store.ask(async () => moments(3, 2, 1));
  store.change('1', () => ({ moment_id: '1', liked: true }));
  store.remove('2');
  expect(await answer).toEqual([{ moment_id: '3' }, { moment_id: '1', liked: true }]);
  expect(idsOf(await store.ask(async () => moments(2)))).toBe('2');
  expect(store.state.gone.size).toBe(0);
});

test('a card tells of a moment that the service keeps from the user, until it has shown it', async () => {
  let isFriend = false;
  const answer = async (id: string) => ({ moment_id: id, liked: true });
  const refuse = () => Promise.reject(missing);
  const store = new MomentStore({ momentDetail: (id) => (isFriend ? answer(id) : refuse()) });
  const card = { moment_id: '1', content: '海边' };
  store.hearOf(card);
  await expect(store.reload('1')).rejects.toThrow();
  // Neither the failed reload nor the refusal takes the card's moment away, as the service has
  // never shown it to this user.
  store.refused('1', missing);
  expect(store.find('1')).toEqual(card);
  isFriend = true;
  await store.reload('1');
  isFriend = false;
  await expect(store.reload('1')).rejects.toThrow();
  // The service has shown the moment once since, so the last failure means that it is gone, and
  // hearing of it again must not bring it back.
  store.hearOf(card);
  expect(store.find('1')).toBeUndefined();
});

test('the service names the moment about which something is new; an unknown one has been published', async () => {
  const store = new MomentStore({ momentDetail: async (id) => ({ moment_id: id, liked: true }) });
  store.introduce([{ moment_id: '1' }]);
  // The packet has the id as a number while the store holds it as text; both must meet. An
  // interaction without an id counts as nothing published.
  store.onPacket({ type: 'moment.interaction', data: { moment_id: 1 } });
  await vi.waitFor(() => expect(store.find('1')).toMatchObject({ liked: true }));
  store.onPacket({ type: 'chat.message', data: { moment_id: 2 } });
  store.onPacket({ type: 'moment.interaction', data: { count: 1 } });
  expect(store.state.published).toBe(0);
  store.onPacket({ type: 'moment.interaction', data: { moment_id: 2 } });
  expect(store.state.published).toBe(1);
});

test('news come as totals', async () => {
  const news = new InteractionNews({ momentInteractionsUnread: async () => ({ count: 4 }) });
  // The count replaces the old one and may come as text. Without a map as data the news are asked
  // for instead, hence the 4 in the end.
  news.onPacket({ type: 'moment.interaction', data: { count: '3', avatar: '/a.jpg' } });
  expect(news.state).toEqual({ count: 3, avatar: '/a.jpg' });
  news.onPacket({ type: 'chat.message', data: { count: 9 } });
  news.onPacket({ type: 'moment.interaction', data: null });
  await vi.waitFor(() => expect(news.state.count).toBe(4));
});

// From rest a single drag pulls 0.52 of the way: 100 gives 52, short of the 56 that refresh, and
// 110 gives 57.2. At 2000 the pull stops at 160 and is held at 60. Where no refresh is due, the
// third number isn't checked.
test.each([
  [100, 52, 48, 0],
  [110, 57.2, 57.2, 1],
  [2000, 160, 60, 1],
  [-20, 0, 0, 0],
])(
  'a finger %i px down pulls %f px; let go, %f px stay for %i refreshes',
  async (travel, pulled, held, times) => {
    const clock = new FakeClock();
    const refresh = vi.fn(async () => {});
    const list = new DiscoverPull(clock, refresh, () => {});
    list.drag(travel);
    expect(list.state.pull).toBeCloseTo(pulled);
    const released = list.release();
    expect(refresh).toHaveBeenCalledTimes(times);
    if (times > 0) expect(list.state).toMatchObject({ pull: expect.closeTo(held), isRefreshing: true });
    // The refresh is done at once, so the shortest time of 220 ms decides: at 219 it still runs,
    // and 1 ms later release ends. The way back takes another 200 ms. The clock has to move before
    // released is awaited, or the wait would never end.
    await clock.advance(219);
    expect(list.state.isRefreshing).toBe(times > 0);
    await clock.advance(1);
    await released;
    // The icon stays until the list is back in its place.
    expect(list.state).toMatchObject({ pull: 0, isRefreshing: times > 0 });
    await clock.advance(200);
    expect(list.state).toEqual({ pull: 0, isRefreshing: false, settleMs: 0 });
  },
);

test('the cover on screens of different heights', () => {
  // A share of 0.32 gives 192, 256 and 320, and the first and last are brought to the limits. A
  // body of 224 less the bar of 44 leaves a range of 180.
  expect([600, 800, 1000].map(coverHeight)).toEqual([220, 256, 300]);
  const range = discoverCoverCollapseRange(224);
  expect(range).toBe(180);
  expect(coverLook(90, 20, range).away).toBe(0);
  expect(coverLook(500, 0, range)).toMatchObject({ away: 180, progress: 1, title: 1, head: 0 });
});

// The border lies at 0.45 * 180 = 81, which itself still closes the cover. Above 280 px/s the
// direction decides instead of the place. Within half a pixel of either side, or beyond the range,
// the list stays even at speed.
test.each([
  [81, 0, 180],
  [80, 0, 0],
  [10, 300, 180],
  [170, -300, 0],
  [0.3, 300, undefined],
  [179.7, -300, undefined],
  [400, 0, undefined],
])('let go at %f px with %i px/s, the list goes to %s', (position, speed, target) => {
  expect(snapTarget(position, speed, 180)).toBe(target);
});

test.each([
  ['says that a comment is', async () => ({ moment_id: '1', comments: [] }), '1'],
  ['says that the moment is', () => Promise.reject(missing), ''],
  ['can’t be asked through a proxy', () => Promise.reject(fromProxy), '1 5'],
])('when something is gone, and the service %s', async (_, momentDetail, left) => {
  const store = new MomentStore({ momentDetail });
  store.introduce([{ moment_id: '1', comments: [{ comment_id: '5' }] }]);
  store.refused('1', missing);
  await settle();
  // The defaults turn a moment that isn't found into an empty text, so one string tells all three
  // outcomes apart.
  const { moment_id = '', comments = [] } = store.find('1') ?? {};
  expect([moment_id, ...(comments as JsonMap[]).map(({ comment_id }) => comment_id)].join(' ')).toBe(left);
});

test('a moment that was kept from one user is not gone for the next', async () => {
  const store = new MomentStore({ momentDetail: () => Promise.reject(missing) });
  const reloading = store.reload('1');
  // The refusal is handled after these lines have run, when the same id already belongs to the
  // next user. It must still reach the caller, but not remove the moment.
  endSession('switch');
  store.clear();
  store.introduce(moments(1));
  await expect(reloading).rejects.toBe(missing);
  expect(store.find('1')).toBeDefined();
});

test('a moment is asked for once, though the answer to that misses a comment too', async () => {
  let questions = 0;
  const store = new MomentStore({
    // From the fifth question on the answer is a moment without comments, so that a store that
    // kept asking would come to an end and fail the count instead of hanging the test.
    momentDetail: async () => (++questions < 5 ? Promise.reject(missing) : {}),
  });
  store.refused('1', missing);
  await settle();
  expect(questions).toBe(1);
});
