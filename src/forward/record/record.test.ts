import { beforeEach, expect, it } from 'vitest';
import { ChatMessage } from '@/service';
import { surround } from '../testing';
import { buildMergeContent, sortChronological } from './buildMergeContent';
import { ChatHistoryUtil } from './ChatHistoryUtil';

beforeEach(() => surround({ friends: [{ id: 2, nickname: '陈屿', avatar: 'two.png' }] }));

it('reads records that were written by hand', () => {
  expect(ChatHistoryUtil.parseItems('junk')).toEqual([]);
  const items = ChatHistoryUtil.parseItems([1, null, { content: 'hi', from_uid: '42', status: 'recalled' }]);
  expect(items.map(ChatHistoryUtil.messageFromItem)).toMatchObject([
    { msgType: 'text', fromUid: 42, content: { text: 'hi' }, status: 'sent' },
  ]);
});

it.each([
  [{ from_uid: 2, from_name: '用户2' }, '陈屿: '],
  [{ from_uid: 2, from_name: '2' }, '陈屿: '],
  [{ from_uid: 2, from_name: '岛主', msg_type: 'image' }, '岛主: [图片]'],
  [{ from_uid: 1, content: { text: 'hi' } }, '小满: hi'],
  [{ from_uid: 9 }, '用户: '],
])('the line of %j', (item, line) => {
  expect(ChatHistoryUtil.previewLine(item)).toBe(line);
});

it('a stranger is called what the chat is called, or else keeps the number', () => {
  expect(ChatHistoryUtil.resolveSenderName(9, new Map([[9, ' ']]), ' 客服 ')).toBe('客服');
  expect(ChatHistoryUtil.resolveSenderName(9, new Map([[9, '用户9']]))).toBe('用户9');
});

const from = (...uids: number[]) => uids.map((fromUid) => new ChatMessage({ fromUid }));

it.each([
  ['my own', false, from(1, 1), '小满的聊天记录'],
  ['of both', false, from(1, 2, 1), '小满与陈屿的聊天记录'],
  ['of nobody', false, from(0), '陈屿和小满的聊天记录'],
  ['of one in a group', true, from(3), '阿明的聊天记录'],
  ['of an unknown one in a group', true, from(4), '用户的聊天记录'],
  ['of several in a group', true, from(3, 4), '陈屿的聊天记录'],
])('the title of messages %s', (_whose, isGroup, messages, title) => {
  const memberNames = new Map(isGroup ? [[3, '阿明']] : []);
  const parts = { chatName: '陈屿', isGroup, messages, myName: '小满', myUid: 1, memberNames };
  expect(ChatHistoryUtil.buildMergeTitle(parts)).toBe(title);
});

it('writes the oldest first, with the names and pictures that the reader may not know', () => {
  const message = (msgId: string, createdAt: string, fromUid: number, msgType = 'text') =>
    new ChatMessage({ msgId, createdAt, fromUid, msgType, content: { text: msgId } });
  const messages = [
    message('c', '', 1),
    message('b', '2', 2),
    message('a', '2', 3),
    message('x', '1', 2, 'call'),
  ];
  expect(
    sortChronological(messages)
      .map(({ msgId }) => msgId)
      .join(''),
  ).toBe('xabc');
  const memberAvatars = new Map([[3, ' three.png ']]);
  expect(buildMergeContent({ isGroup: true, messages, title: ' t ', memberAvatars })).toMatchObject({
    title: ' t ',
    source_chat_type: 'group',
    items: [
      { msg_id: 'a', from_name: '用户', from_avatar: 'three.png' },
      { msg_id: 'b', from_name: '陈屿', from_avatar: 'two.png' },
      { msg_id: 'c', from_name: '小满', from_avatar: 'me.png' },
    ],
  });
});
