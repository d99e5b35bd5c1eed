/*
 * Sends complaints to a running test service and checks who may read them, who may appeal and
 * which ones are turned down. One service serves all the tests and is reset before each, since
 * lists are compared by exact length and content. The tests start from one valid complaint about
 * user 2 and change a field or two of it.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(() => service.call('/__control/reset', {}));

const complaint = {
  target_type: 'user',
  target_id: '2',
  category: '其他',
  reason: '骚扰',
  images: [],
  msg_ids: [],
};

it('shows a complaint to both sides, and the one who complained to themselves only', async () => {
  const [reporter, target, other] = await Promise.all([1, 2, 3].map((uid) => signedIn(service, uid)));
  await reporter!.api('report', complaint);
  const path = 'report/list?target_type=user&target_id=2&limit=50';
  const [own] = await reporter!.api(path);
  expect(own).toMatchObject({
    category: '其他',
    reason: '骚扰',
    user_id: 1,
    reporter: { username: 'demo1' },
  });
  const [about] = await target!.api(path);
  expect(about).toMatchObject({ report_id: own.report_id, reason: '骚扰' });
  expect(about).not.toHaveProperty('reporter');
  expect(about).not.toHaveProperty('user_id');
  expect(await other!.api(path)).toEqual([]);

  const appeal = { report_id: own.report_id, text: '' };
  // User 2 is the target and may appeal, even with an empty text; user 3 gets 404, as if the
  // report did not exist.
  expect((await target!.refused('report/appeal', appeal)).code).toBe(200);
  expect((await other!.refused('report/appeal', appeal)).code).toBe(404);
});

// Each row overrides only what makes the complaint wrong, so the refusal points to that field; ten
// pictures is one above the limit of nine.
it.each([
  ['oneself', { target_id: '1' }],
  ['nobody', { target_id: '999' }],
  ['a group that isn’t there', { target_type: 'group', target_id: 'x' }],
  ['an unknown category', { category: 'x' }],
  ['no words', { reason: ' ' }],
  ['ten pictures', { images: Array(10).fill('uploads/im/a.png') }],
  ['a message of nobody', { msg_ids: ['99999999'] }],
])('refuses a complaint with %s', async (_, change) => {
  const { refused } = await signedIn(service, 1);
  expect((await refused('report', { ...complaint, ...change })).code).not.toBe(200);
});

it('counts a complaint once that is repeated because its answer was lost', async () => {
  const { api } = await signedIn(service, 1);
  // The second repeats the first while it is still pending and adds no row; the third has another
  // reason, so two remain.
  for (const reason of ['骚扰', '骚扰', '骚扰多次']) await api('report', { ...complaint, reason });
  expect(await api('report/list')).toHaveLength(2);
});

it('takes messages as evidence only from those who could read them', async () => {
  const [reader, stranger] = [await signedIn(service, 1), await signedIn(service, 5)];
  const sent = await reader.api('chat/send', { to_uid: 2, msg_type: 'text', content: { text: '证据' } });
  const withMessage = { ...complaint, msg_ids: [sent.msg_id] };
  expect((await stranger.refused('report', withMessage)).msg).toBe('聊天记录无效');
  expect((await reader.refused('report', withMessage)).code).toBe(200);
});
