import { beforeEach, expect, it, test } from 'vitest';
import { ChatMessage } from '@/service';
import type { ChatStore } from './ChatStore';
import { message, TestChats } from './testing';

let app: TestChats;

beforeEach(async () => {
  app = new TestChats();
  await app.signIn();
});

/** As the composer does. */
function write(chat: ChatStore, clientMsgId: string, status = 'sending'): void {
  const row = {
    msgId: clientMsgId,
    clientMsgId,
    fromUid: 1,
    toUid: 5,
    conversationId: 'p_1_5',
    content: { text: clientMsgId },
    status,
    createdAt: new Date(app.clock.now()).toISOString(),
  };
  chat.addPending(new ChatMessage(row));
  if (status === 'sending') app.im.sendChat(clientMsgId, 5, { clientMsgId });
}

/** The page ends without a word, and a new one starts on the same device. */
async function restart(uid = 1): Promise<void> {
  const { preferences, clock } = app;
  app.im.dispose();
  app = new TestChats();
  for (const key of preferences.keys().filter((name) => name.startsWith('im_outbox_')))
    await app.preferences.set(key, preferences.getString(key)!);
  await app.clock.advance(clock.now() - app.clock.now());
  app.replies['/api/login/check'] = () => ({ id: uid, token: `token-${uid}` });
  await app.signIn();
}

const sentIds = () => app.sent('chat.send').map((data) => data.client_msg_id);
const shown = (chat: ChatStore) => chat.state.messages.map(({ text, status }) => `${text} ${status}`);
const echo = (number: number, clientMsgId: string) =>
  message(number, { from_uid: 1, to_uid: 5, client_msg_id: clientMsgId, content: { text: clientMsgId } });

test('messages written offline outlive the chat and the page, and go out once and in order', async () => {
  const chat = await app.open();
  app.sockets.last.drop();
  for (const id of ['c_2', 'c_1']) write(chat, id);
  chat.close();
  expect(shown(app.create())).toEqual(['c_2 sending', 'c_1 sending']);

  await restart();
  expect(sentIds()).toEqual(['c_2', 'c_1']);
  const again = await app.open();
  expect(shown(again)).toEqual(['c_2 sending', 'c_1 sending']);
  for (const [index, id] of ['c_2', 'c_1'].entries()) await app.push('chat.sent', echo(index + 1, id));
  expect(shown(again)).toEqual(['c_2 sent', 'c_1 sent']);
  again.close();
  expect(shown(app.create())).toEqual(['c_2 sent', 'c_1 sent']);

  await restart();
  expect(sentIds()).toEqual([]);
});

it('a message whose answer was lost with the link is repeated before newer ones', async () => {
  const chat = await app.open();
  write(chat, 'c_1');
  await app.clock.advance(100);
  expect(sentIds()).toEqual(['c_1']);
  await app.reconnect(() => write(chat, 'c_2'));
  await app.clock.advance(100);
  expect(sentIds()).toEqual(['c_1', 'c_2']);
});

it('a copy that the device already has as sent isn’t shown again as waiting', async () => {
  const chat = await app.open();
  write(chat, 'c_1');
  chat.close();
  await app.messages.save('p_1_5', [ChatMessage.fromJson(echo(1, 'c_1') as never)]);
  expect(shown(app.create())).toEqual(['c_1 sent']);
});

it.each([
  ['refused while no chat was open', 'sending', { error_code: 'need_friend_verify' }],
  ['never sent, to somebody who isn’t a friend', 'failed', undefined],
])('a message %s is shown as failed until it is deleted', async (_what, status, refusal) => {
  const chat = await app.open();
  write(chat, 'c_1', status);
  chat.close();
  await app.clock.advance(100);
  if (refusal) await app.push('sys', { event: 'chat_send_failed', client_msg_id: 'c_1', ...refusal });
  await restart();
  expect(sentIds()).toEqual([]);
  const again = await app.open();
  expect(shown(again)).toEqual(['c_1 failed']);
  if (refusal) expect(again.state.messages[0]?.content.need_friend_verify).toBe(true);
  await again.hideForMe(['c_1']);
  expect(shown(app.create())).toEqual([]);
  expect(app.outbox.messagesOf('p_1_5')).toEqual([]);
});

it('another account neither sends nor shows them, and their own user’s next session does', async () => {
  const chat = await app.open();
  app.sockets.last.drop();
  write(chat, 'c_1');
  await restart(5);
  expect(sentIds()).toEqual([]);
  expect(shown(await app.open({ peerUid: 1, title: '用户1' }))).toEqual([]);
  await restart(1);
  expect(sentIds()).toEqual(['c_1']);
});
