/*
 * Checks the label under a user's own message for private chats and groups, one row for each
 * combination of message and rules.
 */
import { expect, test } from 'vitest';
import { ChatMessage, type ChatMessageFields } from '@/service';
import { messageStatus } from './messageStatus';

const inPrivate = { isGroup: false, showsReadStatus: true, readReceipt: undefined };
const inGroup = { ...inPrivate, isGroup: true };

// The status is compared trimmed and in lower case, so 'Sending ' counts as sending. In a group
// the number of readers replaces the status, and it stops at 99999, as 123456 shows.
test.each<[Partial<ChatMessageFields>, Partial<typeof inPrivate> | { readReceipt: boolean }, string]>([
  [{ status: 'Sending ' }, inPrivate, '发送中'],
  [{ status: 'failed' }, inPrivate, ''],
  [{ status: 'read' }, inPrivate, '已读'],
  [{ status: 'read' }, { ...inPrivate, showsReadStatus: false }, '已发送'],
  [{ status: 'delivered' }, inPrivate, '已发送'],
  [{ status: 'recalled' }, inPrivate, ''],
  [{}, inGroup, '0人已读'],
  [{ readUids: [2, 3] }, inGroup, '2人已读'],
  [{ readCount: 123_456 }, inGroup, '99999人已读'],
  [{ status: 'sending' }, inGroup, ''],
  [{ msgId: 'c_1' }, inGroup, ''],
  [{ readCount: 3 }, { ...inGroup, readReceipt: false }, ''],
  [{ msgType: 'system' }, inGroup, ''],
])('%j under %j', (fields, rules, label) => {
  // The id 'm1' is only a default: a row's `msgId`, such as 'c_1', takes its place.
  expect(messageStatus(new ChatMessage({ msgId: 'm1' }, fields), { ...inPrivate, ...rules })).toBe(label);
});
