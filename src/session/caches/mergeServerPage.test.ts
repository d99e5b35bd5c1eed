import { expect, test } from 'vitest';
import { ChatMessage, type ChatMessageFields } from '@/service';
import { mergeServerPage } from './mergeServerPage';
import { withoutGap } from './withoutGap';

/** Message "3" was written in minute 3. */
function message(msgId: string, fields: Partial<ChatMessageFields> = {}): ChatMessage {
  const minute = msgId.replace(/\D/g, '').padStart(2, '0').slice(-2);
  return new ChatMessage({ msgId, fromUid: 1, createdAt: `2024-01-01T00:${minute}:00` }, fields);
}
const ids = (list: readonly ChatMessage[]) => list.map(({ msgId }) => msgId).join(' ');

test.each([
  ['a page goes in by time', [message('1'), message('3')], [message('2')], '1 2 3'],
  ['a "Z" makes no difference', [message('2')], [message('1', { createdAt: '2024-01-01T00:02:00Z' })], '1 2'],
  ['an unreadable time comes first', [message('1')], [message('9', { createdAt: 'soon' })], '9 1'],
  [
    'the copy of the service replaces the pending message',
    [message('c_5', { clientMsgId: 'c_5' }), message('local_6')],
    [message('5', { clientMsgId: 'c_5' })],
    '5 local_6',
  ],
  [
    'a client id counts for its sender only',
    [message('1', { clientMsgId: 'c_5' }), message('c_5', { clientMsgId: 'c_5' })],
    [message('2', { clientMsgId: 'c_5', fromUid: 2 })],
    '1 2 c_5',
  ],
  [
    'a message that got another id is not doubled',
    [message('1', { clientMsgId: 'c_5' })],
    [message('2', { clientMsgId: 'c_5' })],
    '2',
  ],
])('merge: %s', (_, local, incoming, expected) => {
  expect(ids(mergeServerPage(local, incoming))).toBe(expected);
});

test('merge keeps the newest, and pending messages besides', () => {
  const local = [message('1'), message('2'), message('3'), message('c_1')];
  expect(ids(mergeServerPage(local, [message('4')], 2))).toBe('3 4 c_1');
});

test('a recall is never undone', () => {
  const recalled = message('1', { status: 'recalled' });
  expect(mergeServerPage([recalled], [message('1')])).toEqual([recalled]);
  expect(mergeServerPage([message('1')], [recalled])).toEqual([recalled]);
});

test('read figures never fall, all else is taken from the newer copy', () => {
  const held = message('1', { readUids: [2, 3], receiverCount: 5, status: 'read' });
  const [merged] = mergeServerPage(
    [held],
    [message('1', { readUids: [4], readCount: 1, content: { text: 'new' } })],
  );
  expect(merged).toMatchObject({
    readCount: 2,
    readUids: [2, 3],
    receiverCount: 5,
    status: 'read',
    content: { text: 'new' },
  });
});

const list = ['1', '2', '3', '7', '8', '9', 'c_1'].map((id) => message(id));
test.each([
  ['a row that is known to follow the others joins the page', ['9'], ['8', '9'], '1 2 3 7 8 9 c_1'],
  ['rows that came one by one prove nothing', ['7', '8', '9'], ['8', '9'], '8 9 c_1'],
  ['a page beyond the list leaves only pending rows', [], ['11', '12'], 'c_1'],
  ['rows after a gap, older than the joined list, go', ['1', '2'], ['8', '9'], '3 7 8 9 c_1'],
])('gap: %s', (_, afterGap, page, expected) => {
  const rest = withoutGap(
    list,
    new Set(afterGap),
    page.map((id) => message(id)),
  );
  expect(ids(rest)).toBe(expected);
});
