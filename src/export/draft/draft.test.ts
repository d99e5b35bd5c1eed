/*
 * Checks the words that stand for a message on a page, and the record built from a whole draft.
 */
import { expect, it } from 'vitest';
import { ChatMessage } from '@/service';
import { buildHistoryContent } from './buildHistoryContent';
import type { ChatExportDraft } from './ChatExportDraft';
import { messageBody } from './messageBody';

// Voice and file have no content here, so they show the defaults. The card's own text '[名片]x' must
// give way to words made from its nickname.
it.each([
  ['text', { text: ' 好 ' }, '好'],
  ['voice', {}, '[语音 0秒]'],
  ['file', {}, '[文件] 文件'],
  ['text', { text: '[名片]x', user_card: { nickname: '陈屿' } }, '[名片]陈屿'],
  ['chat_history', { text: '里面' }, '[聊天记录]'],
])('a %s with %j reads %s', (msgType, content, body) => {
  expect(messageBody(new ChatMessage({ msgType, content }), 1)).toBe(body);
});

it('the record of an export holds what was said, oldest first, with the digits of long numbers', () => {
  const said = (msgId: string, createdAt: string, more: object = {}) =>
    new ChatMessage({ msgId, createdAt, fromUid: 2, ...more });
  // Of the five messages only a and b remain: one has no id, c is recalled and d is a system
  // message. They are given as b, a and must come out as a, b by createdAt. The blank title makes
  // the merge title step in.
  const draft = {
    format: 'history',
    conversationTitle: '陈屿',
    title: ' ',
    isGroup: false,
    myUid: 1,
    memberNames: new Map(),
    memberAvatars: new Map([[2, 'two.png']]),
    messages: [
      said('b', '2', { msgType: 'voice' }),
      said('a', '1', { content: { n: 12345678901234567890n } }),
      said('', '1'),
      said('c', '1', { status: 'recalled' }),
      said('d', '1', { msgType: 'system' }),
    ],
  } as Partial<ChatExportDraft> as ChatExportDraft;
  expect(buildHistoryContent(draft)).toMatchObject({
    title: '陈屿的聊天记录',
    source_chat_type: 'private',
    items: [
      { msg_id: 'a', from_name: '陈屿', from_avatar: 'two.png', content: { n: 12345678901234567890n } },
      { msg_id: 'b', msg_type: 'voice' },
    ],
  });
});
