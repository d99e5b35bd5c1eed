/*
 * Checks the pure rules of a chat in tables: who may recall what, how a conversation is named,
 * what is known of a red packet and how read receipts add up. Apart from the recall table, whose
 * clock is fixed, nothing here depends on time.
 */
import { expect, test } from 'vitest';
import { ChatMessage, type ChatMessageFields } from '@/service';
import { noGroup } from './ChatGroup';
import { ChatIdentity } from './ChatIdentity';
import { withKnownMoney, withMyClaim } from './moneyKnowledge';
import { withStatus } from './ReadReceipts';
import { canRecall } from './recallRules';
import { groupChat, privateChat } from './testing';

/**
 * Three minutes after the messages' default time. That time has no zone and is read as UTC, so the
 * age is 180 s on any machine.
 */
const nowMs = Date.UTC(2024, 4, 1, 8, 3);
const message = (fields: Partial<ChatMessageFields> = {}) =>
  new ChatMessage({ msgId: '1', fromUid: 1, createdAt: '2024-05-01T08:00:00' }, fields);

const member = noGroup;
const admin = { ...noGroup, isManager: true };
// The number in each row is how many milliseconds later than `nowMs` the recall is tried: 999
// still makes 180 whole seconds, 1000 makes 181 and is refused.
test.each([
  ['one’s own after 180 whole seconds', {}, groupChat, member, 999, true],
  ['one’s own a moment later', {}, groupChat, member, 1000, false],
  ['a time with a zone', { createdAt: '2024-05-01T16:00:00+08:00' }, groupChat, member, 0, true],
  ['an unreadable time', { createdAt: 'soon' }, groupChat, member, 1e9, true],
  ['a local id', { msgId: 'fav_1' }, groupChat, admin, 0, false],
  ['another’s old message, as an admin', { fromUid: 2 }, groupChat, admin, 1e9, true],
  ['another’s message in a private chat', { fromUid: 5 }, privateChat, admin, 0, false],
  ['a message of another group', { groupId: '8' }, groupChat, admin, 0, false],
  ['a red packet', { msgType: 'red_packet' }, groupChat, admin, 0, false],
  ['a recalled one', { status: 'recalled' }, groupChat, admin, 0, false],
])('recall: %s', (_what, fields, target, group, laterMs, isAllowed) => {
  expect(canRecall(message(fields), new ChatIdentity(target, 1), group, nowMs + laterMs)).toBe(isAllowed);
});

// In the pair of 5 and 8 the smaller uid comes first. A given conversation id wins over the pair,
// and without a signed-in user there is no id.
test.each([
  [{ peerUid: 5, title: '' }, 8, 'p_5_8'],
  [{ peerUid: 8, title: '' }, 8, 'p_8_8'],
  [{ peerUid: 8, conversationId: 'fh_8', title: '' }, 8, 'fh_8'],
  [{ groupId: '7', title: '' }, 8, 'g_7'],
  [{ peerUid: 5, title: '' }, 0, ''],
])('the conversation of %j for user %i is "%s"', (target, myUid, conversationId) => {
  const chat = new ChatIdentity(target, myUid);
  expect(chat.conversationId).toBe(conversationId);
  expect([chat.isSelfChat, chat.isFileHelper]).toEqual([
    conversationId === 'p_8_8',
    conversationId === 'fh_8',
  ]);
});

const packet = (content: object) => message({ msgType: 'red_packet', content: content as never });
test('a red packet that the user claimed says so, whatever a later copy leaves out', () => {
  // The uid in the claim is a string and still matches user 1, whose 88 is taken over.
  const row = withMyClaim(packet({ amount: 100, claims: [{ uid: '1', fen: 88 }] }), 1);
  expect(row.content).toMatchObject({ claimed_by_me: true, my_claim_fen: 88 });
  // The later copy knows just `claimed`; the amount and the user's own claim are filled in from
  // the row. As `toEqual` is exact, the list of claims must not come along.
  expect(withKnownMoney(packet({ claimed: 2 }), row, 1).content).toEqual({
    claimed: 2,
    amount: 100,
    claimed_by_me: true,
    my_claim_fen: 88,
  });
});

// The message starts with reader 2. Hearing of 2 again leaves the count at 1, and a count sent as
// the string '7' becomes a number. In a group, a status of read isn't taken over, since one reader
// doesn't speak for all.
test.each([
  ['a new reader', { by_uid: 3 }, false, { readUids: [2, 3], readCount: 2 }],
  ['a known reader', { by_uid: 2 }, false, { readUids: [2], readCount: 1 }],
  [
    'a count of the service',
    { read_count: '7', receiver_count: 9 },
    false,
    { readCount: 7, receiverCount: 9 },
  ],
  ['a private chat', { status: 'read' }, false, { status: 'read' }],
  ['a group', { status: 'read' }, true, { status: 'sent' }],
])('read status: %s', (_what, data, isGroup, expected) => {
  expect(withStatus(message({ readUids: [2], readCount: 1 }), data, isGroup)).toMatchObject(expected);
});
