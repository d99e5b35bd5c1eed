/*
 * Sends, recalls, reads and pages through messages as several people at once and compares what
 * each of them gets to see. Every test signs its people in and works on two ways, requests through
 * api and refused and packets on a socket, which must agree on the same stored messages. Waiting
 * for a packet takes it off the list of its socket, so an empty list means that nothing else has
 * come. Private chats are named like p_1_2, groups g_ with the group's id. One service runs for
 * the whole file and is reset before each test.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
// Mutes, blacklists, hidden messages and group settings are all changed below and would otherwise
// reach into the next test.
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

/**
 * Holds the type and the content; where the message goes is added by each test with to_uid,
 * group_id or conversation_id.
 */
const text = (words: string) => ({ msg_type: 'text', content: { text: words } });
const client = (uid: number) => signedIn(service, uid);
/**
 * Keeps the order of the list, so comparing two results also compares the order of the messages.
 */
const idsOf = (list: { msg_id: string }[]) => list.map(({ msg_id }) => msg_id);
/**
 * Looks through the groups of user 3, so it finds a group only if 3 belongs to it. An unknown name
 * makes it throw, which fails the test at once.
 */
const groupNamed = async (name: string) => {
  const groups = await (await client(3)).api('group/list');
  return groups.find((group: { name: string }) => group.name === name).group_id as string;
};

describe('sending', () => {
  it('stores a repeated frame once, answers it again, and confirms before it delivers', async () => {
    const [sender, receiver] = await Promise.all([client(1), client(2)]);
    const [mine, theirs] = await Promise.all([sender.connect(), receiver.connect()]);
    const frame = { to_uid: 2, ...text('在吗'), client_msg_id: 'c_1' };
    mine.send('chat.send', frame);
    const sent = await mine.next('chat.sent');
    expect(sent.data).toMatchObject({ client_msg_id: 'c_1', conversation_id: 'p_1_2', receiver_count: 1 });
    // The sending socket gets the message like any receiver, besides the confirmation.
    expect((await mine.next('chat.message')).data).toEqual(sent.data);
    expect((await theirs.next('chat.message')).data).toEqual(sent.data);

    // The same frame goes out again, first on the socket and then as a request. Both have to
    // return the id of the stored message, so the two ways share one memory of what was sent.
    mine.send('chat.send', frame);
    expect((await mine.next('chat.sent')).data.msg_id).toBe(sent.data.msg_id);
    expect((await sender.api('chat/send', frame)).msg_id).toBe(sent.data.msg_id);
    // The same client_msg_id to another person is a new message: the id counts as repeated only
    // together with the chat.
    const other = await sender.api('chat/send', { ...frame, to_uid: 3 });
    expect(other.msg_id).not.toBe(sent.data.msg_id);
    // The one delivery was taken off the list above, so any entry here would be a second copy.
    const again = theirs.packets.filter(({ type }) => type === 'chat.message');
    expect(again).toEqual([]);
  });

  // The columns are the sender, the message, a part of the reason and the error code. The stranger
  // is the one case with a code; for the others it is an empty string.
  it.each([
    ['a stranger', 1, { to_uid: 11, ...text('你好') }, '朋友验证', 'need_friend_verify'],
    ['somebody who does not exist', 1, { to_uid: 999, ...text('你好') }, '不存在', ''],
    ['a foreign group', 10, { group_id: 'hiking', ...text('你好') }, '不在该群聊', ''],
    ['money', 1, { to_uid: 2, msg_type: 'red_packet', content: { amount: 1 } }, 'unsupported msg_type', ''],
    [
      'a made-up tip',
      1,
      { to_uid: 2, msg_type: 'system', content: { event: 'x' } },
      'unsupported msg_type',
      '',
    ],
    ['an empty text', 1, { to_uid: 2, ...text('  ') }, '不能为空', ''],
    ["another's file helper", 1, { conversation_id: 'fh_2', ...text('你好') }, '会话不存在', ''],
    ["others' private chat", 1, { conversation_id: 'p_2_3', ...text('你好') }, '会话不存在', ''],
  ])('refuses %s on both ways', async (_what, uid, message, reason, errorCode) => {
    // The table is built before the service runs, so the id of the group can be looked up only
    // here and takes the place of the one in the row.
    const groupId = 'group_id' in message ? await groupNamed('云顶徒步小队') : undefined;
    const body = { ...message, group_id: groupId, client_msg_id: 'c_9' };
    const { refused, connect } = await client(uid);
    const reply = await refused('chat/send', body);
    expect(reply.code).not.toBe(200);
    expect(reply.msg).toContain(reason);
    const socket = await connect();
    socket.send('chat.send', body);
    // On a socket a refusal comes as a sys packet. It carries the client_msg_id, by which a device
    // can tell which of its messages has failed.
    const packet = await socket.next('sys');
    expect(packet.msg).toContain(reason);
    expect(packet.data).toEqual({ event: 'chat_send_failed', client_msg_id: 'c_9', error_code: errorCode });
  });

  it('keeps a message of odd types from breaking the lists of those who get it', async () => {
    const [sender, receiver] = await Promise.all([client(1), client(2)]);
    // Turning this object into a string throws a TypeError, since neither of its two methods can
    // be called. A service that stored it unchecked could fail later, whenever a list is put
    // together.
    const odd = { toString: 1, valueOf: 1 };
    const send = (msg_type: string, content: object) =>
      sender.refused('chat/send', { to_uid: 2, msg_type, content });
    expect((await send('text', { text: odd })).msg).toContain('不能为空');
    // The text is a proper string, so the message is accepted; refused returns the whole reply
    // here too, with the code 200. The odd name and nickname must not get into the preview, which
    // falls back to the plain word for a card.
    expect(await send('text', { text: '好', name: odd, user_card: { nickname: odd } })).toMatchObject({
      code: 200,
    });
    expect(await receiver.rowOf('p_1_2')).toMatchObject({ last_msg: { preview: '[名片]' } });
    expect((await sender.refused('group/create', { name: '', member_ids: [odd] })).msg).toBe('用户不存在');
  });

  it('heeds mutes and blacklists', async () => {
    const groupId = await groupNamed('云顶徒步小队');
    const [owner, member] = await Promise.all([client(1), client(2)]);
    const say = { group_id: groupId, ...text('大家好') };
    await owner.api('group/members/mute', { group_id: groupId, user_id: 2, mute: true });
    expect(await member.refused('chat/send', say)).toMatchObject({ msg: '你已被禁言' });
    // The personal mute has to go first, or it could be the reason for the refusal that the mute
    // of the whole group is meant to cause.
    await owner.api('group/members/mute', { group_id: groupId, user_id: 2, mute: false });
    await owner.api('group/settings', { group_id: groupId, settings: { mute_all: true } });
    expect((await member.refused('chat/send', say)).msg).toContain('全体禁言');
    // The group is still muted, and its owner can speak all the same.
    await owner.api('chat/send', say);

    await owner.api('friend/black', { friend_id: 2, black: true });
    expect((await member.refused('chat/send', { to_uid: 1, ...text('在吗') })).msg).toContain('拒收');
  });
});

describe('missed messages', () => {
  it('reach a device once, live or when it asks', async () => {
    const [sender, receiver] = await Promise.all([client(2), client(1)]);
    const first = await receiver.connect();
    await sender.api('chat/send', { to_uid: 1, ...text('一') });
    await first.next('chat.message');
    first.close();
    await first.closed;
    // The service notices a closed socket a little later than the device does. Without this wait
    // the next message might go to the old socket instead of being kept.
    await expect.poll(() => service.service.isConnected(1)).toBe(false);
    await sender.api('chat/send', { to_uid: 1, ...text('二') });
    await sender.api('chat/send', { to_uid: 1, ...text('三') });

    const second = await receiver.connect();
    second.send('chat.pull', { limit: 50 });
    const pulled = [await second.next('chat.message'), await second.next('chat.message')];
    // The first message came live and is not repeated; the two that were missed come in the order
    // they were sent.
    expect(pulled.map(({ data }) => data.content)).toEqual([{ text: '二' }, { text: '三' }]);
    second.send('chat.pull', { limit: 50 });
    // Serves as a marker: once its result is here, the second pull before it has been answered as
    // well, and the empty list shows that it brought nothing.
    second.send('chat.history', { peer_uid: 2, limit: 1 });
    await second.next('chat.history_result');
    expect(second.packets).toEqual([]);
  });

  it('come with what has become of those that the device holds', async () => {
    const [sender, receiver] = await Promise.all([client(2), client(1)]);
    const payment = { peer_uid: 1, amount_fen: 100, note: '', pay_password: '123456' };
    const paid = (await sender.api('wallet/transfer/send', payment)).message;
    const said = await sender.api('chat/send', { to_uid: 1, ...text('一') });
    const [phone, senders] = await Promise.all([receiver.connect(), sender.connect()]);
    // The phone takes the payment and the text, so it holds both when it goes away. What changes
    // afterwards has to reach it as news about messages that it knows.
    phone.send('chat.pull', {});
    await phone.next('chat.message');
    await phone.next('chat.message');
    phone.close();
    await expect.poll(() => service.service.isConnected(1)).toBe(false);

    const isNew = await sender.api('chat/send', { to_uid: 1, ...text('二') });
    // One of the two is on the phone already, the other was sent while it was away. Each recall is
    // confirmed before the next step.
    for (const { msg_id } of [said, isNew]) {
      senders.send('chat.recall', { msg_id });
      await senders.next('chat.recall_result');
    }
    await receiver.api('wallet/transfer/receive', { transfer_id: paid.content.transfer_id });

    const again = await receiver.connect();
    again.send('chat.pull', {});
    const updated = await again.next('chat.message_update');
    expect(updated.data).toMatchObject({ msg_id: paid.msg_id, content: { status: 'received' } });
    expect((await again.next('chat.recalled')).data.msg_id).toBe(said.msg_id);
    // The phone has never had this message, so it doesn't get a recall for it but the message
    // itself, already marked as recalled.
    expect((await again.next('chat.message')).data).toMatchObject({
      msg_id: isNew.msg_id,
      status: 'recalled',
    });
  });

  it('are kept for a device that stays away up to a limit', async () => {
    const sender = await client(2);
    // Signing in is enough to have messages kept; this person never opens a socket.
    await client(1);
    for (let at = 0; at < 260; at++) await sender.api('chat/send', { to_uid: 1, ...text(String(at)) });
    const kept = service.service.db.all('SELECT count(*) AS count FROM missed_messages GROUP BY sign_in_id');
    // Messages are kept for each sign-in, and the fullest one counts. If nothing were kept, the
    // maximum of an empty list would be -Infinity and fail the lower bound.
    const most = Math.max(...kept.map(({ count }) => Number(count)));
    // The bounds leave room for a service that doesn't trim after every single message: of 260
    // sent, anything from 200 to 249 may remain.
    expect(most).toBeGreaterThanOrEqual(200);
    expect(most).toBeLessThan(250);
  });
});

describe('recall', () => {
  it('takes the content from everybody, also from the sender’s other devices and tabs', async () => {
    const [sender, receiver] = await Promise.all([client(1), client(2)]);
    // The sender opens two sockets, as two tabs would. The one that recalls gets the result, the
    // other one the same notice as the receiver.
    const [mine, other, theirs] = await Promise.all([sender.connect(), sender.connect(), receiver.connect()]);
    const { msg_id } = await sender.api('chat/send', { to_uid: 2, ...text('绝密口令') });
    mine.send('chat.recall', { msg_id });
    expect(await mine.next('chat.recall_result')).toMatchObject({ code: 0, data: { msg_id, from_uid: 1 } });
    for (const socket of [theirs, other]) {
      expect((await socket.next('chat.recalled')).data).toMatchObject({
        msg_id,
        content: { recall_by: 1, text: '' },
      });
    }
    expect(mine.packets.map(({ type }) => type)).not.toContain('chat.recalled');
    expect((await receiver.rowOf('p_1_2')).last_msg.preview).toBe('[已撤回]');
    const everything = [
      await receiver.api('message/history?peer_uid=1&limit=5'),
      await receiver.api('search?keyword=绝密'),
      await receiver.api('conversation/search?conversation_id=p_1_2&keyword=绝密'),
    ];
    // Searching the whole text of the answers also finds the words in a field that nobody thought
    // of.
    expect(JSON.stringify(everything)).not.toContain('绝密');
  });

  // The first row moves the clock to 181 s after sending, which is too late for the sender. The
  // other two leave it alone, so they are refused for who asks; the stranger is told that there is
  // no such message.
  it.each([
    ['too late', 1, 181, 'timeout'],
    ['by the other one', 2, 0, 'only sender'],
    ['by a stranger', 3, 0, 'not found'],
  ])('is refused %s', async (_why, uid, ageSec, reason) => {
    const { msg_id } = await (await client(1)).api('chat/send', { to_uid: 2, ...text('你好') });
    await service.call('/__control/clock', { offset_ms: ageSec * 1000 });
    const socket = await (await client(uid)).connect();
    socket.send('chat.recall', { msg_id });
    const result = await socket.next('chat.recall_result');
    expect(result).toMatchObject({ data: { msg_id } });
    // On a socket 0 stands for success, while the replies to requests use 200.
    expect(result.code).not.toBe(0);
    expect(result.msg).toContain(reason);
  });

  it('is open to the managers of a group at any time', async () => {
    const group_id = await groupNamed('云顶徒步小队');
    const { msg_id } = await (await client(2)).api('chat/send', { group_id, ...text('广告') });
    // A week is far beyond the time that a sender has, so it is the role that decides here. The
    // plain member tries first and must leave the message as it is for the admin.
    await service.call('/__control/clock', { offset_ms: 7 * 24 * 3600_000 });
    const [member, admin] = [await (await client(3)).connect(), await (await client(4)).connect()];
    member.send('chat.recall', { msg_id });
    expect((await member.next('chat.recall_result')).msg).toContain('group admin');
    admin.send('chat.recall', { msg_id });
    expect(await admin.next('chat.recall_result')).toMatchObject({
      code: 0,
      data: { content: { owner_recall: true } },
    });
  });

  it('leaves no trace in the lists of others while the group shows none', async () => {
    const group_id = await groupNamed('云顶徒步小队');
    const [owner, sender, reader] = await Promise.all([client(1), client(2), client(3)]);
    const setting = (show_recall: boolean) =>
      owner.api('group/settings', { group_id, settings: { show_recall } });
    const readerRow = () => reader.rowOf(`g_${group_id}`);
    // Gives the preview of the sender first and that of the reader second, which is the order of
    // the pairs compared below.
    const previews = () =>
      Promise.all([sender, reader].map(async (one) => (await one.rowOf(`g_${group_id}`)).last_msg.preview));
    await setting(false);
    await owner.api('chat/send', { group_id, ...text('先来的') });
    // Taken after the first message, so the recalled one alone accounts for the difference: one
    // more while it stands, and back to this number once it is gone.
    const { unread } = await readerRow();
    const { msg_id } = await sender.api('chat/send', { group_id, ...text('说错了') });
    expect((await readerRow()).unread).toBe(unread + 1);
    const socket = await sender.connect();
    socket.send('chat.recall', { msg_id });
    await socket.next('chat.recall_result');
    expect(await previews()).toEqual(['[已撤回]', '先来的']);
    expect((await readerRow()).unread).toBe(unread);
    await setting(true);
    // The recall itself happened before the setting changed, so the setting is applied when a list
    // is read and not when a message is recalled.
    expect(await previews()).toEqual(['[已撤回]', '[已撤回]']);
  });
});

describe('counts', () => {
  it('count what a member has not read, and mentions where they break through a mute', async () => {
    const group_id = await groupNamed('云顶徒步小队');
    const conversation_id = `g_${group_id}`;
    const [me, other] = await Promise.all([client(1), client(2)]);
    // Clears what the sample data has left unread, so the counts below start at 0.
    for (const { api } of [me, other]) await api('conversation/read', { conversation_id, peer_uid: null });
    // The content given by a test is spread last and overrides the defaults, so a call names just
    // what differs.
    const mention = (content: object) =>
      other.api('chat/send', {
        group_id,
        msg_type: 'text',
        content: { text: 'x', at_all: false, at_uids: [], ...content },
      });
    await mention({ at_uids: [1] });
    // The chat isn't muted yet, so the mention is an ordinary unread message and there is no mute
    // to break through.
    expect(await me.rowOf(conversation_id)).toMatchObject({ unread: 1, mention_unread: 0 });
    await me.api('conversation/pref', { conversation_id, muted: true, mute_except_at_all: false });
    await mention({ at_uids: [1] });
    await mention({ at_uids: [3] });
    await mention({ at_all: true, at_uids: [1] });
    // Muting doesn't stop the count: one message from before and three from after make 4. Of
    // these, one counts as a mention.
    expect(await me.rowOf(conversation_id)).toMatchObject({ unread: 4, mention_unread: 1 });
    // One's own messages don't count as unread.
    expect((await other.rowOf(conversation_id)).unread).toBe(0);
    await me.api('conversation/read', { conversation_id, peer_uid: null });
    expect(await me.rowOf(conversation_id)).toMatchObject({ unread: 0, mention_unread: 0 });
  });

  it('tell the author, and nobody else, who has read a message', async () => {
    const group_id = await groupNamed('云顶徒步小队');
    const [author, reader, stranger] = await Promise.all([client(1), client(2), client(10)]);
    const [mine, theirs, outside] = await Promise.all([
      author.connect(),
      reader.connect(),
      stranger.connect(),
    ]);
    const { msg_id } = await author.api('chat/send', { group_id, ...text('明天见') });
    outside.send('chat.ack', { msg_ids: [msg_id], status: 'read' });
    // The stranger's receipt gets no answer, so a request for their own chat follows it. When its
    // result is here, the receipt has been handled, and the reader's comes after it.
    outside.send('chat.history', { conversation_id: 'fh_10' });
    await outside.next('chat.history_result');
    theirs.send('chat.ack', { msg_ids: [msg_id], status: 'read' });
    const status = { msg_id, status: 'read', read_count: 1, receiver_count: 6, by_uid: 2 };
    // This is the first status that reaches the author. If the stranger's receipt had counted, it
    // would name 10 here and not 2.
    expect((await mine.next('chat.status')).data).toEqual(status);
    expect((await reader.rowOf(`g_${group_id}`)).unread).toBe(0);
    const receipts = await author.api(`message/receipts?msg_id=${msg_id}`);
    // Of 6 receivers one has read the message, which leaves 5.
    expect(receipts).toMatchObject({ read: [{ user_id: 2 }], read_count: 1, unread_count: 5 });
    expect((await reader.refused(`message/receipts?msg_id=${msg_id}`)).code).toBe(404);
  });
});

describe('history', () => {
  it('fills its pages with what the reader may see, and says which request it answers', async () => {
    await service.call('/__control/fill', { conversation_id: 'p_1_2', count: 100 });
    const me = await client(1);
    const all = (await me.api('message/history?peer_uid=2&limit=100')).list;
    const times = all.map(({ created_at }: { created_at: string }) => created_at);
    // The filled messages need distinct times, or a page could not be cut at an exact place. The
    // list runs from the oldest to the newest.
    expect(new Set(times).size).toBe(100);
    expect([...times].sort()).toEqual(times);

    const hidden = idsOf(all).slice(-20);
    await me.api('message/hide', { conversation_id: 'p_1_2', msg_ids: hidden });
    expect((await me.api('message/hidden?conversation_id=p_1_2')).msg_ids).toEqual(hidden);
    const page = await me.api('message/history?peer_uid=2&limit=30');
    // The newest 20, at 80 to 99, are hidden. They are left out before the limit applies, so the
    // page is full with 50 to 79 and doesn't shrink to 10.
    expect(idsOf(page.list)).toEqual(idsOf(all).slice(50, 80));

    const socket = await me.connect();
    const request = {
      peer_uid: 2,
      group_id: null,
      conversation_id: null,
      before_msg_id: page.list[0].msg_id,
    };
    socket.send('chat.history', { ...request, limit: 30 });
    const older = (await socket.next('chat.history_result')).data;
    // The answer repeats the fields of the request, even those that are null, so a device with
    // several requests under way can tell them apart.
    expect(older).toMatchObject(request);
    expect(idsOf(older.list as { msg_id: string }[])).toEqual(idsOf(all).slice(20, 50));
    const around = await me.api(`message/history?peer_uid=2&around_msg_id=${all[40].msg_id}&limit=10`);
    // The message asked for is at 40: four come before it and five after it, which makes 36 to 45.
    expect(idsOf(around.list)).toEqual(idsOf(all).slice(36, 46));

    await me.api('conversation/pref', { conversation_id: 'p_1_2', clear_history: true });
    expect((await me.api('message/history?peer_uid=2&limit=30')).list).toEqual([]);
    expect((await me.rowOf('p_1_2')).last_msg.preview).toBe('');
    const peer = await client(2);
    // Clearing works for the one who did it; the other person still gets a full page.
    expect((await peer.api('message/history?peer_uid=1&limit=30')).list).toHaveLength(30);
  });

  it('is closed to others', async () => {
    const stranger = await client(12);
    const group = await groupNamed('云顶徒步小队');
    // The group is asked for in both ways that name it, so neither can go round the check. The
    // query is passed on as the message of a failure.
    for (const query of [`group_id=${group}`, `conversation_id=g_${group}`, 'conversation_id=p_1_2']) {
      expect((await stranger.refused(`message/history?${query}&limit=30`)).code, query).not.toBe(200);
    }
  });

  it('hides a conversation only until the next message', async () => {
    const [me, other] = await Promise.all([client(1), client(2)]);
    await me.api('conversation/pref', { conversation_id: 'p_1_2', deleted: true });
    expect(await me.rowOf('p_1_2')).toBeUndefined();
    await other.api('chat/send', { to_uid: 1, ...text('还在吗') });
    // The new message brings the row back, and it alone is counted as unread.
    expect(await me.rowOf('p_1_2')).toMatchObject({ unread: 1, last_msg: { preview: '还在吗' } });
  });
});
