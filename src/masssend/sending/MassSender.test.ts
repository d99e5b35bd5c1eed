import { beforeEach, describe, expect, it } from 'vitest';
import { HttpFailure, type HttpReply, type HttpRequest, localFile } from '@/platform';
import { jsonReply } from '@/platform/testing';
import { endSession, pathOf, TestSession } from '@/session/testing';
import { MassSendStore } from '../MassSendStore';
import { MassSender, type NewItem } from './MassSender';
import { decodeRecord } from './MassSendRecord';

type Body = Record<string, unknown> & { client_msg_id: string; content: object };

const text = (id: string): NewItem => ({ id, msgType: 'text', content: { text: id }, preview: id });
const pdf = (): NewItem => ({
  id: 'f',
  msgType: 'file',
  content: {},
  preview: '[文件]',
  file: localFile(new Blob(['x']), '通知.pdf'),
});
const friends = [5, 6, 7].map((peerUid) => ({ peerUid, name: `友${peerUid}` }));

let app: TestSession;
let store: MassSendStore;
let sender: MassSender;
/** What the service was asked to send, repetitions included. */
let asked: Body[];
/** Why the service takes a message not. */
let refusal: (body: Body) => string | undefined;
/** The answer to every upload, in place of the usual one. */
let uploadReply: (() => HttpReply) | undefined;

beforeEach(async () => {
  app = new TestSession();
  asked = [];
  refusal = () => undefined;
  uploadReply = undefined;
  app.replies['/api/im/friend/list'] = () => friends.map(({ peerUid: id }) => ({ id, relation: 'friend' }));
  app.replies['/api/im/chat/send'] = (request) => {
    const body = JSON.parse(String(request.body)) as Body;
    asked.push(body);
    return { msg_id: `m_${body.client_msg_id}`, from_uid: 1, conversation_id: `p_1_${body.to_uid}` };
  };
  const answer = app.transport.otherwise as (request: HttpRequest) => HttpReply;
  app.transport.otherwise = (request) => {
    if (uploadReply && !app.isOffline && pathOf(request) === '/api/upload/file') return uploadReply();
    const isSend = pathOf(request) === '/api/im/chat/send';
    const msg = isSend && refusal(JSON.parse(String(request.body)));
    return msg ? jsonReply({ code: 400, msg }) : answer(request);
  };
  await app.signIn();
  startPage();
});

/** As after a reload: only what is on the device is known. */
function startPage(): void {
  ({ store, sender } = openSender(app));
}

function openSender(tab: TestSession) {
  const { preferences, files, outbox, im, tabs, clock } = tab;
  const myUid = () => tab.controller.myUid;
  const store = new MassSendStore(preferences, tabs, myUid);
  const sender = new MassSender({ clock, preferences, tabs, files, store, outbox, im, myUid });
  store.goOn = () => void sender.run();
  return { store, sender };
}

const record = (at = 0) => decodeRecord(store.state.records[at]!)!;
const sentTo = () =>
  asked.map(({ to_uid, group_id, content }) => [to_uid ?? group_id, Object.values(content)[0]]);

it('sends the whole set to one after another, at its pace', async () => {
  await store.ensureLoaded();
  void sender.send([text('a'), text('b')], friends);
  await app.clock.advance(500);
  expect(sentTo()).toEqual([
    [5, 'a'],
    [5, 'b'],
  ]);
  expect(record().todo).toHaveLength(6);
  await app.clock.advance(5000);
  expect(sentTo().slice(2)).toEqual([6, 7].flatMap((uid) => ['a', 'b'].map((word) => [uid, word])));
  expect(record()).toMatchObject({ todo: undefined, failures: [] });
  expect(store.listPreview).toBe('a b');
});

it('goes on after a reload, and repeats what had no answer under the same id', async () => {
  await store.ensureLoaded();
  void sender.send([text('a')], friends);
  await app.clock.advance(100);
  app.held.set('/api/im/chat/send', []);
  await app.clock.advance(400);
  endSession('switch');
  app.outbox.leave();
  for (const letGo of app.held.get('/api/im/chat/send')!) letGo();
  app.held.clear();
  await app.clock.advance(2000);
  const uids = () => [...new Set(sentTo().map(([uid]) => uid))];
  expect(uids(), 'the batch has ended with its session').toEqual([5, 6]);

  startPage();
  await store.ensureLoaded();
  await app.clock.advance(5000);
  expect(uids()).toEqual([5, 6, 7]);
  expect(new Set(asked.map(({ client_msg_id }) => client_msg_id)).size).toBe(3);
  expect(record()).toMatchObject({ todo: undefined, failures: [] });
});

it('uploads a file once for all, when the service can be reached again', async () => {
  await store.ensureLoaded();
  app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  app.isOffline = true;
  void sender.send([pdf()], friends);
  await app.clock.advance(1000);
  startPage();
  endSession('switch');
  app.isOffline = false;
  await store.ensureLoaded();
  await app.clock.advance(20_000);
  expect(app.calls('/api/upload/file').length - 1, 'one of them offline').toBe(1);
  expect(asked.map(({ content }) => content)).toEqual(
    friends.map(() => expect.objectContaining({ url: '/u/1' })),
  );
  expect(await app.files.keys()).toEqual([]);
});

it('asks ever more rarely without a network, and goes on at once with it', async () => {
  await store.ensureLoaded();
  app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  app.isOffline = true;
  app.sockets.last.drop();
  void sender.send([pdf()], friends);
  const tries = () => app.calls('/api/upload/file').length;
  await app.clock.advance(3600_000);
  expect(tries()).toBeLessThan(70);
  const before = tries();
  app.isOffline = false;
  app.sockets.last.open();
  await app.clock.advance(10);
  expect(tries() - before).toBe(1);
  await app.clock.advance(5000);
  expect(record()).toMatchObject({ todo: undefined, failures: [] });
});

it.each<[string, number, () => HttpReply]>([
  [
    'never gets an answer while all else does',
    8,
    () => {
      throw new HttpFailure('connection');
    },
  ],
  ['always meets a 500', 3, () => ({ status: 500, contentType: 'text/html', text: '' })],
  ['is refused', 1, () => jsonReply({ code: 400, msg: '不行' })],
])('gives up a file that %s after %i tries, and sends what follows', async (_what, tries, reply) => {
  await store.ensureLoaded();
  uploadReply = reply;
  void sender.send([pdf(), text('a')], friends);
  for (let minute = 0; minute < 10; minute++) {
    await app.clock.advance(60_000);
    await app.push('pong', {});
  }
  expect(app.calls('/api/upload/file')).toHaveLength(tries);
  expect(record()).toMatchObject({ todo: undefined, failures: [{ at: 0 }, { at: 2 }, { at: 4 }] });
  expect(sentTo()).toEqual(friends.map(({ peerUid }) => [peerUid, 'a']));
});

it('uploads a file again at which the service has failed', async () => {
  await store.ensureLoaded();
  app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  app.transport.next({ status: 502, contentType: 'text/html', text: '' });
  void sender.send([pdf()], friends);
  await app.clock.advance(10_000);
  expect(sentTo()).toHaveLength(3);
  expect(record()).toMatchObject({ todo: undefined, failures: [] });
});

it('keeps a file while the service restarts behind a proxy', async () => {
  await store.ensureLoaded();
  app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  uploadReply = () => ({ status: 502, contentType: 'text/html', text: '' });
  app.isOffline = true;
  app.sockets.last.drop();
  void sender.send([pdf()], friends);
  await app.clock.advance(3600_000);
  app.isOffline = false;
  await app.clock.advance(120_000);
  uploadReply = undefined;
  app.sockets.last.open();
  await app.clock.advance(10_000);
  expect(sentTo()).toHaveLength(3);
});

it('tells what didn’t arrive, and repeats that alone', async () => {
  await store.ensureLoaded();
  refusal = ({ to_uid }) => (to_uid === 6 ? '不行' : undefined);
  void sender.send([text('a'), text('b')], friends);
  await app.clock.advance(5000);
  expect(record().failures).toEqual([
    { at: 2, error: '不行' },
    { at: 3, error: '不行' },
  ]);
  asked = [];
  refusal = () => undefined;
  void sender.repeat(record());
  await app.clock.advance(5000);
  expect(sentTo()).toEqual([
    [6, 'a'],
    [6, 'b'],
  ]);
  expect(record().failures).toEqual([]);
});

it('repeats no message that its user has deleted on its way', async () => {
  await store.ensureLoaded();
  app.held.set('/api/im/chat/send', []);
  void sender.send([text('a')], friends.slice(0, 1));
  await app.clock.advance(100);
  const waiting = app.outbox.messagesOf('p_1_5').map(({ clientMsgId }) => clientMsgId);
  expect(app.outbox.withdraw(waiting)).toHaveLength(1);
  await app.clock.advance(1000);
  expect(record()).toMatchObject({ todo: undefined, failures: [] });
});

it('sends a card as a text where the service knows no cards', async () => {
  await store.ensureLoaded();
  refusal = ({ msg_type }) => (msg_type === 'user_card' ? 'unsupported msg_type user_card' : undefined);
  const content = { user_id: 9, nickname: '阿九' };
  void sender.send([{ id: 'c', msgType: 'user_card', content, preview: '' }], [{ groupId: 'g', name: '群' }]);
  await app.clock.advance(1000);
  expect(asked).toMatchObject([{ group_id: 'g', msg_type: 'text', content: { text: '[名片]阿九' } }]);
  expect(record().failures).toEqual([]);
});

describe('beside another tab', () => {
  let other: TestSession;
  let beside: ReturnType<typeof openSender>;

  beforeEach(async () => {
    other = new TestSession(app.tabs.openAnother(), app.files);
    Object.assign(other.replies, app.replies);
    await other.signIn();
    beside = openSender(other);
    await Promise.all([store.ensureLoaded(), beside.store.ensureLoaded()]);
  });

  async function pass(ms: number, tabs = [app, other]): Promise<void> {
    for (let passed = 0; passed < ms; passed += 50) {
      for (const tab of tabs) await tab.clock.advance(50);
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
  /** What the next start finds, whichever tab was the last to write. */
  const stored = async () => {
    const histories = [app, other].map(({ preferences }) =>
      openSender(Object.assign({}, app, { preferences })),
    );
    await Promise.all(histories.map(({ store }) => store.ensureLoaded()));
    return histories.map(({ store }) =>
      store.state.records.map(({ preview, todo }) => `${preview}${todo ? '…' : ''}`).sort(),
    );
  };

  it('neither history loses what the other sends, and one tab sends it all', async () => {
    other.replies['/api/upload/file'] = app.replies['/api/upload/file'] = () => ({ url: '/u/1' });
    void sender.send([text('a')], friends);
    void beside.sender.send([text('b'), pdf()], friends);
    await pass(10_000);
    expect(await stored()).toEqual([
      ['a', 'b [文件]'],
      ['a', 'b [文件]'],
    ]);
    expect(sentTo()).toHaveLength(9);
    expect(other.calls('/api/im/chat/send')).toEqual([]);
    expect(app.calls('/api/upload/file')).toHaveLength(1);
  });

  it('one goes on where the other was closed', async () => {
    void sender.send([text('a'), text('b')], friends);
    await pass(700);
    const before = sentTo().length;
    expect(beside.sender.doneOf(record().id)).toBe(before);
    app.tabs.close();
    await pass(5000, [other]);
    expect(new Set(asked.map(({ client_msg_id }) => client_msg_id)).size).toBe(6);
    expect(other.calls('/api/im/chat/send')).toHaveLength(6 - before);
    expect((await stored())[1]).toEqual(['a b']);
  });
});
