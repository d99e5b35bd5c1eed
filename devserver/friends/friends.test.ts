/*
 * Exercises friendships, requests, privacy, people search and favourites through the API of a
 * running test service. One service is shared by the whole file and reset before each test, so the
 * tests build on the sample users and not on each other. Refusals are told apart by code or by a
 * piece of their message, and pushes are awaited on sockets that were connected beforehand.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
// The tests change friendships, blocks and preferences of the same few users, so each needs the
// sample data back.
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

const client = (uid: number) => signedIn(service, uid);
/**
 * A minimal chat message, sent to find out whether the two may write to each other.
 */
const hello = (to_uid: number) => ({ to_uid, msg_type: 'text', content: { text: '你好' } });

it('makes friends on request, and their chat opens with the greeting', async () => {
  const [asking, asked, other] = await Promise.all([client(1), client(11), client(12)]);
  // Both connect before the request is sent, since its pushes are awaited on these sockets.
  const [mine, theirs] = await Promise.all([asking.connect(), asked.connect()]);
  const request = { to_uid: 11, message: '我是小满', source: 'account' };
  expect(await asking.api('friend/apply', request)).toMatchObject({ status: 'pending' });
  // The first request is still pending, so repeating it is refused and stores no second one.
  expect((await asking.refused('friend/apply', request)).msg).toContain('已发送过申请');
  const { apply_id } = (await theirs.next('friend.apply')).data;
  const answer = { apply_id, action: 'accept' };
  // Neither the sender nor a third user may answer. The lookup includes the receiver, hence a 404
  // for both.
  expect((await asking.refused('friend/apply/handle', answer)).code).toBe(404);
  expect((await other.refused('friend/apply/handle', answer)).code).toBe(404);
  await asked.api('friend/apply/handle', answer);
  expect((await mine.next('friend.accept')).data).toMatchObject({
    user: { id: 11 },
    from_uid: 1,
    to_uid: 11,
  });
  // The request's own message comes first and the divider after it, in the order in which
  // accepting stores them.
  const { list } = await asked.api('message/history?peer_uid=1');
  expect(list).toMatchObject([
    { from_uid: 1, content: { text: '我是小满' } },
    { msg_type: 'system', content: { event: 'friend_greet_divider' } },
  ]);
  await asking.api('chat/send', hello(11));
});

it('lets a request expire after three days', async () => {
  // Moves on by the full lifetime of a request. The limit itself counts as expired, so not a
  // millisecond more is needed for one made by the time the clock started from.
  await service.call('/__control/clock', { offset_ms: 3 * 24 * 3600_000 });
  const { api, refused } = await client(1);
  // The expired request has to be in the list still, or there would be no id to answer.
  const [{ apply_id }] = await api('friend/apply/list?direction=recv');
  expect((await refused('friend/apply/handle', { apply_id, action: 'accept' })).msg).toContain('过期');
});

it('deletes one side of a friendship, which ends the chat and shows up in the other one’s clean-up', async () => {
  const [leaving, left] = await Promise.all([client(2), client(3)]);
  const socket = await left.connect();
  await leaving.api('friend/delete', { friend_id: 3 });
  // `one_way` is true because user 3 still has user 2 in their list.
  expect((await socket.next('friend.delete')).data).toEqual({ from_uid: 2, one_way: true });
  // User 3 still sees a friend, but writing needs the other side as well.
  expect((await left.refused('chat/send', hello(2))).msg).toContain('朋友验证');
  expect(await left.api('friend/zombie')).toMatchObject({ deleted_me: [{ friend_id: 2 }], blocked_me: [] });
  // Whoever is still in the other's list needs no new consent.
  expect(await leaving.api('friend/apply', { to_uid: 3, message: '' })).toEqual({ status: 'accepted' });
});

it('tells a user’s other devices whom they have deleted, and whom they have taken back', async () => {
  const me = await client(1);
  // A second sign-in of user 1 plays the other device.
  const elsewhere = await service.connect(await service.signIn(1, 5));
  await me.api('friend/delete', { friend_id: 2 });
  // The user's own devices get `one_way` false, whatever the other side still holds.
  expect((await elsewhere.next('friend.delete')).data).toEqual({ from_uid: 2, one_way: false });
  await me.api('friend/delete/batch', { friend_ids: [3, 4] });
  // Each await takes one event, so the batch is expected to push in the order of its ids.
  const deleted = [await elsewhere.next('friend.delete'), await elsewhere.next('friend.delete')];
  expect(deleted.map(({ data }) => data.from_uid)).toEqual([3, 4]);
  // The block leaves both rows in place. The request that follows therefore takes the branch for
  // mutual friends and pushes its acceptance to the sender's devices.
  await me.api('friend/black', { friend_id: 5, black: true });
  await me.api('friend/apply', { to_uid: 5, message: '' });
  expect((await elsewhere.next('friend.accept')).data).toMatchObject({ user: { id: 5 }, from_uid: 1 });
});

it('takes a request to somebody whom the sender had blocked for the end of the block', async () => {
  const [me, other] = await Promise.all([client(1), client(2)]);
  const block = (black: boolean) => ({ friend_id: 1, black });
  await me.api('friend/black', { friend_id: 2, black: true });
  await other.api('friend/black', block(true));
  // Each now blocks the other. User 2's block is tested first, so the request cannot end user 1's
  // own block yet.
  expect((await me.refused('friend/apply', { to_uid: 2, message: '' })).msg).toContain('拒绝');
  await other.api('friend/black', block(false));
  // With user 2's block gone, the request clears the one that user 1 had set, and no answer is
  // needed.
  expect(await me.api('friend/apply', { to_uid: 2, message: '' })).toEqual({ status: 'accepted' });
  await me.api('chat/send', hello(2));
  await other.api('chat/send', hello(1));

  // The one who was blocked may have left meanwhile.
  await me.api('friend/black', { friend_id: 2, black: true });
  // Leaves just user 1's row, still marked as blocked. The two are no longer mutual friends, so
  // the next request waits for an answer and returns an id.
  await other.api('friend/delete', { friend_id: 1 });
  const { apply_id } = await me.api('friend/apply', { to_uid: 2, message: '' });
  await other.api('friend/apply/handle', { apply_id, action: 'accept' });
  // Goes through only if accepting also cleared the old block: inserting the friendship again
  // updates the row that was kept.
  await other.api('chat/send', hello(1));
});

it('keeps somebody blocked who accepts a request from before the block', async () => {
  const [me, other] = await Promise.all([client(1), client(2)]);
  // Without this the request would be accepted at once, and there would be nothing pending to
  // withdraw.
  await other.api('friend/delete', { friend_id: 1 });
  const { apply_id } = await me.api('friend/apply', { to_uid: 2, message: '' });
  // Leaving out `black` means true. Blocking also deletes the pending request to that person.
  await me.api('friend/black', { friend_id: 2 });
  // The request is gone and not merely closed, hence 404. Had it been accepted, the block would
  // have ended.
  expect((await other.refused('friend/apply/handle', { apply_id, action: 'accept' })).code).toBe(404);
  expect(await me.api('user/card?user_id=2')).toMatchObject({ status: 'black' });
});

describe('a request', () => {
  /** Of 1, with 13 and 14, who know each other only from there. */
  const group = async (settings: object) => {
    const owner = await client(1);
    const { group_id } = await owner.api('group/create', { name: '自习室', member_ids: [13, 14] });
    await owner.api('group/settings', { group_id, settings });
    return group_id as string;
  };
  const forbid_add_friend = true;

  it('between members of a group that forbids it is refused, whatever way it claims', async () => {
    const group_id = await group({ forbid_add_friend });
    const ada = await client(13);
    // The source is just what the client says. None of these helps while the two share a
    // forbidding group and have not found each other elsewhere.
    for (const claim of [
      { group_id },
      {},
      { source: 'account' },
      { source: 'qr' },
      { group_id, source: 'qr' },
    ]) {
      const { msg } = await ada.refused('friend/apply', { to_uid: 14, message: '', ...claim });
      expect(msg, JSON.stringify(claim)).toMatch(/禁止.*互加/);
    }
    // Naming a group that the two do not share brings a refusal of its own, before any group's
    // settings are looked at.
    const elsewhere = { to_uid: 14, message: '', group_id: 'x' };
    expect((await ada.refused('friend/apply', elsewhere)).msg).toContain('不在同一个群');
    // The search records that 13 has found 14. That alone turns the `account` claim, refused in
    // the loop above, into a pending request.
    expect(await ada.api('user/search?keyword=ZR20240614')).toMatchObject([{ id: 14, relation: 'none' }]);
    expect(await ada.api('friend/apply', { to_uid: 14, message: '', source: 'account' })).toMatchObject({
      status: 'pending',
    });
  });

  // Pairs each source with the switch it must obey. An unknown or empty source falls back to
  // `find_by_other`.
  it.each([
    ['account', 'add_by_account'],
    ['qr', 'find_by_qr'],
    ['card', 'find_by_card'],
    ['group', 'find_by_group'],
    ['other', 'find_by_other'],
    ['made up', 'find_by_other'],
    ['', 'find_by_other'],
  ])('by "%s" heeds the switch %s', async (source, key) => {
    // The group way is chosen by the group id. Empty settings leave adding allowed, so a refusal
    // can come only from the switch.
    const group_id = source === 'group' ? await group({}) : undefined;
    const [ada, cook] = await Promise.all([client(13), client(14)]);
    const request = { to_uid: 14, message: '', source, group_id };
    // With `need_verify` off, the same request is accepted at once as soon as the switch opens.
    await cook.api('privacy/prefs', { [key]: false, need_verify: false });
    expect((await ada.refused('friend/apply', request)).msg).toContain('隐私设置');
    // Sends the one switch alone; the acceptance below shows that `need_verify` has kept its
    // value.
    await cook.api('privacy/prefs', { [key]: true });
    expect(await ada.api('friend/apply', request)).toEqual({ status: 'accepted' });
  });
});

it('finds people only as they allow it, and changes only what is given', async () => {
  const [me, other] = await Promise.all([client(1), client(11)]);
  expect(await me.api('user/search?keyword=qingshan_xu')).toMatchObject([{ id: 11, relation: 'none' }]);
  // The beginning of an account name finds nobody, as the search compares whole values.
  expect(await me.api('user/search?keyword=qingshan')).toEqual([]);
  await other.api('privacy/prefs', { add_by_account: false });
  // The two are no friends, so closing the switch hides user 11 from the same search.
  expect(await me.api('user/search?keyword=qingshan_xu')).toEqual([]);
  // Prefix and dashes are stripped before matching; the answer carries the name from the phone
  // book.
  const contacts = [{ phone: '+86 138-0000-0012', name: '白老师' }];
  expect(await me.api('user/match_contacts', { contacts })).toMatchObject([
    { id: 12, contact_name: '白老师' },
  ]);
  expect(await me.api('user/search?keyword=demo1')).toEqual([]);

  await me.api('friend/perm', { friend_id: 2, chat_only: true, tags: '山友' });
  // Null stands for "not given": `chat_only` and `tags` must keep what the first call stored,
  // while `hide_my_moments` changes.
  const change = {
    friend_id: 2,
    chat_only: null,
    hide_my_moments: true,
    hide_their_moments: null,
    tags: null,
  };
  expect(await me.api('friend/perm', change)).toMatchObject({
    chat_only: true,
    hide_my_moments: true,
    hide_their_moments: false,
    tags: '山友',
  });
});

it('keeps favourites to their owner', async () => {
  const [me, other] = await Promise.all([client(1), client(2)]);
  const favorite = { msg_id: '7', msg_type: 'text', content: { text: '记住' }, from_uid: 2, preview: '记住' };
  const { fav_id } = await me.api('favorite/add', favorite);
  // Somebody else's favourite is answered like one that does not exist.
  expect((await other.refused('favorite/delete', { fav_id })).code).toBe(404);
  await me.api('favorite/update', { fav_id, starred: true, tags: ['要事'] });
  expect((await me.api('favorite/list'))[0]).toMatchObject({
    ...favorite,
    fav_id,
    starred: true,
    tags: ['要事'],
  });
  await me.api('favorite/delete', { fav_id });
  // Two entries remain that this test did not add; they come with the sample data.
  expect(await me.api('favorite/list')).toHaveLength(2);
});

it('takes favourites for one only when their whole ids are the same', async () => {
  const me = await client(1);
  const keep = (msg_id: string, text: string) =>
    me.api('favorite/add', { msg_id, msg_type: 'text', content: { text } });
  // Six characters padded to 179. One more digit makes ids of 180 that differ in the last place
  // alone, so comparing a shortened id would mix them up.
  const begin = 'merge_'.padEnd(179, '1');
  const { fav_id } = await keep(`${begin}2`, '七条');
  expect((await keep(`${begin}3`, '十条')).fav_id).not.toBe(fav_id);
  // Keeping the same message again returns the favourite that is already there.
  expect((await keep(`${begin}2`, '七条')).fav_id).toBe(fav_id);
  // Two digits more make 181 characters, which must be refused and not cut to fit.
  const tooLong = { msg_id: `${begin}23`, msg_type: 'text', content: { text: '好' } };
  expect((await me.refused('favorite/add', tooLong)).msg).toBe('参数错误');
});
