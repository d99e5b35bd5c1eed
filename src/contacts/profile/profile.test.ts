/*
 * Checks the wording of friend requests, the group's rule on befriending and the behaviour of the
 * friend profile. The first two are tables run against plain functions. The rest go through
 * openCard, which builds a FriendProfilePageState on in-memory fakes, enters it and lets waiting
 * promises settle. A test then calls addFriend or announces a friend through befriend, and looks
 * at the relation, the tips and the state that come out.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { FriendUser, GroupInfo, UserSession } from '@/service';
import type { AskOutcome } from '@/session';
import { FriendProfilePageState } from './FriendProfilePageState';
import { greetingFor, sourceOf } from './greeting';
import { groupRuleFor } from './groupRule';

const me = new UserSession({ id: 1, token: '', nickname: '小满' });

test.each([
  [{ source: 'qr' }, '', 'qr', '我是通过二维码添加你的'],
  [{ groupId: 'g', source: '' }, '徒步', 'group', '我是群聊 “ 徒步 ” 的 小满'],
  [{ groupId: 'g' }, '', 'group', '我是群聊里的小满'],
  [{ source: 'account' }, '', 'account', '你好，加个好友'],
  [{}, '', 'other', '你好，加个好友'],
])('somebody met by %o in "%s" is asked by "%s"', (meeting, groupName, source, words) => {
  expect([sourceOf(meeting), greetingFor(meeting, groupName, me)]).toEqual([source, words]);
});

// Every row starts from a group that forbids adding, and the third column is laid over that, so
// the last row can lift the ban itself.
test.each([
  // The viewer's role, that of the other one, the group's exceptions, whether adding is forbidden.
  ['member', 'member', {}, true],
  ['owner', 'member', { owner_except_add: false }, false],
  ['admin', 'member', {}, true],
  ['admin', 'member', { admin_except_add: true }, false],
  ['member', 'owner', {}, false],
  ['member', 'owner', { owner_except_add: false }, true],
  ['member', 'admin', {}, true],
  ['member', 'admin', { admin_except_add: true }, false],
  ['member', 'member', { forbid_add_friend: false }, false],
])('in a group that forbids it, a %s adds a %s with %o: %s', (role, otherRole, manage, isForbidden) => {
  // The viewer is 1 and the other member is 2. Owner 9 is neither of them, so a viewer who owns
  // the group is known by role alone, while an owner on the other side is known by ownerId 2.
  const group = new GroupInfo({
    role,
    ownerId: otherRole === 'owner' ? 2 : 9,
    manage: { forbid_add_friend: true, ...manage },
    members: [{ user_id: '2', role: otherRole, nickname: ' 阿二 ' }],
  });
  // The member's id is the text "2" and the nickname has spaces around it, so this also covers the
  // number conversion and the trimming.
  expect(groupRuleFor(group, 2, 1)).toEqual({ isForbidden, groupNickname: '阿二' });
});

/** The card of a stranger, whom the service answers for as told. */
async function openCard(
  ask: () => Promise<AskOutcome>,
  {
    marks = [] as number[],
    groupId = '',
    relation = 'stranger',
    isOffline = false,
    isFriendListKnown = true,
    momentUser = async (): Promise<JsonMap[]> => [],
    /** Holds back the list of sent requests. */
    isAnswered = Promise.resolve(),
  } = {},
) {
  const clock = new FakeClock(0);
  // Users with a request marked as sent. The fakes below share this set, so a mark made by asking
  // is seen by later lookups.
  const pending = new Set(marks);
  const friends = new Map<number, FriendUser>();
  // Replaced by the listener that the state subscribes, so that befriend can announce a change in
  // the friend list.
  let follow = () => {};
  const tips: string[] = [];
  const state = new FriendProfilePageState(
    { user: new FriendUser({ id: 2, nickname: '乙', relation }), groupId },
    {
      clock,
      api: {
        momentUser,
        groupInfo: async () => new GroupInfo({ groupId }),
        setFriendPerm: async () => ({}),
      },
      friends: {
        state: { friends: [], isFriendListKnown },
        findFriend: (uid) => friends.get(uid),
        subscribe: (listener) => {
          follow = listener;
          return () => {};
        },
        upsertLocalFriend: (friend) => void friends.set(friend.id, friend),
        changeFriend: async (_uid, _change, save) => void (await save()),
      },
      pending: {
        ensureLoaded: async () => {},
        contains: (uid) => pending.has(uid),
        mark: async (uid) => void pending.add(uid),
        clear: async (uid) => void pending.delete(uid),
        ask: async (uid) => {
          const outcome = await ask();
          // An accepted request leaves no mark, because there is no answer left to wait for.
          if (outcome !== 'accepted') pending.add(uid);
          return outcome;
        },
        // The service knows of no request, so old marks go.
        sentApplies: async () => {
          if (isOffline) throw new Error('网络异常');
          // The marks are copied before the wait, so only those that existed when the list was
          // asked for are cleared. A mark added while isAnswered is still pending survives the
          // late answer.
          const marked = [...pending];
          await isAnswered;
          for (const uid of marked) pending.delete(uid);
          return [];
        },
      },
      groups: { loadSync: () => undefined, save: async () => {} },
      me: () => me,
      refreshHome: async () => {},
      tip: (text) => tips.push(text),
    },
  );
  // Settling lets the answers that are ready come in, so a test starts from a loaded card unless
  // it holds one back on purpose.
  state.enter();
  await settle();
  const befriend = async (fields: Partial<FriendUser>) => {
    // The friend is stored before the listener runs, since a lookup made in answer to the news
    // must already find the new record.
    friends.set(2, new FriendUser({ id: 2, relation: 'friend' }, fields));
    follow();
    await settle();
  };
  // The relation is a function so that each call reads the state of that moment and not the one at
  // opening.
  return { state, clock, tips, befriend, relation: () => state.state.friend.relation };
}

test.each([
  ['sent', 'applying', '好友申请已发送'],
  ['waiting', 'applying', '已发送申请，请等待对方验证'],
] as const)('a request that is %s waits for its answer', async (outcome, relation, tip) => {
  const card = await openCard(async () => outcome);
  await card.state.addFriend();
  expect([card.relation(), card.tips]).toEqual([relation, [tip]]);
});

test('a refused request can be made again, unless the group forbids it', async () => {
  const refuse = async () => {
    throw new Error('该群禁止成员互加好友');
  };
  // User 2 starts out marked, but the service lists no sent request, so the mark is dropped and
  // the relation is "none" before the first tap. The refusal's own text then becomes the tip.
  const card = await openCard(refuse, { marks: [2], groupId: 'g' });
  expect(card.relation()).toBe('none');
  await card.state.addFriend();
  expect(card.relation()).toBe('none');
  expect(card.state.state.isForbidden).toBe(true);
  expect(card.tips).toEqual(['该群禁止成员互加好友']);
});

// The request is known either from a local mark or from the relation that the card was opened
// with. A failed lookup disproves neither, and it must still end the checking state.
test.each([{ marks: [2] }, { relation: 'applying' }])(
  'a request that is known of still waits when the service can’t be asked: %o',
  async (known) => {
    const card = await openCard(async () => 'sent', { ...known, isOffline: true });
    expect(card.relation()).toBe('applying');
    expect(card.state.state.isCheckingRequest).toBe(false);
  },
);

test('whom the user has asked already is waited for no longer than a second', async () => {
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const card = await openCard(async () => 'sent', { isAnswered });
  // The list of sent requests is still held back, so this tap asks nobody and gives no tip. Once
  // 1000 ms have passed, the same tap goes through.
  await card.state.addFriend();
  expect(card.tips).toEqual([]);
  await card.clock.advance(1000);
  await card.state.addFriend();
  expect(card.tips).toEqual(['好友申请已发送']);
  // The list arrives empty after the request was sent, and must not undo the "applying" that the
  // request has brought.
  answer();
  await settle();
  expect(card.relation()).toBe('applying');
});

test.each([
  ['the friend list no longer holds', true, false],
  ['the friend list will still tell about', false, true],
])('somebody shown as a friend whom %s', async (_who, isFriendListKnown, isFriend) => {
  // User 2 is missing from the friend list in both cases. A known list proves the old "friend"
  // relation wrong, so a request can be made; an unknown one proves nothing, so the relation stays
  // and asking changes nothing.
  const card = await openCard(async () => 'sent', { relation: 'friend', isFriendListKnown });
  expect(card.state.state.isFriend).toBe(isFriend);
  await card.state.addFriend();
  expect(card.relation()).toBe(isFriend ? 'friend' : 'applying');
});

test('a friend’s pictures go and come with the wish to see them, also when an answer is late', async () => {
  // One resolver for each load that has not been answered; show answers the newest and counts the
  // previews afterwards.
  const answers: ((moments: JsonMap[]) => void)[] = [];
  const momentUser = () => new Promise<JsonMap[]>((resolve) => answers.push(resolve));
  const { state, befriend } = await openCard(async () => 'sent', { momentUser });
  const show = async (image: string) => {
    answers.pop()!([{ images: [image] }]);
    await settle();
    return state.state.momentPreviews.length;
  };
  expect(await show('/a.webp')).toBe(1);
  // This load starts while the pictures are wanted and is answered after they are hidden, so its
  // picture must not appear.
  void state.loadMoments();
  await befriend({ hideTheirMoments: true });
  expect(await show('/a.webp')).toBe(0);
  await befriend({});
  expect(await show('/a.webp')).toBe(1);
});
