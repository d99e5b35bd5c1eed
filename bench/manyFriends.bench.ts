import { signIn, test } from '../e2e/app';
import { blockedDuring, check, medianOf } from './measure';

const names = [...'王李张刘陈杨赵黄周吴'];
const person = (id: number, nickname = `${names[id % 10]}${id}`) => ({
  id,
  nickname,
  username: `user${id}`,
  relation: 'friend',
});
const friends = Array.from({ length: 5000 }, (_, index) => person(index + 2));
const conversations = friends.slice(0, 500).map((peer, index) => ({
  conversation_id: `p_1_${peer.id}`,
  chat_type: 'private',
  title: peer.nickname,
  peer,
  last_msg: { preview: `第 ${index} 条`, from_uid: peer.id },
  updated_at: new Date(Date.UTC(2026, 0, 1, 0, index)).toISOString(),
}));

test('5,000 friends and 500 conversations', async ({ page, context, service }) => {
  const home = page.getByText('第 499 条');
  const startBlocked = () =>
    medianOf(5, async () => {
      await page.reload();
      const { longestMs } = await blockedDuring(page, () => page.waitForTimeout(4000), { sinceStart: true });
      return longestMs;
    });

  await signIn(page, service);
  await page.waitForTimeout(2000);
  const fewMs = await startBlocked();
  for (const [path, data] of Object.entries({ friend: friends, conversation: conversations }))
    await context.route(`**/api/im/${path}/list`, (route) => route.fulfill({ json: { code: 200, data } }));
  await page.reload();
  await home.waitFor();
  await page.waitForTimeout(2000);
  // The first picture takes its time with few friends, too.
  await check(
    { 'the longest hold-up of a start, beyond that with few friends': 50 },
    async () => (await startBlocked()) - fewMs,
  );

  const refresh = async () => {
    friends[7] = person(9, `新名${Math.random()}`);
    const { longestMs } = await blockedDuring(page, async () => {
      const asked = page.waitForResponse('**/api/im/friend/list');
      await service.control('push', { uid: 1, packet: { type: 'friend.delete', data: { one_way: true } } });
      await asked;
      await page.waitForTimeout(2000);
    });
    return longestMs;
  };
  await check({ 'the longest hold-up of a refresh': 50 }, () => medianOf(5, refresh));
});
