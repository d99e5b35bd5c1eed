/*
 * Measures what a long list of friends costs. The first test times starts with the service's own
 * lists, puts in 5,000 friends and 500 conversations by answering the requests itself, and holds
 * the difference to a limit; then it times a refresh. The second counts the pictures decoded after
 * a message arrives for somebody with 330 faces.
 */
import { signIn, test } from '../e2e/app';
import { blockedDuring, check, medianOf, report } from './measure';

const names = [...'王李张刘陈杨赵黄周吴'];
const person = (id: number, nickname = `${names[id % 10]}${id}`) => ({
  id,
  nickname,
  username: `user${id}`,
  relation: 'friend',
});
/**
 * Ids run from 2 to 5001, since 1 is the user who signs in. The first friend is 张2, because the
 * surname is picked by the last digit of the id.
 */
const friends = Array.from({ length: 5000 }, (_, index) => person(index + 2));
/**
 * Each conversation is a minute newer than the one before, so the last, 第 499 条, is the newest. It
 * is the one that the test waits for.
 */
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
      // A reload returns only once the page has loaded, so the tasks until then have to come from
      // the browser's buffer.
      const { longestMs } = await blockedDuring(page, () => page.waitForTimeout(4000), { sinceStart: true });
      return longestMs;
    });

  await signIn(page, service);
  await page.waitForTimeout(2000);
  // Has to be taken before the routes are set. With 140 ms here and 180 ms later, 40 ms are held
  // to the limit.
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
    // The route answers with this same array, so the next answer brings a new name for id 9. The
    // random number makes each refresh a real change.
    friends[7] = person(9, `新名${Math.random()}`);
    const { longestMs } = await blockedDuring(page, async () => {
      // The waiting starts before the push, or a quick request could be over before anybody
      // listens.
      const asked = page.waitForResponse('**/api/im/friend/list');
      await service.control('push', { uid: 1, packet: { type: 'friend.delete', data: { one_way: true } } });
      await asked;
      await page.waitForTimeout(2000);
    });
    return longestMs;
  };
  await check({ 'the longest hold-up of a refresh': 50 }, () => medianOf(5, refresh));
});

test('a message to somebody with more friends than memory has room for faces', async ({ page, service }) => {
  const picture = await (await fetch(`${service.url}/api/static/avatars/1.webp`)).arrayBuffer();
  const face = { contentType: 'image/webp', body: Buffer.from(picture) };
  const withFaces = friends
    .slice(0, 330)
    .map((friend) => ({ ...friend, avatar: `/api/static/faces/${friend.id}.webp` }));
  await page.route('**/static/faces/*', (route) => route.fulfill(face));
  await page.route('**/api/im/friend/list', (route) =>
    route.fulfill({ json: { code: 200, data: withFaces } }),
  );
  // Runs before the page's own scripts on each load, so the app meets only the counting decode.
  // The original is called with the same element and its promise handed on.
  await page.addInitScript(() => {
    const { decode } = HTMLImageElement.prototype;
    const counter = Object.assign(window, { decoded: 0 });
    HTMLImageElement.prototype.decode = function () {
      counter.decoded++;
      return decode.call(this);
    };
  });
  const decoded = () => page.evaluate(() => (window as never as { decoded: number }).decoded);
  await signIn(page, service);
  await page.waitForTimeout(10_000);

  // The faces decoded during the start are in this number already, so the difference covers just
  // what follows the message.
  const before = await decoded();
  const asked = page.waitForResponse('**/api/im/friend/list');
  await service.say('demo2', 1, '到了吗');
  await asked;
  await page.waitForTimeout(5000);
  report('pictures decoded for a message', (await decoded()) - before, 20, '');
});
