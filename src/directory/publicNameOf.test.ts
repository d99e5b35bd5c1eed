/*
 * Checks the order in which publicNameOf falls back from one name to the next. Before each case,
 * surround puts user 1 among friends, groups, chats and members. Each row of the table then gives
 * a target and the name that has to come out.
 */
import { beforeEach, expect, it } from 'vitest';
import { ConversationItem, GroupInfo } from '@/service';
import { publicNameOf } from './publicNameOf';
import { surround } from './testing';

/**
 * Stands in each remark and chat title below, so a name taken from one of those fails its case.
 */
const note = '老赖别借钱';

beforeEach(() =>
  surround({
    friends: [
      { id: 2, nickname: '陈屿', remark: note },
      { id: 3, username: 'zr3', remark: note },
    ],
    groups: [new GroupInfo({ groupId: 'g', name: '徒步' })],
    conversations: [
      new ConversationItem({ chatType: 'group', groupId: 'h', title: note, name: '家人', groupRemark: note }),
      ConversationItem.fromJson({ title: note, peer: { id: 4, nickname: '周牧野', remark: note } }),
    ],
    members: { g: { 2: '队长', 5: '阿明', 6: ' ' } },
  }),
);

// Member 6 is called ' ', which trims to nothing; as 6 is neither a friend nor a chat's peer, ''
// remains.
it.each([
  ['a friend', { peerUid: 2 }, '陈屿'],
  ['a friend without a nickname', { peerUid: 3 }, 'zr3'],
  ['a friend in a group', { peerUid: 2, groupId: 'g' }, '队长'],
  ['a friend in a group that tells no name', { peerUid: 3, groupId: 'g' }, 'zr3'],
  ['a member', { peerUid: 5, groupId: 'g' }, '阿明'],
  ['a nameless member', { peerUid: 6, groupId: 'g' }, ''],
  ['a stranger with a chat', { peerUid: 4 }, '周牧野'],
  ['the user', { peerUid: 1 }, '小满'],
  ['the user in a group', { peerUid: 1, groupId: 'g' }, '小满'],
  ['a group', { groupId: 'g' }, '徒步'],
  ['a group with a remark', { groupId: 'h' }, '家人'],
  ['a group that nobody knows', { groupId: 'x' }, ''],
  ['the file transfer', { peerUid: 1, conversationId: 'fh_1' }, '文件传输助手'],
])('the public name of %s', (_who, target, name) => {
  expect(publicNameOf(target)).toBe(name);
});
