import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { HttpFailure, type HttpReply, type HttpRequest } from '@/platform';
import {
  FakeHostBridge,
  FakeImageCodec,
  FakeLifecycle,
  FakeSockets,
  FakeTransport,
  jsonReply,
  MemoryDatabases,
  MemoryPreferences,
} from '@/platform/testing';
import { ApiClient, AuthService, ChatImagePrepare, createImApi, SavedAccount, TokenStorage } from '@/service';
import { ChatHiddenStore } from './ChatHiddenStore';
import { ChatMessageCache } from './ChatMessageCache';
import { DomainBlacklistStore } from './DomainBlacklistStore';
import { FeatureFlags } from './FeatureFlags';
import { HomeSnapshotCache } from './HomeSnapshotCache';
import { HotPatchStore } from './HotPatchStore';
import { ImClient } from './ImClient';
import { ImKeepAlive } from './ImKeepAlive';
import { PcSessionStore } from './PcSessionStore';
import { PendingRecalls } from './PendingRecalls';
import { PushClient } from './PushClient';
import { SessionController } from './SessionController';
import { sessionSlots } from './sessionSlots';

type Data = Record<string, unknown>;

const time = (minute: number) => `2026-05-06T12:${String(minute).padStart(2, '0')}:00.000Z`;
const row = (id: string, minute: number, more: Data = {}) => ({
  conversation_id: id,
  chat_type: id.startsWith('g_') ? 'group' : 'private',
  title: id,
  last_msg: { preview: `preview of ${id}`, from_uid: 5 },
  updated_at: time(minute),
  ...more,
});
const message = (id: string, conversationId: string, minute: number, more: Data = {}) => ({
  msg_id: id,
  from_uid: 5,
  conversation_id: conversationId,
  chat_type: conversationId.startsWith('g_') ? 'group' : 'private',
  msg_type: 'text',
  content: { text: `text of ${id}` },
  created_at: time(minute),
  ...more,
});

let clock: FakeClock;
let sockets: FakeSockets;
let transport: FakeTransport;
let tokenStorage: TokenStorage;
let messages: ChatMessageCache;
let controller: SessionController;
let isOffline: boolean;
/** What the service has for each user, by the token "token-<id>". */
let rowsOf: Record<string, unknown[]>;
let revoked: Set<string>;
/** Replies of these paths wait until they are let go. */
let held: Map<string, (() => void)[]>;

const pathOf = (request: HttpRequest) => new URL(request.url).pathname;
const calls = (path: string) => transport.requests.filter((request) => pathOf(request) === path);

function answer(request: HttpRequest): HttpReply | Promise<HttpReply> {
  if (isOffline) throw new HttpFailure('connection');
  const token = request.headers.token ?? '';
  const path = pathOf(request);
  const reply = () => {
    if (revoked.has(token)) return jsonReply({ code: 332, msg: 'token 已失效' });
    const uid = Number(token.split('-')[1] ?? 0);
    const data: Data = {
      '/api/login/check': { id: 1, token: 'token-1' },
      '/api/user/info': { nickname: `用户${uid}`, username: `user${uid}` },
      '/api/im/conversation/list': rowsOf[token] ?? [],
      '/api/im/conversation/open': row(`fh_${uid}`, 0),
    };
    return jsonReply({ code: 200, data: data[path] ?? (path.endsWith('/list') ? [] : {}) });
  };
  const waiting = held.get(path);
  return waiting ? new Promise((resolve) => waiting.push(() => resolve(reply()))) : reply();
}

beforeEach(() => {
  clock = new FakeClock(Date.parse(time(30)));
  sockets = new FakeSockets();
  transport = new FakeTransport();
  transport.otherwise = answer;
  isOffline = false;
  rowsOf = { 'token-1': [row('p_1_5', 10), row('g_7', 5, { muted: true })], 'token-2': [row('p_2_5', 10)] };
  revoked = new Set();
  held = new Map();
  Object.assign(sessionSlots, { toast: vi.fn(), alertIncoming: vi.fn() });

  const preferences = new MemoryPreferences();
  const databases = new MemoryDatabases();
  tokenStorage = new TokenStorage(preferences);
  const apiClient = new ApiClient(transport, tokenStorage);
  const api = createImApi(apiClient, new ChatImagePrepare(new FakeImageCodec()));
  const keepAlive = new ImKeepAlive(new FakeHostBridge());
  messages = new ChatMessageCache(databases, preferences, new PendingRecalls(), () => controller.myUid);
  controller = new SessionController({
    clock,
    preferences,
    api,
    apiClient,
    auth: new AuthService(apiClient, tokenStorage, clock),
    tokenStorage,
    im: new ImClient({
      clock,
      openSocket: sockets.open,
      lifecycle: new FakeLifecycle(),
      base: () => 'ws://service',
      keepAlive,
      onReturn() {},
    }),
    snapshots: new HomeSnapshotCache(databases),
    messages,
    hidden: new ChatHiddenStore(preferences),
    blockedDomains: new DomainBlacklistStore(api),
    features: new FeatureFlags(preferences, api, new HotPatchStore(preferences)),
    push: new PushClient(preferences, api),
    keepAlive,
    pcSession: new PcSessionStore(apiClient),
  });
});

async function signIn(): Promise<void> {
  await controller.bootstrap();
  void controller.login('user1', 'secret');
  await clock.advance(100);
  sockets.last.open();
  await clock.advance(5000);
}

async function push(type: string, data: Data, more: Data = {}): Promise<void> {
  sockets.last.receive({ type, data, ...more });
  await clock.advance(20);
}

const ids = () => controller.state.conversations.map((item) => item.conversationId);
const find = (id: string) => controller.findConversation(id);

describe('the session', () => {
  it('comes back from the device while the service is away', async () => {
    await signIn();
    await controller.addAnotherAccount();
    await tokenStorage.saveSession('token-1', 1, 'user1');
    isOffline = true;
    void controller.bootstrap();
    await clock.advance(100);
    expect(controller.state.bootstrapping).toBe(false);
    expect(ids()).toContain('p_1_5');
  });

  it('never shows one account what was asked for another', async () => {
    await signIn();
    held.set('/api/im/conversation/list', []);
    held.set('/api/user/info', []);
    void controller.refreshHome();
    void controller.refreshProfile();
    await settle();
    const late = [...held.values()].flat();
    held.clear();
    void controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''));
    await clock.advance(1000);
    for (const letGo of late) letGo();
    await clock.advance(5000);
    expect(ids()).toEqual(['p_2_5', 'fh_2']);
    expect(controller.state.session?.nickname).toBe('用户2');
    expect((await tokenStorage.listAccounts()).map((saved) => saved.nickname)).toEqual(['用户2', '用户1']);
  });

  it('stays as it is when the service refuses the other account', async () => {
    await signIn();
    revoked.add('token-2');
    await expect(controller.switchAccount(new SavedAccount(2, 'token-2', '', '', ''))).rejects.toThrow(
      '失效',
    );
    expect(controller.myUid).toBe(1);
    expect(sockets.last.isOpen).toBe(true);
  });

  it('ends once, however many calls are refused', async () => {
    await signIn();
    revoked.add('token-1');
    await Promise.all([controller.refreshHome(), controller.refreshPendingApplies()]);
    await clock.advance(10_000);
    expect(controller.state.session).toBeNull();
    expect(calls('/api/login/logout')).toHaveLength(1);
    expect(sessionSlots.toast).toHaveBeenCalledExactlyOnceWith('登录已过期，请重新登录', 2000);
    expect(await tokenStorage.token).toBeUndefined();
  });

  it('keeps a new sign-in that follows a slow sign-out', async () => {
    await signIn();
    held.set('/api/login/logout', []);
    void controller.logout();
    await clock.advance(10);
    void controller.login('user1', 'secret');
    await clock.advance(10_000);
    expect(controller.myUid).toBe(1);
    expect(await tokenStorage.token).toBe('token-1');
  });

  it('leaves an account saved when another one is added', async () => {
    await signIn();
    await controller.addAnotherAccount();
    expect(controller.state.session).toBeNull();
    expect(await tokenStorage.token).toBeUndefined();
    expect((await tokenStorage.listAccounts()).map((saved) => saved.token)).toEqual(['token-1']);
    expect(calls('/api/login/logout')).toHaveLength(0);
  });

  it.each([
    [{ event: 'auth_failed' }, { msg: 'bad token' }, '登录已过期，请重新登录'],
    [{ event: 'force_logout', reason: ' ' }, {}, '账号已退出登录'],
    [{ event: 'force_logout' }, {}, '账号已在其它设备退出'],
  ])('ends by the packet %j', async (data, more, reason) => {
    await signIn();
    await push('sys', data, more);
    expect(controller.state.session).toBeNull();
    expect(sessionSlots.toast).toHaveBeenCalledWith(reason, 2000);
  });
});

describe('the home lists', () => {
  it('refresh once more for all who ask while a refresh runs', async () => {
    await signIn();
    const before = calls('/api/im/conversation/list').length;
    held.set('/api/im/conversation/list', []);
    const first = controller.refreshHome();
    await settle();
    const letGo = held.get('/api/im/conversation/list') ?? [];
    held.clear();
    const others = Promise.all([1, 2, 3, 4].map(() => controller.refreshHome()));
    rowsOf['token-1'] = [row('p_1_9', 20)];
    letGo[0]?.();
    await Promise.all([first, others]);
    expect(calls('/api/im/conversation/list').length - before).toBe(2);
    expect(ids()).toEqual(['p_1_9']);
  });

  it('keep a conversation read while the service still counts its messages', async () => {
    await signIn();
    await push('chat.message', message('m1', 'p_1_5', 20));
    expect(find('p_1_5')?.unread).toBe(1);
    await controller.markConversationRead('p_1_5');
    rowsOf['token-1'] = [row('p_1_5', 20, { unread: 3 })];
    await controller.refreshHome();
    expect(find('p_1_5')?.unread).toBe(0);
  });

  it('go back to what the service says when it refuses a change', async () => {
    await signIn();
    transport.next(jsonReply({ code: 400, msg: '不行' }));
    await expect(controller.updateConversationPref('g_7', { pinned: true })).rejects.toThrow('不行');
    expect(find('g_7')?.pinned).toBe(false);
  });
});

describe('a pushed message', () => {
  const mention = (content: Data) => message('m1', 'g_7', 20, { content: { text: '@', ...content } });

  it.each([
    ['moves its row up and counts', message('m1', 'g_7', 20), { unread: 1, mentionUnread: 0 }],
    ['counts a mention in a muted group', mention({ at_uids: [1] }), { unread: 1, mentionUnread: 1 }],
    [
      'of one’s own is only shown',
      message('m1', 'g_7', 20, { from_uid: 1 }),
      { unread: 0, mentionUnread: 0 },
    ],
    [
      'for the chat alone is only shown',
      message('m1', 'g_7', 20, { msg_type: 'system', content: { event: 'red_packet_claimed' } }),
      { unread: 0, mentionUnread: 0 },
    ],
  ])('%s', async (_what, data, counts) => {
    await signIn();
    await push('chat.message', data);
    expect(ids()[0]).toBe('g_7');
    expect(find('g_7')).toMatchObject({ ...counts, updatedAt: time(20) });
  });

  it('for somebody else’s eyes leaves no trace', async () => {
    await signIn();
    await push('chat.message', message('m1', 'g_7', 20, { visible_uids: [9] }));
    expect(find('g_7')).toMatchObject({ unread: 0, preview: 'preview of g_7' });
    expect(sessionSlots.alertIncoming).not.toHaveBeenCalled();
  });

  it('that is recalled changes the row only when it is the newest', async () => {
    await signIn();
    for (const [id, minute] of [
      ['m1', 20],
      ['m2', 21],
    ] as const)
      await push('chat.message', message(id, 'p_1_5', minute));
    await push('chat.recalled', { msg_id: 'm1', conversation_id: 'p_1_5' });
    expect(find('p_1_5')).toMatchObject({ preview: 'text of m2', updatedAt: time(21) });
    expect(messages.loadSync('p_1_5').map((kept) => [kept.msgId, kept.isRecalled, kept.fromUid])).toEqual([
      ['m1', true, 5],
      ['m2', false, 5],
    ]);
    await push('chat.recall_result', { msg_id: 'm2', conversation_id: 'p_1_5' }, { code: 0 });
    expect(find('p_1_5')).toMatchObject({ preview: '[已撤回]', updatedAt: time(21) });
  });
});

it('tells listeners of a burst of packets once per frame', async () => {
  await signIn();
  const listener = vi.fn();
  controller.subscribe(listener);
  for (let i = 0; i < 50; i++)
    sockets.last.receive({ type: 'chat.message', data: message(`m${i}`, 'p_1_5', 20) });
  expect(listener).toHaveBeenCalledTimes(1);
  await clock.advance(20);
  expect(listener).toHaveBeenCalledTimes(2);
  expect(find('p_1_5')?.unread).toBe(50);
});
