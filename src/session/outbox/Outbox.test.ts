/*
 * Follows messages from the post to the frames on a fake link, within a whole signed-in test
 * session. Replies to requests are set by path, time moves only when a test advances the clock,
 * and an answer over the link has to be pushed by hand. What a test checks is the frames sent, the
 * messages that the outbox still holds, the files kept on the device and the outcome that the
 * poster gets. Each test begins with a new session, so none inherits messages or replies.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { sleep } from '@/base';
import { HttpFailure, localFile } from '@/platform';
import { type Data, TestSession } from '../testing';
import type { PostFiles, PostTarget } from './Post';

let app: TestSession;
const peer: PostTarget = { peerUid: 5 };
const group: PostTarget = { groupId: 'g' };
const file = (name: string) => localFile(new Blob([name]), name);

beforeEach(async () => {
  app = new TestSession();
  // Person 5 has to be a friend, or texts to them would fail as they do for stranger 9 further
  // down.
  app.replies['/api/im/friend/list'] = () => [{ id: 5, relation: 'friend' }];
  await app.signIn();
});

/**
 * Reads the newest link alone: after a change of account, what the earlier link carried no longer
 * shows here.
 */
const sent = (): Data[] =>
  app.sockets.last.sent
    .map((frame) => JSON.parse(frame))
    .filter(({ type }) => type === 'chat.send')
    .map(({ data }) => data);
/** Lets time go by until something holds. Files are read outside of the test's time. */
async function passUntil(isSo: () => boolean): Promise<void> {
  // Each try moves the test's clock by 50 ms, then lets a real millisecond pass in which file
  // reads can finish. It gives up after four real seconds.
  await vi.waitFor(
    async () => {
      await app.clock.advance(50);
      expect(isSo()).toBe(true);
    },
    { timeout: 4000, interval: 1 },
  );
}
const isSent = () => sent().length > 0;
const uploaded = (kind: string) => app.calls(`/api/upload/${kind}`).length;

describe('what goes over the link', () => {
  // The last column is the exact address part of the frame. A null there has to be sent as null,
  // since toEqual overlooks a missing key only where the other side is undefined.
  it.each<[string, PostTarget, string, object, object]>([
    ['a text', peer, 'text', { text: 'hi' }, { to_uid: 5 }],
    ['a group text', group, 'text', { text: 'hi' }, { group_id: 'g' }],
    [
      'a note to oneself',
      { peerUid: 1, conversationId: 'fh_1' },
      'text',
      {},
      { to_uid: 1, conversation_id: 'fh_1' },
    ],
    ['a sticker', peer, 'image', { url: 'u' }, { to_uid: 5, group_id: null }],
    ['a record', group, 'chat_history', { items: [] }, { to_uid: null, group_id: 'g' }],
  ])('%s', async (_what, target, msgType, content, to) => {
    const { clientMsgId } = app.outbox.post(target, msgType, content as never);
    await app.clock.advance(0);
    expect(sent()).toEqual([{ ...to, msg_type: msgType, content, client_msg_id: clientMsgId }]);
  });

  // The reason for a failure is stored inside the content, so a forwarded copy would otherwise
  // carry it to the new recipient.
  it('a failed text that goes on to somebody else, without its failure', async () => {
    app.outbox.post(group, 'text', { text: 'a', failed_because: '你已被对方拉黑' });
    await app.clock.advance(0);
    expect(sent()[0]?.content).toEqual({ text: 'a' });
  });

  it('loses nothing of a long batch, and no two ids are alike', async () => {
    const texts = Array.from({ length: 120 }, (_, index) => `${index}`);
    // All 120 are posted without the clock moving, so the time alone can't keep their ids apart.
    const ids = texts.map((text) => app.outbox.post(peer, 'text', { text }).clientMsgId);
    expect(new Set(ids).size).toBe(120);
    // Nothing answers these texts. Thirty seconds stay below the 40 after which LinkLine counts a
    // message as missed, so no text is due to go out twice.
    await app.clock.advance(30_000);
    expect(sent().map(({ content }) => (content as { text: string }).text)).toEqual(texts);
  });
});

describe('files', () => {
  // The last column is the whole content expected in the frame. A file keeps its name from the
  // device, while voice and video take the service's "n". The size of a video is that of its
  // thumb, because only the image upload answers with 4 by 3.
  const kinds: [string, string, PostFiles, Data, Data][] = [
    [
      'voice',
      'voice',
      { main: file('voice_1.m4a') },
      { duration: 3 },
      { url: '/u/1', path: 'p/1', name: 'n', size: 9, duration: 3 },
    ],
    [
      'file',
      'file',
      { main: file('报告.pdf') },
      {},
      { url: '/u/1', path: 'p/1', name: '报告.pdf', size: 9, ext: null },
    ],
    [
      'video',
      'video',
      { main: file('v.mp4'), thumb: file('t.gif') },
      { duration: 7 },
      { url: '/u/1', path: 'p/1', name: 'n', size: 9, duration: 7, width: 4, height: 3, thumb: '/u/1' },
    ],
  ];

  it.each(kinds)(
    '%s: uploaded, then sent with what the service says of it',
    async (msgType, _k, files, content, full) => {
      // A video needs two of these replies, one for itself and one for its thumb.
      for (const kind of ['voice', 'file', 'video', 'image'])
        app.replies[`/api/upload/${kind}`] = () => ({
          url: '/u/1',
          path: 'p/1',
          name: 'n',
          size: 9,
          ...(kind === 'image' && { width: 4, height: 3 }),
        });
      const posted = app.outbox.post(peer, msgType, content as never, files);
      await app.clock.advance(0);
      // The message is listed before its upload has ended, so the user sees it at once.
      expect(app.outbox.messagesOf('p_1_5')).toHaveLength(1);
      await passUntil(isSent);
      expect(sent()[0]?.content).toEqual(full);
      // Sends the frame back as the service would. The client id in it is what ties the answer to
      // the waiting post.
      const data = { ...sent()[0], msg_id: 'm1', from_uid: 1, conversation_id: 'p_1_5' };
      await app.push('chat.sent', data);
      expect((await posted.outcome).message?.msgId).toBe('m1');
      // The copy on the device is needed only until the answer, and has to be gone after it.
      expect(await app.files.keys()).toEqual([]);
    },
  );

  it.each([
    ['beside the smaller copy', '/u/2', { origin_url: expect.stringMatching(/\/u\/2$/), origin_size: 7 }],
    ['nowhere when the service stored the same file', '/u/1', {}],
  ])('the original of a picture goes %s', async (_where, second, origin) => {
    // The two uploads take these addresses in turn. When both are "/u/1", the original adds
    // nothing, and its fields have to be left out.
    const addresses = ['/u/1', second];
    app.replies['/api/upload/image'] = () => ({ url: addresses.shift(), size: 7 });
    const main = file('a.webp');
    // The picture is 4000 by 3000, and the copy that is sent has a longest side of 1280: 3000 ×
    // 1280 / 4000 gives the height of 960.
    app.codec.add(main.blob, 4000, 3000);
    const { clientMsgId } = app.outbox.post(peer, 'image', {}, { main, origin: main }, { index: 4 });
    // The 4 after the sixteen digits is the index given with the post.
    expect(clientMsgId).toMatch(/^c_img_\d{16}_4_\d+$/);
    expect(await app.files.keys()).toHaveLength(1);
    await passUntil(isSent);
    const { content } = sent()[0]!;
    expect(content).toMatchObject({ name: 'image.jpg', width: 1280, height: 960, ...origin });
    // toMatchObject lets extra fields pass, so an origin_url that shouldn't be there would only be
    // noticed here.
    expect('origin_url' in (content as Data)).toBe('origin_url' in origin);
  });

  it('waits without the network and goes on by itself, behind which texts don’t queue', async () => {
    app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
    // Only requests fail now; the link still works, which is why the text can go out ahead of the
    // file.
    app.isOffline = true;
    app.outbox.post(peer, 'file', {}, { main: file('a.pdf') });
    app.outbox.post(peer, 'text', { text: 'hi' });
    await app.clock.advance(1000);
    expect(sent().map(({ msg_type }) => msg_type)).toEqual(['text']);
    app.isOffline = false;
    await passUntil(() => sent().length > 1);
    expect(sent().map(({ msg_type }) => msg_type)).toEqual(['text', 'file']);
  });

  it('a refused upload fails the message, which may be tried again', async () => {
    // A reply without an address counts as a refusal, unlike a lost network, after which the
    // upload is tried again by itself.
    app.replies['/api/upload/file'] = () => ({});
    const { clientMsgId, outcome } = app.outbox.post(peer, 'file', {}, { main: file('a.pdf') });
    await passUntil(() => app.outbox.messagesOf('p_1_5')[0]?.status === 'failed');
    expect(await outcome).toEqual({ error: '文件上传失败' });
    expect(app.outbox.messagesOf('p_1_5')[0]?.status).toBe('failed');
    app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
    app.outbox.repeat(clientMsgId);
    await passUntil(isSent);
    // The second upload belongs to the same message: its client id stays, so the repeat doesn't
    // make a new one.
    expect([uploaded('file'), sent()]).toMatchObject([2, [{ client_msg_id: clientMsgId }]]);
  });

  it('one that is deleted while the device is still keeping it never goes out', async () => {
    app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
    // Bound before the spy is set, since the slowed version has to call the real method and not
    // itself.
    const put = app.files.put.bind(app.files);
    vi.spyOn(app.files, 'put').mockImplementation((...entry) =>
      sleep(app.clock, 500).then(() => put(...entry)),
    );
    const deleted = app.outbox.post(peer, 'file', {}, { main: file('a.pdf') });
    // The write is still under way here. When it ends after 500 ms, the entry has to be removed
    // again, or the deleted message would stay on the device.
    app.outbox.withdraw([deleted.clientMsgId]);
    await app.clock.advance(500);
    expect([app.outbox.messagesOf('p_1_5'), await app.files.keys()]).toEqual([[], []]);
    const { clientMsgId } = app.outbox.post(peer, 'file', {}, { main: file('b.pdf') });
    await passUntil(isSent);
    // One upload in all, that of the second file, shows that the deleted one was never started.
    expect([uploaded('file'), sent()]).toMatchObject([1, [{ client_msg_id: clientMsgId }]]);
  });

  it('an account change ends the uploads of the one, and those of the other start at once', async () => {
    const kept: (() => void)[] = [];
    app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
    app.held.set('/api/upload/file', kept);
    for (const name of ['a', 'b', 'c', 'd']) app.outbox.post(peer, 'file', {}, { main: file(name) });
    // Three of the four uploads run at once; the fourth waits for a free place.
    await passUntil(() => uploaded('file') === 3);
    await app.controller.logout();
    app.outbox.leave();
    expect(app.calls('/api/upload/file').every(({ signal }) => signal?.aborted)).toBe(true);
    // From here on uploads are answered at once, while the three old ones stay held in the list.
    app.held.clear();
    app.replies['/api/login/check'] = () => ({ id: 2, token: 'token-2' });
    void app.controller.login('user2', 'secret');
    await app.clock.advance(100);
    app.sockets.last.open();
    // The old uploads end only now, under the new account. Their late answers must neither send
    // anything nor take places from the new user's upload.
    for (const letGo of kept) letGo();
    const { clientMsgId } = app.outbox.post(peer, 'file', {}, { main: file('mine') });
    await passUntil(isSent);
    expect(sent()).toMatchObject([{ client_msg_id: clientMsgId }]);
  });
});

describe('a message by request', () => {
  const post = () => app.outbox.post(peer, 'location', { lat: 1, lng: 2 }, {}, { isRequest: true });

  it('gives the stored message to everybody who listens', async () => {
    app.replies['/api/im/chat/send'] = () => ({ msg_id: 'm1', from_uid: 1, conversation_id: 'p_1_5' });
    const { clientMsgId, outcome } = post();
    expect((await outcome).message).toMatchObject({ msgId: 'm1', clientMsgId });
    await app.clock.advance(100);
    expect(app.messages.loadSync('p_1_5')[0]?.msgId).toBe('m1');
    // The answer to the request settles the message, so sending it over the link too would deliver
    // it twice.
    expect(sent()).toEqual([]);
  });

  it('disappears when the service refuses it', async () => {
    // The refusal comes with HTTP status 200; it is the code in the body that makes it one.
    app.transport.next({ status: 200, contentType: 'application/json', text: '{"code":400,"msg":"不行"}' });
    const events: string[] = [];
    app.outbox.listen((event) => events.push(event));
    expect(await post().outcome).toEqual({ error: '不行' });
    // Unlike a refused upload, this message isn't kept as failed but leaves the list.
    expect([events, app.outbox.messagesOf('p_1_5')]).toEqual([['added', 'gone'], []]);
  });

  it('takes the link when the service can’t be asked', async () => {
    app.isOffline = true;
    const { clientMsgId } = post();
    await app.clock.advance(100);
    expect(sent()).toMatchObject([{ client_msg_id: clientMsgId, msg_type: 'location' }]);
  });

  it('doesn’t overtake one that had to take the link', async () => {
    app.replies['/api/im/chat/send'] = () => {
      // Only the first request fails. Later ones would succeed and could arrive before the first
      // message, so all three have to take the link, in the order of posting.
      app.replies['/api/im/chat/send'] = () => ({ msg_id: 'm1', from_uid: 1, conversation_id: 'p_1_5' });
      throw new HttpFailure('connection');
    };
    const posted = [post(), post(), post()];
    await app.clock.advance(1000);
    expect(sent().map(({ client_msg_id }) => client_msg_id)).toEqual(posted.map((one) => one.clientMsgId));
  });
});

test('whoever may not write learns why, and only a text stays to wait for friendship', async () => {
  app.replies['/api/im/group/info'] = () => ({});
  // A group that mutes everybody, with the user as a plain member, is enough for the outbox to
  // refuse before anything is sent.
  await app.groups.save(
    (await import('@/service')).GroupInfo.fromJson({
      group_id: 'g',
      manage: { mute_all: true },
      role: 'member',
    }),
  );
  expect(await app.outbox.post(group, 'text', { text: 'a' }).outcome).toEqual({
    error: '你已被禁言，无法发送消息',
  });
  const stranger: PostTarget = { peerUid: 9 };
  // Both types fail with the same reason, but only the text is still listed afterwards, as failed;
  // the image is dropped.
  for (const type of ['image', 'text'])
    expect((await app.outbox.post(stranger, type, { text: 'a' }).outcome).error).toContain('朋友验证');
  await app.clock.advance(100);
  expect(app.outbox.messagesOf('p_1_9').map(({ msgType, status }) => [msgType, status])).toEqual([
    ['text', 'failed'],
  ]);
  expect(sent()).toEqual([]);
});

it('repeats under a given id what it holds already, and knows the answer', async () => {
  // Holds the first upload back, so that the second post meets a message that is still waiting.
  app.isOffline = true;
  const post = () => app.outbox.post(peer, 'file', {}, { main: file('a.pdf') }, { clientMsgId: 'c_mine' });
  post();
  await app.clock.advance(0);
  const { outcome } = post();
  expect(app.outbox.messagesOf('p_1_5')).toHaveLength(1);
  app.isOffline = false;
  app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  await passUntil(isSent);
  // Two posts under one id give one frame, and the answer to it also settles the outcome of the
  // second post.
  expect(sent()).toHaveLength(1);
  await app.push('chat.sent', { ...sent()[0], msg_id: 'm1', from_uid: 1, conversation_id: 'p_1_5' });
  expect((await outcome).message?.msgId).toBe('m1');
});
