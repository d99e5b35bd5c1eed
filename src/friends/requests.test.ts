/*
 * Tests friend requests from both sides: the list of new requests with its accepting, the reading
 * and merging of single requests, and the form that sends one. Each test runs on a fresh signed-in
 * TestSession whose replies stand in for the service. Time is that session's clock, so a test has
 * to advance it before it looks at the outcome.
 */
import { beforeEach, expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { FriendUser } from '@/service';
import { PendingFriendApplyStore } from '@/session';
import { type Data, TestSession } from '@/session/testing';
import { FriendApply, mergeApplies } from './FriendApply';
import { FriendVerify } from './FriendVerify';
import { NewFriends } from './NewFriends';

const applyPath = '/api/im/friend/apply';
let app: TestSession;
let pending: PendingFriendApplyStore;
let received: Data[];
let toasts: string[];
const toast = (message: string) => toasts.push(message);
const hoursAgo = (hours: number) => new Date(app.clock.now() - hours * 3600_000).toISOString();
const request = (id: number, hours: number, more: Data = {}) => ({
  apply_id: String(id),
  from_uid: id,
  to_uid: 1,
  status: 'pending',
  created_at: hoursAgo(hours),
  user: { nickname: `用户${id}` },
  ...more,
});

beforeEach(async () => {
  app = new TestSession();
  pending = new PendingFriendApplyStore(app.preferences, app.api, app.clock, () => 1);
  toasts = [];
  // Only 5 and 6 still wait for an answer: 7 has reached the limit of 72 hours, which 6 misses by
  // 0.1, and 8 has another status.
  received = [request(5, 1), request(6, 71.9), request(7, 72), request(8, 2, { status: 'other' })];
  app.replies[`${applyPath}/list`] = ({ url }) => (url.includes('recv') ? received : []);
  await app.signIn();
});

async function openNews(): Promise<NewFriends> {
  const news = new NewFriends({
    clock: app.clock,
    api: app.api,
    im: app.im,
    session: app.controller,
    friends: app.friendList,
    requests: app.home.requests,
    pending,
    toast,
    confirmAll: async () => true,
  });
  news.enter();
  await app.clock.advance(10);
  return news;
}

it('accepts all that still wait, and tells how many failed', async () => {
  const news = await openNews();
  const asked: unknown[] = [];
  app.replies[`${applyPath}/handle`] = ({ body }) => {
    const { apply_id } = JSON.parse(String(body));
    asked.push(apply_id);
    // The refusal of the first request must not keep the second from being sent.
    if (apply_id === '5') throw new Error('refused');
  };
  const done = news.acceptAll();
  await app.clock.advance(100);
  await done;
  expect(asked).toEqual(['5', '6']);
  expect(toasts).toEqual(['已处理，其中 1 条失败']);
});

it('shows a request that arrives, until the page is left', async () => {
  const news = await openNews();
  received = [request(9, 0), ...received];
  await app.push('friend.apply', {});
  expect(news.state.applies[0]?.name).toBe('用户9');
  news.leave();
  received = [];
  await app.push('friend.apply', {});
  // Five are the four from the setup and number 9. The now empty list would show as 0 if the page
  // still listened after it was left.
  expect(news.state.applies).toHaveLength(5);
});

it('gives no friend to the next account', async () => {
  const news = await openNews();
  // The account logs out while the accepting is under way, so the new friend must not land in a
  // list that the next account would see.
  app.replies[`${applyPath}/handle`] = () => void app.controller.logout();
  void news.accept(news.state.applies[0]!);
  await app.clock.advance(100);
  expect(app.friendList.state.friends).toEqual([]);
});

it('lists received and sent requests once each, newest first, those without a time last', () => {
  // Request 3 is outgoing because its from_uid '1' is the user's own, though sent as text. The
  // copy with apply_id '1' repeats a received request, and the one with an empty ID is left out.
  const sent = { apply_id: 3, from_uid: '1', to_uid: '4', created_at: hoursAgo(3), user: { username: 'li' } };
  const merged = mergeApplies(
    [request(1, 9), request(2, 1, { created_at: 'soon' })] as JsonMap[],
    [sent, { ...sent, apply_id: '1' }, { ...sent, apply_id: '' }],
    1,
  );
  // Three hours ago comes before nine, and 'soon' is no date, so request 2 goes last. It still
  // waits for an answer, as it has no age to expire by.
  expect(merged.map(({ id }) => id)).toEqual(['3', '1', '2']);
  expect(merged[0]).toMatchObject({ isOutgoing: true, peerUid: 4, name: 'li', message: '等待对方验证' });
  expect(merged[2]!.waitsForMe(app.clock.now())).toBe(true);
});

// A group name outranks the source, and so does a bare group ID. 'constructor' must get the
// general label like any unknown word.
it.each([
  [{ group_name: '拼单', source: 'qr' }, '通过群聊“拼单”添加'],
  [{ group_id: '7', source: 'account' }, '通过群聊添加'],
  [{ source: ' QR ' }, '通过扫一扫添加'],
  [{ source: 'constructor' }, '通过其他方式添加'],
  [{}, '通过搜索澜朵号添加'],
])('tells how %o came', (map, label) => expect(new FriendApply(map, 1).source).toBe(label));

it.each([
  ['accepted', '已添加为好友，可以开始聊天了', [5]],
  ['pending', '好友申请已发送', []],
])('asks a chat’s peer once, and closes when the answer is "%s"', async (status, text, friends) => {
  const sent: unknown[] = [];
  app.replies[applyPath] = ({ body }) => {
    sent.push(JSON.parse(String(body)));
    return { status };
  };
  // Holds back the friend list's answers, so the friend expected below has to come from the reply
  // to the request itself.
  app.held.set('/api/im/friend/list', []);
  let isFinished = false;
  const finish = () => {
    isFinished = true;
  };
  const peer = new FriendUser({ id: 5 });
  const parts = { session: app.controller, friends: app.friendList, pending, toast, finish };
  const verify = new FriendVerify(peer, parts);
  verify.enter();
  void verify.send('  ');
  // Sent while the first is still under way, this one must be ignored. The blank text of the first
  // is replaced by the standard message.
  void verify.send('again');
  await app.clock.advance(50);
  expect(sent).toEqual([{ to_uid: 5, message: '请求添加你为朋友', source: 'chat' }]);
  expect(app.friendList.state.friends.map(({ id }) => id)).toEqual(friends);
  for (const answer of app.held.get('/api/im/friend/list')!) answer();
  await app.clock.advance(50);
  expect([toasts, isFinished]).toEqual([[text], true]);
});
