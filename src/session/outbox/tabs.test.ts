import { expect, test } from 'vitest';
import { type HttpReply, type HttpRequest, localFile } from '@/platform';
import { jsonReply } from '@/platform/testing';
import { type Data, pathOf, TestSession } from '../testing';

const peer = { peerUid: 5 };

async function openTab(beside?: TestSession): Promise<TestSession> {
  const tab = new TestSession(beside?.tabs.openAnother(), beside?.files);
  tab.replies['/api/im/friend/list'] = () => [{ id: 5, relation: 'friend' }];
  tab.replies['/api/upload/file'] = () => ({ url: '/u/1' });
  await tab.signIn();
  return tab;
}

async function pass(...tabs: TestSession[]): Promise<void> {
  for (let step = 0; step < 20; step++) {
    for (const tab of tabs) await tab.clock.advance(50);
    await new Promise((resolve) => setTimeout(resolve));
  }
}

const sent = ({ sockets }: TestSession): Data[] =>
  sockets.last.sent.map((frame) => JSON.parse(frame)).filter(({ type }) => type === 'chat.send');
const shown = ({ outbox }: TestSession) => outbox.messagesOf('p_1_5').map(({ status }) => status);

test('the owner sends what another tab writes, and both know what became of it', async () => {
  const owner = await openTab();
  const other = await openTab(owner);
  const posted = other.outbox.post(peer, 'file', {}, { main: localFile(new Blob(['a']), 'a.pdf') });
  await pass(owner, other);
  // A link that is new asks for all that waits.
  other.sockets.last.drop();
  await pass(other);
  other.sockets.last.open();
  await pass(owner, other);
  const work = (tab: TestSession) => [tab.calls('/api/upload/file').length, sent(tab).length, shown(tab)];
  expect([work(owner), work(other)]).toEqual([
    [1, 1, ['sending']],
    [0, 0, ['sending']],
  ]);
  const data = { client_msg_id: posted.clientMsgId, msg_id: 'm1', from_uid: 1, conversation_id: 'p_1_5' };
  await owner.push('chat.sent', data);
  expect((await posted.outcome).message?.msgId).toBe('m1');
  expect([shown(owner), shown(other), await owner.files.keys()]).toEqual([[], [], []]);
});

test('the tab that wrote a message hears why the service refuses it', async () => {
  const owner = await openTab();
  const other = await openTab(owner);
  const answer = owner.transport.otherwise as (request: HttpRequest) => HttpReply;
  owner.transport.otherwise = (request) =>
    pathOf(request) === '/api/im/chat/send' ? jsonReply({ code: 400, msg: '不支持' }) : answer(request);
  const { outcome } = other.outbox.post(peer, 'location', {}, {}, { isRequest: true });
  await pass(owner, other);
  expect(await outcome).toEqual({ error: '不支持' });
  expect([shown(owner), shown(other)]).toEqual([[], []]);
});

test('what is deleted in one tab isn’t sent by another', async () => {
  const owner = await openTab();
  const other = await openTab(owner);
  owner.sockets.last.drop();
  const { clientMsgId } = owner.outbox.post(peer, 'text', { text: 'a' });
  await pass(other);
  expect(shown(other)).toEqual(['sending']);
  other.outbox.withdraw([clientMsgId]);
  await pass(owner);
  owner.sockets.last.open();
  await pass(owner, other);
  expect([sent(owner), sent(other), shown(owner)]).toEqual([[], [], []]);
});

test.each([
  ['a closed tab', (owner: TestSession) => owner.tabs.close()],
  [
    'a tab that sleeps',
    (owner: TestSession) => {
      owner.tabs.isAsleep = true;
    },
  ],
])('another tab sends what %s left, without a reload', async (_what, leave) => {
  const owner = await openTab();
  const other = await openTab(owner);
  owner.sockets.last.drop();
  owner.outbox.post(peer, 'text', { text: 'a' });
  await pass(other);
  leave(owner);
  other.outbox.post(peer, 'text', { text: 'b' });
  await pass(other);
  expect(sent(other).map(({ data }) => (data as Data).content)).toEqual([{ text: 'a' }, { text: 'b' }]);
});
