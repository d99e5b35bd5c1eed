/*
 * Follows a record from hand-written input through sender names, titles and order to the version
 * that goes out to others. The tests share the directory that is set up anew before each one. In
 * it the user has the id 1 and is called 小满, as the expected texts show.
 */
import { beforeEach, expect, it } from 'vitest';
import { surround } from '@/directory/testing';
import { ChatMessage, ConversationItem, GroupInfo } from '@/service';
import { buildMergeContent, sortChronological } from './buildMergeContent';
import { ChatHistoryUtil } from './ChatHistoryUtil';
import { withPublicNames } from './withPublicNames';

// Friend 5 and the group each have a remark besides their public name, so the tests can tell which
// of the two was used.
beforeEach(() =>
  surround({
    friends: [
      { id: 2, nickname: '陈屿', avatar: 'two.png' },
      { id: 5, nickname: '周牧野', remark: '老赖' },
    ],
    groups: [new GroupInfo({ groupId: 'g', name: '徒步' })],
    conversations: [new ConversationItem({ chatType: 'group', groupId: 'g', groupRemark: '讨债群' })],
  }),
);

it('reads records that were written by hand', () => {
  expect(ChatHistoryUtil.parseItems('junk')).toEqual([]);
  const items = ChatHistoryUtil.parseItems([1, null, { content: 'hi', from_uid: '42', status: 'recalled' }]);
  // The number and null are no maps and drop out. The id is read from a string, the bare content
  // becomes a text, and the item's status is ignored, so the message counts as sent.
  expect(items.map(ChatHistoryUtil.messageFromItem)).toMatchObject([
    { msgType: 'text', fromUid: 42, content: { text: 'hi' }, status: 'sent' },
  ]);
});

// A name that only repeats the id, or 我, gives way to the one from the directory, while a real one
// like 岛主 stays. The user's own name and a friend's remark win over what the record says, and an
// unknown id without a name ends as 用户.
it.each([
  [{ from_uid: 2, from_name: '用户2' }, '陈屿: '],
  [{ from_uid: 2, from_name: '2' }, '陈屿: '],
  [{ from_uid: 2, from_name: '岛主', msg_type: 'image' }, '岛主: [图片]'],
  [{ from_uid: 1, content: { text: 'hi' } }, '小满: hi'],
  [{ from_uid: 1, from_name: '满满' }, '小满: '],
  [{ from_uid: 2, from_name: '我' }, '陈屿: '],
  [{ from_uid: 5, from_name: '周牧野' }, '老赖: '],
  [{ from_uid: 9 }, '用户: '],
])('the line of %j', (item, line) => {
  expect(ChatHistoryUtil.previewLine(item)).toBe(line);
});

it('a stranger is called what the chat is called, or else keeps the number', () => {
  // The blank name counts as none and the directory doesn't know 9, so the trimmed fallback is
  // used. In the next case there is no fallback, and the placeholder itself is returned.
  expect(ChatHistoryUtil.resolveSenderName(9, new Map([[9, ' ']]), ' 客服 ')).toBe('客服');
  expect(ChatHistoryUtil.resolveSenderName(9, new Map([[9, '用户9']]))).toBe('用户9');
});

const from = (...uids: number[]) => uids.map((fromUid) => new ChatMessage({ fromUid }));

// A sender of 0 doesn't count, so that title is made of the chat's name and the user's. In a
// group, a single sender gives the title, and several give way to the name of the chat, which is
// 陈屿 here.
it.each([
  ['my own', false, from(1, 1), '小满的聊天记录'],
  ['of both', false, from(1, 2, 1), '小满与陈屿的聊天记录'],
  ['of nobody', false, from(0), '陈屿和小满的聊天记录'],
  ['of one in a group', true, from(3), '阿明的聊天记录'],
  ['of an unknown one in a group', true, from(4), '用户的聊天记录'],
  ['of several in a group', true, from(3, 4), '陈屿的聊天记录'],
])('the title of messages %s', (_whose, isGroup, messages, title) => {
  const memberNames = new Map(isGroup ? [[3, '阿明']] : []);
  const parts = { chatName: '陈屿', isGroup, messages, memberNames };
  expect(ChatHistoryUtil.buildMergeTitle(parts)).toBe(title);
});

it('writes the oldest first, with the names and pictures that the reader may not know', () => {
  const message = (msgId: string, createdAt: string, fromUid: number, msgType = 'text') =>
    new ChatMessage({ msgId, createdAt, fromUid, msgType, content: { text: msgId } });
  // Here x has the earliest time, a and b share one and are ordered by id, and c has none and goes
  // last.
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
  // The call is sorted above but can't be forwarded, so x has no item. User 3 has an avatar in the
  // map but no name anywhere, hence 用户; the other two come from the directory.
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

// A remark is replaced when it is the whole title or part of one built like those of
// buildMergeTitle. In a title with other wording it stays.
it.each([
  ['老赖', '周牧野'],
  ['讨债群的聊天记录', '徒步的聊天记录'],
  ['小满与老赖的聊天记录', '小满与周牧野的聊天记录'],
  ['我和老赖的旧账', '我和老赖的旧账'],
])('a kept record with the title %s goes out without the user’s own names', (title, publicTitle) => {
  const item = (from_name: string) => ({
    from_uid: 5,
    from_name,
    msg_type: 'text',
    content: { text: '老赖' },
  });
  // The same names occur again in a nested record, so the inner level has to be changed too. The
  // text 老赖 is something that was said and must stay in both.
  const recordOf = (title: string, name: string) => ({
    title,
    items: [item(name), { from_uid: 2, msg_type: 'chat_history', content: { title, items: [item(name)] } }],
  });
  expect(withPublicNames(recordOf(title, '老赖'))).toEqual(recordOf(publicTitle, '周牧野'));
  const clean = recordOf(publicTitle, '周牧野');
  // Compares identity: a record with nothing to replace comes back as the same object, not as a
  // copy.
  expect(withPublicNames(clean)).toBe(clean);
});
