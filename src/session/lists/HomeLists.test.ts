/*
 * Runs the home lists inside a whole test session, with canned replies by path and a clock that
 * moves only when told. Each test starts signed in as user 1, with two conversations and two
 * friends already loaded. The replies read `rows` and `friends` when asked, so a test changes what
 * the service says by assigning these, and the lists learn of it at their next refresh or push.
 * Requests can be held back or cut off by `test.held` and `test.isOffline`, to check what happens
 * between a question and its answer.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { SavedAccount } from '@/service';
import { sessionSlots } from '../sessionSlots';
import { type Data, pathOf, TestSession, time } from '../testing';

const listPath = '/api/im/conversation/list';
const friendsPath = '/api/im/friend/list';

/**
 * A conversation as the service lists it. `minute` sets its time, so a higher one is newer.
 */
const row = (id: string, minute: number, unread = 0) => ({
  conversation_id: id,
  title: id,
  updated_at: time(minute),
  unread,
});
/**
 * A text from user 5 in their chat with user 1, unless `more` says otherwise.
 */
const message = (id: string, minute: number, more: Data = {}) => ({
  msg_id: id,
  from_uid: 5,
  conversation_id: 'p_1_5',
  msg_type: 'text',
  content: { text: id },
  created_at: time(minute),
  ...more,
});

let test: TestSession;
let rows: Data[];
let friends: Data[];

beforeEach(async () => {
  Object.assign(sessionSlots, { toast: vi.fn(), alertIncoming: vi.fn() });
  test = new TestSession();
  rows = [row('p_1_5', 10), row('g_7', 5)];
  friends = [{ id: 5 }, { id: 6 }];
  // Functions, not the arrays themselves, so that a later assignment to `rows` or `friends`
  // reaches the next answer.
  test.replies[listPath] = () => rows;
  test.replies[friendsPath] = () => friends;
  test.replies['/api/im/conversation/open'] = () => row('fh_1', 0);
  // Comes last because signing in already asks for the lists.
  await test.signIn();
});

const unread = () => test.conversationList.findConversation('p_1_5')?.unread;
const ids = () => test.conversationList.state.conversations.map((item) => item.conversationId);

/** Asks for a list whose answer, as of now, arrives when the result is called. */
async function ask(path: string, refresh: () => Promise<void>): Promise<() => Promise<void>> {
  const waiting: (() => void)[] = [];
  // Worked out now, so that later changes to `rows` or `friends` don't slip into the held answer.
  const reply = test.replies[path]?.(undefined as never);
  const later = test.replies[path]!;
  test.replies[path] = () => reply;
  test.held.set(path, waiting);
  const done = refresh();
  await settle();
  // Only the request already under way stays held; others to this path get through from here on.
  test.held.delete(path);
  return async () => {
    waiting[0]?.();
    // Put back after the release, so that requests from then on see the service's newest data
    // again.
    test.replies[path] = later;
    await done;
  };
}

/**
 * Empties the log as it reads it, so each call tells only of the requests since the one before.
 */
const asked = () => test.transport.requests.splice(0).map(pathOf);

it('are asked for once, after a burst of messages', async () => {
  asked();
  for (let minute = 20; minute < 25; minute++) {
    await test.push('chat.message', message(`m${minute}`, minute));
    await test.clock.advance(1000);
  }
  // The last message is one second old and the lists wait for two, so nothing has been asked yet,
  // though five seconds have gone by since the first.
  expect(asked()).toEqual([]);
  await test.clock.advance(5000);
  expect(asked()).toEqual([listPath, friendsPath, '/api/im/friend/apply/list', '/api/im/group/list']);
});

it('ask again by themselves after a failure, with growing pauses', async () => {
  test.replies[friendsPath] = () => {
    throw new Error('no answer');
  };
  // Resolves although the load has failed; the error shows only in the retries that follow.
  await test.friendList.refresh();
  const pauses: number[] = [];
  asked();
  for (let second = 1; second <= 14; second++) {
    await test.clock.advance(1000);
    if (asked().length > 0) pauses.push(second);
  }
  // The pauses are 2, 4 and 8 seconds, which puts the retries at 2, 2 + 4 = 6 and 6 + 8 = 14.
  expect(pauses).toEqual([2, 6, 14]);
  test.replies[friendsPath] = () => [{ id: 8 }];
  // One more doubling makes 16 seconds, so this reaches the next retry, which succeeds.
  await test.clock.advance(16_000);
  expect(test.friendList.state.friends.map(({ id }) => id)).toEqual([8]);
  asked();
  await test.clock.advance(60_000);
  // A success ends the retries: a whole minute passes without a request.
  expect(asked()).toEqual([]);
});

it('tell groups that never came from none', async () => {
  const [path, known] = ['/api/im/group/list', () => test.groupList.state.isGroupListKnown];
  const refuse = () => {
    throw new Error('no answer');
  };
  // Signing in has already loaded the groups, so the list must first go back to not knowing.
  test.groupList.startOver();
  const seen = [known()];
  for (const reply of [refuse, () => [], refuse]) {
    test.replies[path] = reply;
    await test.groupList.refresh();
    seen.push(known());
  }
  // Before any answer, after a failure, after an empty answer, after another failure. The last
  // stays true because a failure only fills in a value that is still undefined.
  expect(seen).toEqual([undefined, false, true, true]);
});

it('keep what the user has changed about a friend, also when the list can’t be asked for', async () => {
  test.replies[friendsPath] = () => {
    throw new Error('no answer');
  };
  await test.friendList.changeFriend(5, { tags: '星标' }, async () => {});
  await test.friendList.refresh();
  expect(test.friendList.findFriend(5)?.tags).toBe('星标');
  // The save is refused this time, so the star from the first change has to stay.
  const refusal = test.friendList.changeFriend(5, { tags: '' }, () => Promise.reject(new Error('no')));
  await expect(refusal).rejects.toThrow();
  expect(test.friendList.findFriend(5)?.tags).toBe('星标');
});

describe('unread messages', () => {
  it.each([
    ['before the list', true],
    ['after the list', false],
  ])('that came while the link was down count when they are sent %s', async (_when, isFirst) => {
    await test.push('chat.message', message('m1', 20));
    await test.conversationList.markConversationRead('p_1_5');
    // The count of 1 stands for m2, which the service has counted but not pushed yet.
    rows = [row('p_1_5', 21, 1)];
    if (!isFirst) await test.conversationList.refresh();
    await test.push('chat.message', message('m2', 21));
    // The list and the push tell of the same message. Adding them up would give 2 when the list
    // came first.
    expect(unread()).toBe(1);
    await test.clock.advance(5000);
    // By now the refresh that the push set off has been answered as well, and it must not count m2
    // again.
    expect(unread()).toBe(1);
  });

  it.each([
    ['stay while the service counts the message alone', 1, 1],
    ['go when another device has read them', 0, 0],
  ])('that mention the user in a muted group %s', async (_what, counted, mentionUnread) => {
    // Muted, so that the mention is what has to be kept apart from the ordinary unread count.
    const group = (unread: number) => ({ ...row('g_7', 20, unread), chat_type: 'group', muted: true });
    rows = [group(0)];
    await test.conversationList.refresh();
    // 1 is the signed-in user, which makes this a mention of them.
    const content = { text: '@', at_uids: [1] };
    await test.push(
      'chat.message',
      message('m1', 21, { conversation_id: 'g_7', chat_type: 'group', content }),
    );
    // The same time as the message, so only the count tells whether it is still unread: 1 keeps
    // the mention, 0 clears it.
    rows = [{ ...group(counted), updated_at: time(21) }];
    await test.conversationList.refresh();
    expect(test.conversationList.findConversation('g_7')?.mentionUnread).toBe(mentionUnread);
  });

  it('of one time count each, but only once', async () => {
    // All four share one time, so the ids alone must tell two messages from two repeats.
    for (const id of ['m1', 'm2', 'm1', 'm2']) await test.push('chat.message', message(id, 20));
    expect(unread()).toBe(2);
  });

  it('of another order than their times count each, under the newest one’s text', async () => {
    // The newer message arrives first. The older one still adds to the count but must not replace
    // the preview.
    await test.push('chat.message', message('m2', 21));
    await test.push('chat.message', message('m1', 20));
    expect(test.conversationList.findConversation('p_1_5')).toMatchObject({ unread: 2, preview: 'm2' });
  });

  it('that were seen in the open chat don’t count when they are sent again', async () => {
    test.conversationList.setActiveConversation('p_1_5');
    await test.push('chat.message', message('m1', 20));
    test.conversationList.setActiveConversation(null);
    // The chat is closed again, so only the memory of having shown m1 keeps the count at 0.
    await test.push('chat.message', message('m1', 20));
    expect(unread()).toBe(0);
  });
});

it('alerts to a message once its chat is known, in the order in which messages came', async () => {
  // Not refreshed here, so g_8 is unknown when m1 arrives and its muting has to be learned from
  // the service first.
  rows = [{ ...row('g_8', 20, 1), chat_type: 'group', muted: true }, ...rows];
  const group = { conversation_id: 'g_8', chat_type: 'group' };
  await test.push('chat.message', message('m1', 20, group));
  await test.push('chat.message', message('m2', 21));
  await settle();
  // The chat of m2 was known all along, yet its alert has to wait behind that of m1.
  expect(vi.mocked(sessionSlots.alertIncoming).mock.calls).toMatchObject([
    [{ message: { msgId: 'm1' }, muted: true }],
    [{ message: { msgId: 'm2' }, muted: false }],
  ]);
});

describe('a mark that the service could not hear', () => {
  const mark = (isUnread: boolean) =>
    isUnread
      ? test.conversationList.markConversationUnread('p_1_5')
      : test.conversationList.markConversationRead('p_1_5');

  it.each([
    ['read', false, 3],
    ['unread', true, 0],
  ])('as %s is told again once it can be reached', async (path, isUnread, counted) => {
    // The service's own count. It changes only when the mark really arrives there.
    let onService = counted;
    rows = [row('p_1_5', 10, counted)];
    await test.conversationList.refresh();
    test.isOffline = true;
    await mark(isUnread);
    test.isOffline = false;
    test.replies[`/api/im/conversation/${path}`] = () => {
      onService = isUnread ? 1 : 0;
    };
    // Reads the count at the time of asking, so the first answer can still hold the old one.
    test.replies[listPath] = () => [row('p_1_5', 10, onService)];
    await test.conversationList.refresh();
    await settle();
    // The first value is what the user sees, the second what the service holds; both must follow
    // the mark, not the old count.
    expect([unread(), onService]).toEqual(isUnread ? [1, 1] : [0, 0]);
    await test.conversationList.refresh();
    expect(unread()).toBe(isUnread ? 1 : 0);
  });

  /** The user has read six messages without a network. What comes next stands in the chat since then. */
  const readOffline = async () => {
    rows = [row('p_1_5', 10, 6)];
    await test.conversationList.refresh();
    test.isOffline = true;
    // Can't reach the service, so six messages are read here and still unread there.
    await mark(false);
    // The chat opens again, as after a look at the list.
    test.conversationList.setActiveConversation('p_1_5');
    await mark(false);
    test.conversationList.setActiveConversation(null);
    test.isOffline = false;
    // Clears the service's count, so `rows` shows whether the mark was told again.
    test.replies['/api/im/conversation/read'] = () => {
      rows = [{ ...rows[0], unread: 0 }];
    };
  };

  it('as read counts though the user’s own answer stands behind what was read', async () => {
    await readOffline();
    await test.push('chat.sent', message('m1', 20, { from_uid: 1 }));
    // The row is newer only through the user's own message. The count is still the six that were
    // read, so the mark holds and is sent.
    rows = [row('p_1_5', 20, 6)];
    await test.conversationList.refresh();
    await settle();
    expect([unread(), rows[0]?.unread]).toEqual([0, 0]);
  });

  it.each([
    ['is pushed', true],
    ['is only counted', false],
  ])('as read doesn’t hide a newer message that %s', async (_how, isPushed) => {
    await readOffline();
    if (isPushed) await test.push('chat.message', message('m1', 20));
    // Seven against the six that were read means one new message. Without a push, this count is
    // the only sign of it.
    rows = [row('p_1_5', 20, 7)];
    await test.conversationList.refresh();
    await settle();
    // Sending the old mark now would also clear the message that nobody has seen, so the service
    // must keep its 7 too.
    expect([unread(), rows[0]?.unread]).toEqual([7, 7]);
  });
});

describe('what changes here while the service answers', () => {
  it('keeps a deleted conversation away', async () => {
    // This answer is fixed before the deletion and still lists g_7.
    const answer = await ask(listPath, () => test.conversationList.refresh());
    await test.conversationList.updateConversationPref('g_7', { deleted: true }, { refresh: false });
    await answer();
    expect(ids()).not.toContain('g_7');
  });

  it('keeps a conversation away that the service is still deleting', async () => {
    // Holds the deletion open, so the refresh below gets an answer that still has g_7 in it.
    test.held.set('/api/im/conversation/pref', []);
    const deletion = test.conversationList.updateConversationPref('g_7', { deleted: true });
    await settle();
    await test.conversationList.refresh();
    expect(ids()).not.toContain('g_7');
    test.held.get('/api/im/conversation/pref')?.[0]?.();
    await deletion;
  });

  it('takes back what the service has not heard of', async () => {
    test.isOffline = true;
    const { updateConversationPref } = test.conversationList;
    const changes = [{ muted: true }, { pinned: true }, { groupRemark: '七' }, { deleted: true }];
    // `call` gives the method back the list that taking it out of its object lost. Each refusal is
    // awaited, so every change is undone before the next one starts.
    for (const pref of changes)
      await expect(updateConversationPref.call(test.conversationList, 'g_7', pref)).rejects.toThrow();
    const row = test.conversationList.findConversation('g_7');
    expect(row).toMatchObject({ muted: false, pinned: false, title: 'g_7', groupRemark: '' });
  });

  it('keeps friends as they were made and lost here', async () => {
    const answer = await ask(friendsPath, () => test.friendList.refresh());
    // For later requests only; the held answer still names 5 and 6. Taken as it is, it would bring
    // 6 back and lose 9.
    friends = [{ id: 5 }, { id: 9 }];
    test.friendList.removeLocalFriend(6);
    await test.push('friend.accept', { user: { id: 9, nickname: '新朋友' } });
    await answer();
    expect(test.friendList.state.friends.map(({ id }) => id).sort()).toEqual([5, 9]);
  });
});

it('leave lists that the service repeats as they are', async () => {
  // Built anew for each answer and with a nested object, so the list can't rely on getting the
  // same objects again.
  test.replies['/api/im/group/list'] = () => [{ group_id: '7', manage: { join_confirm: true } }];
  await test.controller.refreshHome();
  const states = () => [test.conversationList, test.friendList, test.groupList].map(({ state }) => state);
  const before = states();
  await test.controller.refreshHome();
  // Compares the state objects themselves: an equal copy would fail here.
  expect(states().every((state, index) => state === before[index])).toBe(true);
});

it('fetch ahead the faces that are new, for each user', async () => {
  const warmed: string[] = [];
  sessionSlots.warmAvatars = (avatars) => warmed.push(...avatars);
  const refresh = async () => {
    await test.friendList.refresh();
    return warmed.splice(0);
  };
  friends = [
    { id: 5, avatar: 'a' },
    { id: 6, avatar: 'b' },
  ];
  // The second refresh brings the same faces, so nothing is fetched ahead.
  expect([await refresh(), await refresh()]).toEqual([['a', 'b'], []]);
  friends = [
    { id: 5, avatar: 'a', nickname: '新名' },
    { id: 6, avatar: 'c' },
  ];
  // A new name with the old face asks for nothing; only the changed face does.
  expect(await refresh()).toEqual(['c']);
  test.friendList.startOver();
  // Starting over forgets which faces were fetched, so both count as new again.
  expect(await refresh()).toEqual(['a', 'c']);
});

it('count the friend requests that can still be answered', async () => {
  const hoursAgo = (hours: number) => new Date(test.clock.now() - hours * 3600_000).toISOString();
  test.replies['/api/im/friend/apply/list'] = () => [
    { status: 'pending', created_at: hoursAgo(71) },
    { status: 'pending', created_at: hoursAgo(73) },
    { status: 'pending' },
    { status: 'accepted', created_at: hoursAgo(1) },
  ];
  await test.push('friend.apply', null);
  // Requests expire after 72 hours: the one of 71 counts, the one of 73 doesn't. The one without a
  // time never expires, and the accepted one no longer waits.
  expect(test.home.requests.state.pendingApplyCount).toBe(2);
});

it('never show one account what was asked for another', async () => {
  const paths = [listPath, friendsPath, '/api/im/friend/apply/list', '/api/im/group/list'];
  test.replies['/api/im/friend/apply/list'] = () => [{ status: 'pending' }];
  test.replies['/api/im/group/list'] = () => [{ group_id: '7' }];
  for (const path of paths) test.held.set(path, []);
  void test.controller.refreshHome();
  // Leaves a delayed refresh pending too, beside the four requests under way.
  test.home.refreshSoon();
  await settle();
  // Collected before the switch, so that only the first account's answers are let go below.
  const late = [...test.held.values()].flat();
  expect(late).toHaveLength(4);
  // The next account's own questions stay without an answer.
  void test.controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''));
  await test.clock.advance(1000);
  for (const letGo of late) letGo();
  await settle();
  const { home } = test;
  // Each late answer had something to show, so empty lists mean that it was dropped.
  expect([
    ...home.conversations.state.conversations,
    ...home.friends.state.friends,
    ...home.groups.state.groups,
  ]).toEqual([]);
  expect(home.requests.state.pendingApplyCount).toBe(0);
});
