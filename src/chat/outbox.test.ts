/*
 * Plays out what happens to messages between writing and the service's answer, on a simulated
 * device with a clock moved by hand, links that can be dropped and pushes that are fed in. A test
 * writes through the outbox, advances the clock so that sending can happen, and compares what went
 * over the link with what a chat shows. The helpers read the shared `app` when called, so once
 * `restart` has put a new one in its place they speak of the new page.
 */
import { beforeEach, expect, it, test } from 'vitest';
import { ChatMessage } from '@/service';
import type { ChatStore } from './ChatStore';
import { message, messages, privateChat, TestChats } from './testing';

let app: TestChats;

beforeEach(async () => {
  app = new TestChats();
  await app.signIn();
});

/** As the composer does. Gives the id of the row. */
const write = (text: string) => app.outbox.post(privateChat, 'text', { text }).clientMsgId;

/** The page ends without a word, and a new one starts on the same device. */
async function restart(uid = 1): Promise<void> {
  const { preferences, clock, stored } = app;
  app.im.dispose();
  app = new TestChats();
  app.stored = stored;
  for (const key of preferences.keys().filter((name) => /^im_(outbox|withdrawn)_/.test(name)))
    await app.preferences.set(key, preferences.getString(key)!);
  // A new app has a clock of its own, which is moved on to the old one's time so that time doesn't
  // jump back for what was kept.
  await app.clock.advance(clock.now() - app.clock.now());
  app.replies['/api/login/check'] = () => ({ id: uid, token: `token-${uid}` });
  await app.signIn();
}

/**
 * Covers the link in use: the tests below expect sends from before a reconnect or a restart to be
 * absent here.
 */
const sentTexts = () => app.sent('chat.send').map((data) => (data.content as { text: string }).text);
const shown = (chat: ChatStore) => chat.state.messages.map(({ text, status }) => `${text} ${status}`);
/**
 * The service's copy of a message of user 1. The client id ties it to the waiting row, and number
 * 1 becomes the id `m0001`.
 */
const echo = (number: number, clientMsgId: string, text: string) =>
  message(number, { from_uid: 1, to_uid: 5, client_msg_id: clientMsgId, content: { text } });

test('messages written offline outlive the chat and the page, and go out once and in order', async () => {
  const chat = await app.open();
  // With the link down nothing goes out. The texts are out of alphabetical order, so that sorting
  // can't pass for the order of writing.
  app.sockets.last.drop();
  const ids = ['b', 'a'].map(write);
  chat.close();
  expect(shown(app.create())).toEqual(['b sending', 'a sending']);

  await restart();
  expect(sentTexts()).toEqual(['b', 'a']);
  const again = await app.open();
  expect(shown(again)).toEqual(['b sending', 'a sending']);
  for (const [index, text] of ['b', 'a'].entries())
    await app.push('chat.sent', echo(index + 1, ids[index]!, text));
  expect(shown(again)).toEqual(['b sent', 'a sent']);
  again.close();
  expect(shown(app.create())).toEqual(['b sent', 'a sent']);

  // After the echoes nothing may be left to send; an entry still kept would go out again here.
  await restart();
  expect(sentTexts()).toEqual([]);
});

it('a message whose answer was lost with the link is repeated before newer ones', async () => {
  write('a');
  await app.clock.advance(100);
  expect(sentTexts()).toEqual(['a']);
  // No answer to `a` has come, so it counts as unsent and goes first on the new link, ahead of
  // `b`.
  await app.reconnect(() => write('b'));
  await app.clock.advance(3100);
  expect(sentTexts()).toEqual(['a', 'b']);
});

it('a copy that the device already has as sent isn’t shown again as waiting', async () => {
  const chat = await app.open();
  const id = write('a');
  chat.close();
  // No echo has reached the outbox, which still has `a` as waiting. The saved copy bears the same
  // client id, so the two make one row, and the sent one wins.
  await app.messages.save('p_1_5', [ChatMessage.fromJson(echo(1, id, 'a') as never)]);
  expect(shown(app.create())).toEqual(['a sent']);
});

it.each([
  ['refused while no chat was open', true],
  ['never sent, to somebody who isn’t a friend', false],
])('a message %s is shown as failed until it is deleted', async (_what, isFriend) => {
  // The empty friend list has to be loaded before writing; then the message fails on the device
  // and nothing goes over the link.
  if (!isFriend) app.replies['/api/im/friend/list'] = () => [];
  await app.controller.refreshHome();
  const chat = await app.open();
  const id = write('a');
  chat.close();
  await app.clock.advance(100);
  expect(sentTexts()).toEqual(isFriend ? ['a'] : []);
  if (isFriend)
    await app.push('sys', { event: 'chat_send_failed', client_msg_id: id, error_code: 'need_friend_verify' });
  await restart();
  expect(sentTexts()).toEqual([]);
  const again = await app.open();
  expect(shown(again)).toEqual(['a failed']);
  expect(again.state.messages[0]?.content.need_friend_verify).toBe(true);
  await again.hideForMe([id]);
  expect(shown(app.create())).toEqual([]);
  expect(app.outbox.messagesOf('p_1_5')).toEqual([]);
});

const hiddenOnService = () =>
  app.calls('/api/im/message/hide').flatMap(({ body }) => JSON.parse(String(body)).msg_ids);

it('a message deleted before it went out never does, and one on the wire is recalled and stays deleted', async () => {
  const chat = await app.open();
  const onTheWire = write('a');
  await app.clock.advance(100);
  await chat.hideForMe([onTheWire]);
  // The service may report the message by either event. Neither may bring the row back, and one
  // recall goes out for both.
  for (const type of ['chat.sent', 'chat.message']) await app.push(type, echo(1, onTheWire, 'a'));
  await app.clock.advance(200);
  expect([sentTexts(), shown(chat), app.messages.loadSync('p_1_5')]).toEqual([['a'], [], []]);
  expect([app.sent('chat.recall'), hiddenOnService()]).toEqual([[{ msg_id: 'm0001' }], ['m0001']]);
  // `b` is written and deleted in one go, which leaves no time for it to go out.
  await app.reconnect(() => void chat.hideForMe([write('b')]));
  await app.clock.advance(1000);
  // The link may have been lost with the recall. Its writer has asked for none, and hears of no refusal.
  expect([sentTexts(), shown(chat), app.sent('chat.recall')]).toEqual([[], [], [{ msg_id: 'm0001' }]]);
  await app.push('chat.recall_result', { msg_id: 'm0001' }, { code: 400, msg: 'recall timeout' });
  expect(app.toasts).toEqual([]);
});

it.each([
  ['link', () => app.reconnect(() => {}), 0],
  ['page', restart, 0],
  ['link, and others go on writing', () => app.reconnect(() => {}), 45],
])(
  'one deleted on the wire is recalled also when the answer is lost with the %s',
  async (_what, lose, more) => {
    const chat = await app.open();
    const id = write('a');
    await app.clock.advance(100);
    await chat.hideForMe([id]);
    chat.close();
    const now = { created_at: new Date(app.clock.now()).toISOString() };
    // No event is pushed here: the id `m0001`, which the recall needs, can be learnt just from
    // what is stored, in the last case behind 45 newer messages.
    app.stored = [echo(1, id, 'a'), ...messages(2, 1 + more, now)];
    await lose();
    await app.clock.advance(200);
    expect([app.sent('chat.recall'), hiddenOnService()]).toEqual([[{ msg_id: 'm0001' }], ['m0001']]);
  },
);

it('one that another tab has deleted on the wire stays out of an open chat', async () => {
  const chat = await app.open();
  const id = write('a');
  await app.clock.advance(100);
  // What the news of the deletion does here.
  app.outbox.withdraw([id]);
  await app.push('chat.message', echo(1, id, 'a'));
  expect(shown(chat)).toEqual([]);
});

it('a deleted message that is posted again under its id stays with the others', async () => {
  const post = () =>
    app.outbox.post(privateChat, 'text', { text: 'a' }, {}, { clientMsgId: 'c_mass' }).clientMsgId;
  const chat = await app.open();
  app.outbox.withdraw([post()]);
  // The argument is evaluated first, so the second posting comes before the echo and undoes the
  // withdrawal. Otherwise the echo would set off a recall, as in the tests above.
  await app.push('chat.sent', echo(1, post(), 'a'));
  expect([shown(chat), app.sent('chat.recall')]).toEqual([['a sent'], []]);
});

it('a failed message goes out again under its id', async () => {
  const chat = await app.open();
  const id = write('a');
  await app.push('sys', { event: 'chat_send_failed', client_msg_id: id }, { msg: '太快了' });
  expect([shown(chat), app.toasts]).toEqual([['a failed'], ['太快了']]);
  app.outbox.repeat(id);
  await app.clock.advance(1000);
  expect(shown(chat)).toEqual(['a sending']);
  expect(app.sent('chat.send').map((data) => data.client_msg_id)).toEqual([id, id]);
});

it('another account neither sends nor shows them, and their own user’s next session does', async () => {
  app.sockets.last.drop();
  write('a');
  await restart(5);
  expect(sentTexts()).toEqual([]);
  // User 5 is the other end of the same conversation, so a row that wasn't kept apart by account
  // would turn up here.
  expect(shown(await app.open({ peerUid: 1, title: '用户1' }))).toEqual([]);
  await restart(1);
  expect(sentTexts()).toEqual(['a']);
});
