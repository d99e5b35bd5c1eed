import { beforeEach, expect, it } from 'vitest';
import { HttpFailure, type HttpReply, type HttpRequest, localFile } from '@/platform';
import { jsonReply } from '@/platform/testing';
import { type Data, pathOf, TestSession } from '../testing';
import type { PostTarget } from './Post';

/**
 * What the first in each queue can do to those behind it. Everybody else's messages arrive within five seconds, each
 * once and in their order, whatever becomes of the first.
 */
type Queue = 'link' | 'upload' | 'request';
interface Trouble {
  /** The answer to the first one's request. */
  answer?: () => HttpReply | Promise<HttpReply>;
  /** What the service does with the first one's frame, in place of storing it. */
  frame?: (clientMsgId: string) => void;
  /** Before anything is posted. */
  before?: () => void;
  text?: string;
  file?: Blob;
}

let app: TestSession;
let first = '';
let trouble: Trouble;
/** As the service stores them: by client id, each once. */
let stored: Map<string, Data>;
let answered: number;

const peer: PostTarget = { peerUid: 5 };
const group: PostTarget = { groupId: 'g' };
const never = () => new Promise<HttpReply>(() => {});
const reply = (status: number) => () => ({ status, contentType: 'text/html', text: '<html>' });
const unreadable = Object.assign(new Blob(['x']), {
  slice: () => ({ arrayBuffer: () => Promise.reject(new Error('NotReadableError')) }),
});
const failing = () => Promise.reject(new Error('QuotaExceededError'));

function store(message: Data): Data {
  const id = String(message.client_msg_id);
  const known = stored.get(id);
  if (known) return known;
  const conversationId = message.group_id ? `g_${message.group_id}` : 'p_1_5';
  const data = { ...message, msg_id: `m${stored.size}`, from_uid: 1, conversation_id: conversationId };
  stored.set(id, data);
  return data;
}

beforeEach(async () => {
  app = new TestSession();
  stored = new Map();
  answered = 0;
  first = '';
  app.replies['/api/im/friend/list'] = () => [{ id: 5, relation: 'friend' }];
  await app.signIn();
  const others = app.transport.otherwise as (request: HttpRequest) => HttpReply | Promise<HttpReply>;
  app.transport.otherwise = async (request) => {
    const { body } = request;
    const isFirst =
      body instanceof FormData
        ? (body.get('file') as File).name === 'first'
        : first !== '' && body?.includes(first) === true;
    if (isFirst && trouble.answer) return trouble.answer();
    if (body instanceof FormData) return jsonReply({ code: 200, data: { url: '/u/1' } });
    if (pathOf(request) !== '/api/im/chat/send') return others(request);
    return jsonReply({ code: 200, data: store(JSON.parse(String(body))) });
  };
});

/** The service answers what comes over the link, and sockets that the app opens come up. */
async function pass(ms: number, stepMs = 50): Promise<void> {
  for (let atMs = 0; atMs < ms; atMs += stepMs) {
    await app.clock.advance(stepMs);
    // Files are read outside of the test's time.
    await new Promise((resolve) => setTimeout(resolve));
    const socket = app.sockets.last;
    if (!socket.isOpen && !socket.isClosed) {
      socket.open();
      answered = 0;
    }
    while (answered < socket.sent.length && !socket.isClosed) {
      const { type, data } = JSON.parse(socket.sent[answered++]!);
      if (type === 'ping') socket.receive({ type: 'pong' });
      if (type !== 'chat.send') continue;
      if (data.client_msg_id === first && trouble.frame) trouble.frame(first);
      else socket.receive({ type: 'chat.sent', data: store(data) });
    }
  }
}

const posts: Record<Queue, (target: PostTarget, text: string) => string> = {
  link: (target, text) => app.outbox.post(target, 'text', { text }).clientMsgId,
  request: (target, text) =>
    app.outbox.post(target, 'location', { text, lat: 1 }, {}, { isRequest: true }).clientMsgId,
  upload: (target, text) => {
    const blob = (text === 'first' && trouble.file) || new Blob([text]);
    return app.outbox.post(target, 'file', { text }, { main: localFile(blob, text) }).clientMsgId;
  },
};

const refuses = (text: string) => (id: string) =>
  app.sockets.last.receive({
    type: 'sys',
    code: 400,
    msg: text,
    data: { event: 'chat_send_failed', client_msg_id: id },
  });
const large = Object.defineProperty(new Blob(['x']), 'size', { value: 230 * 1024 * 1024 });
const fullDisk = () => {
  app.preferences.write = failing;
  const { put } = app.files;
  app.files.put = (key, content) => put.call(app.files, key, content).then(failing);
};
const cut = () => app.sockets.last.drop();

const failed = (text: string) => `failed: ${text}`;
it.each<[Queue, string, Trouble, soon: string, later?: string]>([
  ['link', 'is too large', { text: '字'.repeat(360_000) }, failed('消息内容过长')],
  ['link', 'is refused', { frame: refuses('发言太频繁') }, failed('发言太频繁')],
  ['link', 'ends the link each time', { frame: cut }, 'sending', failed('发送失败')],
  ['link', 'gets no answer', { frame: () => {} }, 'sending', failed('发送失败')],
  ['link', 'gets rubbish', { frame: () => app.sockets.last.receive('{') }, 'sending', failed('发送失败')],
  ['link', 'meets a full disk', { before: fullDisk }, 'sent'],
  ['upload', 'is too large', { file: large }, failed('文件过大')],
  ['upload', 'is too large for a proxy', { answer: reply(413) }, failed('文件过大')],
  ['upload', 'is refused', { answer: () => jsonReply({ code: 413, msg: '不行' }) }, failed('不行')],
  ['upload', 'meets a 429', { answer: reply(429) }, 'sending', failed('服务器返回异常状态 429')],
  ['upload', 'meets a 500', { answer: reply(500) }, 'sending', failed('服务器返回异常状态 500')],
  ['upload', 'gets rubbish', { answer: reply(200) }, 'sending', failed('网络异常')],
  ['upload', 'gets no answer', { answer: never }, 'sending', 'sending'],
  [
    'upload',
    'ends the connection',
    { answer: () => Promise.reject(new HttpFailure('connection')) },
    'sending',
    failed('网络异常'),
  ],
  ['upload', 'can’t be read', { file: unreadable }, failed('文件不存在，请重新选择')],
  ['upload', 'meets a full disk', { before: fullDisk }, 'sent'],
  ['request', 'is refused', { answer: () => jsonReply({ code: 413, msg: '内容过长' }) }, 'gone'],
  ['request', 'meets a 429', { answer: reply(429) }, 'sent'],
  ['request', 'meets a 500', { answer: reply(500) }, 'sent'],
  ['request', 'gets rubbish', { answer: reply(200) }, 'sent'],
  ['request', 'gets no answer', { answer: never }, 'sent'],
  ['request', 'meets a full disk', { before: fullDisk }, 'sent'],
])('%s: the first %s', async (queue, _what, its, soon, later = soon) => {
  trouble = its;
  its.before?.();
  const fate = () => {
    const left = app.outbox.messagesOf('p_1_5').find(({ clientMsgId }) => clientMsgId === first);
    if (left) return left.status === 'failed' ? failed(String(left.content.failed_because)) : left.status;
    return stored.has(first) ? 'sent' : 'gone';
  };
  first = posts[queue](peer, its.text ?? 'first');
  const behind = (Object.keys(posts) as Queue[]).flatMap((kind) =>
    [peer, group, peer].map((target, at) => posts[kind](target, `${kind} ${at}`)),
  );
  await pass(5000);
  const arrived = [...stored.keys()].filter((id) => id !== first);
  expect(arrived.toSorted()).toEqual(behind.toSorted());
  const inQueue = (ids: string[]) => ids.filter((id) => behind.indexOf(id) < 3);
  expect(inQueue(arrived)).toEqual(inQueue(behind));
  expect(fate()).toBe(soon);
  if (later === soon) return;
  await pass(600_000, 1000);
  expect(fate()).toBe(later);
  trouble = {};
  app.outbox.repeat(first);
  await pass(5000);
  expect(fate()).toBe('sent');
});

it.each<Queue>(['link', 'upload', 'request'])(
  '%s: a refused login ends the session, and the next one sends all',
  async (queue) => {
    const isRefused = {
      frame: () => app.sockets.last.receive({ type: 'sys', data: { event: 'auth_failed' } }),
    };
    trouble = { ...isRefused, answer: () => jsonReply({ code: 332, msg: '登录已过期' }) };
    const ids = ['first', 'second'].map((text) => posts[queue](peer, text));
    first = ids[0]!;
    await pass(500);
    expect(app.controller.myUid).toBe(0);
    trouble = {};
    await app.signIn();
    answered = 0;
    await pass(5000);
    expect([...stored.keys()].toSorted()).toEqual(ids);
    expect(app.outbox.messagesOf('p_1_5')).toEqual([]);
  },
);
