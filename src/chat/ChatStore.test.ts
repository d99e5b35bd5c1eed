import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { HttpReply, HttpRequest } from '@/platform';
import { ChatMessage } from '@/service';
import { pathOf, time } from '@/session/testing';
import { groupChat, message, messages, numbers, privateChat, range, TestChats } from './testing';

let app: TestChats;
const read = (list: object[]) => list.map((item) => ChatMessage.fromJson(item as never));
const cache = (list: object[], id = 'p_1_5') => app.messages.save(id, read(list));
const cached = () => numbers(app.messages.loadSync('p_1_5'));
const acked = () => app.sent('chat.ack').flatMap((data) => data.msg_ids as string[]);
/** Writes to a chat as its composer does, and gives the id of the row. */
const write = () => app.outbox.post(privateChat, 'text', { text: 'hi' }).clientMsgId;

beforeEach(async () => {
  app = new TestChats();
  await app.signIn();
});

describe('opening', () => {
  it('takes nobody for a stranger before the friends are known', async () => {
    app = new TestChats();
    app.held.set('/api/im/friend/list', []);
    await app.signIn();
    const friend = await app.open();
    const stranger = await app.open({ peerUid: 9, title: '生人' });
    expect([friend.state.isFriend, stranger.state.isFriend]).toEqual([true, true]);
    for (const letGo of app.held.get('/api/im/friend/list') ?? []) letGo();
    await app.pass();
    expect([friend.state.isFriend, stranger.state.isFriend]).toEqual([true, false]);
  });

  it('shows the device’s messages in the first frame, and the service’s after it', async () => {
    await cache(messages(1, 20));
    app.stored = messages(1, 22);
    const chat = app.create();
    expect(chat.state).toMatchObject({ phase: 'ready', hasMore: true });
    expect(numbers(chat.state.messages)).toEqual(range(1, 20));
    const [first] = chat.state.messages;
    chat.open();
    await app.pass();
    expect(numbers(chat.state.messages)).toEqual(range(1, 22));
    expect(chat.state.messages[0]).toBe(first);
    expect(chat.state.hasMore).toBe(false);
  });

  it('leaves no hole where 100 messages were missed, and pages them in', async () => {
    await cache(messages(1, 50));
    app.stored = messages(1, 150);
    const chat = await app.open();
    expect(numbers(chat.state.messages)).toEqual(range(121, 150));
    expect(cached()).toEqual(range(121, 150));
    await Promise.all([chat.loadMore(), app.pass()]);
    expect(numbers(chat.state.messages)).toEqual(range(91, 150));
  });

  it('acknowledges the first list though the device had it all, and no list twice', async () => {
    await cache(messages(1, 3));
    app.stored = messages(1, 3);
    const chat = await app.open();
    expect(acked()).toEqual(['m0001', 'm0002', 'm0003']);
    await app.pass();
    chat.close();
    await app.open();
    expect(acked()).toHaveLength(6);
  });

  it('takes over what was recalled, updated or read meanwhile', async () => {
    const mine = { from_uid: 1, to_uid: 5 };
    await cache([message(1), message(2), message(3, mine), message(4)]);
    app.stored = [
      message(1, { status: 'recalled', content: { text: '' } }),
      message(2, { content: { text: 'new' } }),
      message(3, { ...mine, status: 'read' }),
      message(4),
    ];
    const chat = app.create();
    const before = chat.state.messages;
    chat.open();
    await app.pass();
    const rows = chat.state.messages;
    expect(rows.map((row) => [row.status, row.text])).toEqual([
      ['recalled', ''],
      ['sent', 'new'],
      ['read', 'text 3'],
      ['sent', 'text 4'],
    ]);
    expect(rows[3]).toBe(before[3]);
  });

  it('says after 8 seconds that nothing came', async () => {
    app.isOffline = true;
    app.answersSocket = false;
    const chat = await app.open();
    expect(chat.state.phase).toBe('opening');
    await app.clock.advance(8000);
    expect(chat.state.phase).toBe('ready');
  });

  it('drops answers that come after it was closed or the session ended', async () => {
    app.stored = messages(1, 3);
    const chat = app.create();
    chat.open();
    chat.close();
    await app.pass();
    expect(chat.state.messages).toEqual([]);
    expect(app.conversationList.state.activeConversationId).toBeNull();
  });
});

describe('what the user must not see', () => {
  const list = messages(1, 40, {});

  it('never enters, and one hidden message doesn’t end the history', async () => {
    app.replies['/api/im/message/hidden'] = () => ({ msg_ids: ['m0035'] });
    app.stored = list.map((item, i) => (i === 19 ? { ...item, visible_uids: [9] } : item));
    const chat = await app.open();
    expect(chat.state.hasMore).toBe(true);
    await Promise.all([chat.loadMore(), app.pass()]);
    expect(numbers(chat.state.messages)).toEqual(range(1, 40).filter((n) => n !== 35 && n !== 20));
    await app.push('chat.message_update', message(35));
    expect(numbers(chat.state.messages)).not.toContain(35);
  });

  it('doesn’t end the history with a whole page', async () => {
    app.stored = messages(1, 100).map((item, i) =>
      i >= 40 && i < 70 ? { ...item, visible_uids: [9] } : item,
    );
    const chat = await app.open();
    await Promise.all([chat.loadMore(), app.pass()]);
    expect(numbers(chat.state.messages)).toEqual([...range(11, 40), ...range(71, 100)]);
  });

  it('is gone before the first frame when it was cleared', async () => {
    const clearedAt = message(30).created_at;
    app.replies['/api/im/conversation/list'] = () => [{ conversation_id: 'p_1_5', cleared_at: clearedAt }];
    await app.controller.refreshHome();
    await cache(messages(1, 32));
    const chat = app.create();
    expect(numbers(chat.state.messages)).toEqual([31, 32]);
  });
});

it('takes a new name from the home list while it is open', async () => {
  const list = async (title: string) => {
    app.replies['/api/im/conversation/list'] = () => [{ conversation_id: 'p_1_5', title }];
    await Promise.all([app.controller.refreshHome(), app.pass()]);
  };
  await list('陈屿');
  const chat = await app.open({ peerUid: 5, title: '小陈' });
  await list('陈屿');
  expect(chat.state.title).toBe('小陈');
  await list('阿屿');
  expect(chat.state.title).toBe('阿屿');
});

it('goes by the name and face that a friend has now, and tells of nothing else', async () => {
  const chat = await app.open({ peerUid: 5, title: '小明', avatar: 'old.png' });
  const face = () => [chat.target.title, chat.target.avatar, chat.displayNameFor(5)];
  app.replies['/api/im/friend/list'] = () => [{ id: 5, nickname: '小明', avatar: 'new.png', remark: '表妹' }];
  await Promise.all([app.friendList.refresh(), app.pass()]);
  expect(face()).toEqual(['表妹', 'new.png', '表妹']);

  const told = vi.fn();
  chat.subscribe(told);
  app.replies['/api/im/friend/list'] = () => [{ id: 5, nickname: '明', avatar: 'new.png', remark: '表妹' }];
  await Promise.all([app.friendList.refresh(), app.pass()]);
  expect(told).not.toHaveBeenCalled();

  const peer = { id: 5, avatar: 'newest.png' };
  app.replies['/api/im/conversation/list'] = () => [{ conversation_id: 'p_1_5', title: '', peer }];
  await Promise.all([app.controller.refreshHome(), app.pass()]);
  expect(face()).toEqual(['表妹', 'newest.png', '表妹']);
});

describe('a message', () => {
  it('of one’s own is one row from sending to the second copy, under one key', async () => {
    const chat = await app.open();
    const id = write();
    expect(chat.state.arrivedFromMe).toBe(1);
    const echo = message(50, { from_uid: 1, to_uid: 5, client_msg_id: id });
    await app.push('chat.sent', echo);
    await app.push('chat.message', echo);
    expect(numbers(chat.state.messages)).toEqual([50]);
    expect(chat.state.arrivedFromMe).toBe(1);
  });

  it('can’t take the place of somebody else’s by its client id', async () => {
    app.stored = [message(1, { client_msg_id: 'c_1' })];
    const chat = await app.open();
    const id = write();
    await app.push('chat.message', message(2, { from_uid: 6, to_uid: 1, client_msg_id: 'c_1' }));
    await app.push('chat.message', message(3, { client_msg_id: id }));
    expect(numbers(chat.state.messages)).toEqual([1, 2, 3, id]);
  });

  it('of the peer is counted once and acknowledged', async () => {
    const chat = await app.open();
    await app.push('chat.message', message(1));
    await app.push('chat.message', message(1));
    expect(chat.state.arrivedFromOthers).toBe(1);
    expect(acked()).toEqual(['m0001']);
  });

  it('that is updated stands at its time, and stays out when that lies before the list', async () => {
    app.stored = messages(100, 140);
    const chat = await app.open();
    app.stored = [];
    await app.push('chat.message_update', message(50));
    await app.push('chat.message', message(142));
    await app.push('chat.message_update', message(141));
    expect(numbers(chat.state.messages)).toEqual(range(111, 142));
    expect(chat.state.arrivedFromOthers).toBe(1);
  });

  it('that failed stays where it failed', async () => {
    const chat = await app.open();
    await app.push('chat.message', message(1));
    const [first, second] = [write(), write()];
    await app.push('sys', { event: 'chat_send_failed', client_msg_id: first }, { msg: '对方开启了朋友验证' });
    await app.push('chat.message', message(2, { created_at: time(31) }));
    expect(numbers(chat.state.messages)).toEqual([1, first, 2, second]);
    expect(chat.state.messages[1]).toMatchObject({ status: 'failed', content: { need_friend_verify: true } });
    expect(app.toasts).toEqual([]);
  });

  it.each([
    ['of a group that the peer wrote', { conversation_id: '', group_id: '7' }],
    ['of the peer to somebody else', { conversation_id: '', to_uid: 9 }],
    ['of another conversation', { conversation_id: 'p_1_6' }],
  ])('%s stays out', async (_what, fields) => {
    const chat = await app.open();
    await app.push('chat.message', message(1, fields));
    expect(chat.state.messages).toEqual([]);
  });
});

describe('paging', () => {
  it('ignores replies that were meant for others', async () => {
    app.stored = messages(1, 60);
    const chat = await app.open();
    app.answersSocket = false;
    const loading = chat.loadMore();
    await app.push('chat.history_result', { peer_uid: 6, group_id: null, conversation_id: null, list: [] });
    await app.push('chat.history_result', { list: messages(1, 5, { conversation_id: 'p_1_6' }) });
    await app.push('chat.history_result', { list: messages(40, 61) });
    expect(chat.state).toMatchObject({ loadingMore: true, hasMore: true });
    await app.push('chat.history_result', { list: messages(1, 30) });
    await loading;
    expect(numbers(chat.state.messages)).toEqual(range(1, 60));
  });

  it('gives up after 8 seconds and can be tried again', async () => {
    app.stored = messages(1, 60);
    const chat = await app.open();
    app.answersSocket = false;
    const loading = chat.loadMore();
    await app.clock.advance(8000);
    await loading;
    expect(chat.state).toMatchObject({ loadingMore: false, hasMore: true });
    app.answersSocket = true;
    await Promise.all([chat.loadMore(), app.pass()]);
    expect(chat.state.messages).toHaveLength(60);
  });

  it('asks again for a page that was lost with the link', async () => {
    app.stored = messages(1, 60);
    const chat = await app.open();
    app.answersSocket = false;
    void chat.loadMore();
    await app.reconnect(() => {});
    app.answersSocket = true;
    await app.clock.advance(8000);
    await app.pass();
    expect(chat.state.messages).toHaveLength(60);
  });

  it('holds a page back until the list rests, and the way to the first unread message waits with it', async () => {
    app.stored = messages(1, 100);
    app.replies['/api/im/conversation/list'] = () => [
      { conversation_id: 'p_1_5', peer_uid: 5, title: '小明', unread: 50 },
    ];
    await app.controller.refreshHome();
    const chat = await app.open();
    let rests = (): void => {};
    chat.rest = () => new Promise((resolve) => (rests = resolve));
    void chat.loadMore();
    const first = chat.findFirstUnread();
    await app.pass();
    expect(numbers(chat.state.messages)).toEqual(range(71, 100));
    rests();
    expect((await first)?.msgId).toBe('m0051');
    expect(numbers(chat.state.messages)).toEqual(range(41, 100));
  });

  it('ends at 400 rows, and keeps them when a new page comes in', async () => {
    app.stored = messages(1, 500);
    const chat = await app.open();
    chat.setFollowing(false);
    for (let page = 0; page < 20; page++) await Promise.all([chat.loadMore(), app.pass()]);
    const count = chat.state.messages.length;
    expect([count, chat.state.hasMore]).toEqual([420, false]);
    await app.reconnect(() => app.stored.push(message(501)));
    expect(chat.state.messages).toHaveLength(421);
  });
});

describe('after the link was down', () => {
  it('a group opened meanwhile learns who its members are, and isn’t called empty before', async () => {
    const member = { user_id: 9, user: { nickname: '小红' } };
    app.replies['/api/im/group/info'] = () => ({ group_id: '7', members: [member] });
    app.isOffline = true;
    app.sockets.last.drop();
    const chat = await app.open(groupChat);
    await app.clock.advance(20_000);
    expect([chat.state.phase, chat.state.group.members.size]).toEqual(['opening', 0]);
    app.isOffline = false;
    await app.reconnect(() => {});
    expect([chat.state.phase, chat.displayNameFor(9)]).toEqual(['ready', '小红']);
  });

  it('a list that follows the newest message shows it without a hole', async () => {
    app.stored = messages(1, 40);
    const chat = await app.open();
    await app.reconnect(() => {
      app.stored = messages(1, 140);
    });
    expect(numbers(chat.state.messages)).toEqual(range(111, 140));
    for (const missed of messages(91, 140)) await app.push('chat.message', missed);
    expect(numbers(chat.state.messages)).toEqual(range(111, 140));
  });

  it('a message of one’s own that waited proves nothing about those before it', async () => {
    app.stored = messages(1, 40);
    const chat = await app.open();
    const id = write();
    app.answersSocket = false;
    app.held.set('/api/im/message/history', []);
    const own = message(141, { from_uid: 1, to_uid: 5, client_msg_id: id });
    await app.reconnect(() => {
      app.stored = [...messages(1, 140), own];
    });
    await app.push('chat.sent', own);
    for (const letGo of app.held.get('/api/im/message/history') ?? []) letGo();
    await app.pass();
    expect(numbers(chat.state.messages)).toEqual(range(112, 141));
  });

  it('an older page of the list before doesn’t join the new one', async () => {
    app.stored = messages(1, 70);
    const chat = await app.open();
    app.answersSocket = false;
    const loading = chat.loadMore();
    await app.reconnect(() => {
      app.stored = messages(1, 170);
    });
    const keys = { peer_uid: 5, group_id: null, conversation_id: null, before_msg_id: 'm0041' };
    await app.push('chat.history_result', { ...keys, list: messages(11, 40) });
    await loading;
    expect(numbers(chat.state.messages)).toEqual(range(141, 170));
  });

  it('a list that is read further up stays, and goes on from there', async () => {
    app.stored = messages(1, 40);
    const chat = await app.open();
    chat.setFollowing(false);
    await app.reconnect(() => {
      app.stored = messages(1, 100);
    });
    expect(numbers(chat.state.messages)).toEqual(range(11, 40));
    expect(chat.state.hasNewer).toBe(true);
    await Promise.all([chat.loadNewer(), app.pass()]);
    expect(numbers(chat.state.messages)).toEqual(range(11, 70));
    chat.showNewest();
    expect(numbers(chat.state.messages)).toEqual(range(71, 100));
    await app.pass();
    expect(chat.state.hasNewer).toBe(false);
  });
});

describe('locating', () => {
  it('shows the stretch around an old message, from which one comes back without a hole', async () => {
    app.stored = messages(1, 900);
    const chat = await app.open();
    expect(await chat.locate('m0300')).toBe(true);
    expect(numbers(chat.state.messages)).toEqual(range(271, 330));
    await app.push('chat.message', message(901));
    expect(chat.state).toMatchObject({ hasNewer: true, arrivedFromOthers: 1 });
    expect(cached()).toEqual(range(871, 901));
    const id = write();
    expect(numbers(chat.state.messages)).toEqual([...range(871, 901), id]);
  });

  it('finds what a text quoted while it was being sent, by its writer’s id for it', async () => {
    const chat = await app.open();
    chat.onShowMessage = vi.fn();
    await app.push('chat.message', message(1, { from_uid: 1, to_uid: 5, client_msg_id: 'c_1' }));
    await app.push('chat.message', message(2, { client_msg_id: 'c_1' }));
    chat.showMessage('c_1', 5);
    expect(chat.onShowMessage).toHaveBeenCalledWith('m0002');
  });

  it('says when there is no such message', async () => {
    app.stored = messages(1, 70);
    const chat = await app.open();
    const [isFound] = await Promise.all([chat.locate('m9999'), app.pass()]);
    expect([isFound, app.toasts]).toEqual([false, ['未找到该消息，可能已被清除']]);
  });
});

describe('who is looking', () => {
  it('nobody, while the app is in the background', async () => {
    const chat = await app.open();
    app.lifecycle.setForeground(false);
    expect(app.conversationList.state.activeConversationId).toBeNull();
    await app.push('chat.message', message(1));
    expect([chat.state.messages.length, acked()]).toEqual([1, []]);
    app.lifecycle.setForeground(true);
    expect([app.conversationList.state.activeConversationId, acked()]).toEqual(['p_1_5', ['m0001']]);
  });

  it('the topmost chat is active, and the lower one when it is back', async () => {
    const lower = await app.open();
    const upper = await app.open(groupChat);
    expect(app.conversationList.state.activeConversationId).toBe('g_7');
    upper.close();
    expect(app.conversationList.state.activeConversationId).toBe('p_1_5');
    lower.close();
    expect(app.conversationList.state.activeConversationId).toBeNull();
  });
});

describe('a recall', () => {
  const mine = () => message(1, { from_uid: 1, to_uid: 5, created_at: time(30) });

  it.each([
    ['timeout', '已超过撤回时限'],
    ['only sender can recall', '只能撤回自己的消息'],
    ['', '撤回失败'],
  ])('that is refused for "%s" is taken back', async (msg, toast) => {
    app.stored = [mine()];
    const chat = await app.open();
    const [original] = chat.state.messages;
    chat.recall(original!);
    expect(chat.state.messages[0]).toMatchObject({
      status: 'recalled',
      content: { text: '', recall_by: 1, recall_by_name: '用户1', owner_recall: false },
    });
    await app.push('chat.recall_result', { msg_id: 'm0001' }, { code: 403, msg });
    expect(chat.state.messages).toEqual([original]);
    expect(app.toasts).toEqual([toast]);
  });

  it('that is refused after the chat was closed leaves the message standing', async () => {
    app.stored = [mine()];
    const chat = await app.open();
    chat.recall(chat.state.messages[0]!);
    chat.close();
    expect(app.create().state.messages[0]?.isRecalled).toBe(true);
    await app.push('chat.recall_result', { msg_id: 'm0001' }, { code: 403 });
    expect(app.create().state.messages[0]?.isRecalled).toBe(false);
  });

  it('that is confirmed is final', async () => {
    app.stored = [mine()];
    const chat = await app.open();
    chat.recall(chat.state.messages[0]!);
    const data = { msg_id: 'm0001', conversation_id: 'p_1_5', content: { recall_by: 1 } };
    await app.push('chat.recall_result', data, { code: 0 });
    await app.push('chat.message', mine());
    expect(chat.state.messages[0]).toMatchObject({ status: 'recalled', content: { text: '', recall_by: 1 } });
    expect(app.recalls.ids).toEqual([]);
    expect(app.messages.loadSync('p_1_5')[0]?.isRecalled).toBe(true);
  });
});

test('a burst of messages is one change per frame', async () => {
  const chat = await app.open();
  let changes = 0;
  chat.subscribe(() => changes++);
  for (const item of messages(1, 200)) app.sockets.last.receive({ type: 'chat.message', data: item });
  await app.clock.advance(20);
  expect(changes).toBe(2);
  expect(numbers(chat.state.messages)).toEqual(range(1, 200));
});

test('messages that the user removed are gone though the service refuses', async () => {
  app.stored = messages(1, 3);
  const chat = await app.open(privateChat);
  app.transport.next({ status: 200, contentType: 'application/json', text: '{"code":400,"msg":"不行"}' });
  await expect(chat.hideForMe(['m0002', ' m0002', ''])).rejects.toThrow('不行');
  expect(numbers(chat.state.messages)).toEqual([1, 3]);
  expect(cached()).toEqual([1, 3]);
});

test('the service hears of removed messages once it can be reached', async () => {
  app.stored = messages(1, 3);
  const chat = await app.open(privateChat);
  app.isOffline = true;
  for (const id of ['m0003', 'm0002']) await expect(chat.hideForMe([id])).rejects.toThrow();
  chat.close();
  const path = '/api/im/message/hide';
  const calls = app.calls(path).length;
  const back = () => {
    app.isOffline = false;
  };
  for (const whileAway of [() => {}, back, () => {}]) await app.reconnect(whileAway);
  const heard = app.calls(path).slice(calls + 1);
  expect(heard.map(({ body }) => JSON.parse(String(body)).msg_ids)).toEqual([['m0003', 'm0002']]);
});

test('removed messages at which the service fails are told of once a link, and hold up no others', async () => {
  const { otherwise } = app.transport;
  const path = '/api/im/message/hide';
  let failing = ['p_1_5', 'g_7'];
  app.transport.otherwise = (request) =>
    pathOf(request) === path && failing.some((id) => String(request.body).includes(id))
      ? { status: 502, contentType: 'text/html', text: '' }
      : (otherwise as (request: HttpRequest) => HttpReply)(request);
  for (const target of [privateChat, groupChat]) {
    const chat = await app.open(target);
    await expect(chat.hideForMe(['m0001'])).rejects.toThrow('502');
    chat.close();
  }
  const told = async () => {
    const before = app.calls(path).length;
    await app.reconnect(() => {});
    await app.clock.advance(10_000);
    return app
      .calls(path)
      .slice(before)
      .map(({ body }) => JSON.parse(String(body)).conversation_id);
  };
  failing = ['p_1_5'];
  expect(await told()).toEqual(['p_1_5', 'g_7']);
  expect(await told()).toEqual(['p_1_5']);
  failing = [];
  expect(await told()).toEqual(['p_1_5']);
  expect(await told()).toEqual([]);
});

test.each([
  [privateChat, '/api/im/conversation/screenshot_report', { conversation_id: 'p_1_5' }],
  [groupChat, '/api/im/group/screenshot_report', { group_id: '7' }],
])('a screenshot is reported while the chat is open', async (target, path, body) => {
  const chat = await app.open(target);
  app.host.emit('ostrel/screenshot', undefined);
  chat.close();
  await app.clock.advance(3000);
  app.host.emit('ostrel/screenshot', undefined);
  expect(app.calls(path).map((request) => JSON.parse(String(request.body)))).toEqual([body]);
});
