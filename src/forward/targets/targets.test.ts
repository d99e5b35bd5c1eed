/*
 * Checks the two sources of forward targets: the pick made from the directory, with its search and
 * order of choosing, and the stored recent keys with their limit and separation by account.
 */
import { expect, it } from 'vitest';
import { surround } from '@/directory/testing';
import { MemoryPreferences } from '@/platform/testing';
import { ConversationItem, FriendUser, GroupInfo } from '@/service';
import { ForwardRecentStore } from './ForwardRecentStore';
import { TargetPick } from './TargetPick';

it('offers the chats of the home, and everybody else to those who search', () => {
  const peer = (id: number, nickname: string) => new FriendUser({ id, nickname });
  // The friend with id 0, the group row without a `groupId` and the last row without a peer must
  // yield no target. The first two rows share peer 1 but stay apart, as the first is keyed by its
  // conversation id.
  surround({
    friends: [{ id: 0 }, { id: 2, nickname: '陈屿' }, { id: 3, username: 'Amy' }],
    groups: [new GroupInfo({ groupId: 'a', name: '徒步', memberCount: 7 })],
    conversations: [
      new ConversationItem({ conversationId: 'fh_1', peer: peer(1, '小满'), title: '文件传输助手' }),
      new ConversationItem({ conversationId: 'p_1_1', peer: peer(1, '小满') }),
      new ConversationItem({ conversationId: 'p_1_2', peer: peer(2, '陈屿') }),
      new ConversationItem({ conversationId: 'g_a', chatType: 'group', groupId: 'a', title: '徒步小队' }),
      new ConversationItem({ conversationId: 'g_', chatType: 'group' }),
      new ConversationItem({ conversationId: 'p_1_0' }),
    ],
  });
  // Excluding this chat takes it off the offered list only. Its friend stays in the catalog, which
  // is why p_2 can be chosen below.
  const pick = TargetPick.of('p_1_2');
  expect(pick.listed).toMatchObject([
    { key: 'fh_1', peerUid: 1, conversationId: 'fh_1' },
    { key: 'p_1', peerUid: 1 },
    { key: 'g_a', title: '徒步小队', memberCount: 7 },
  ]);
  pick.search(' AMY');
  expect(pick.listed.map(({ key }) => key)).toEqual(['p_3']);
  // p_3 goes on, off and on again, so it loses its first place and ends behind g_a and p_2.
  for (const key of ['p_3', 'g_a', 'p_2', 'p_3', 'p_3']) pick.toggle(key);
  // The choice among everybody is another one until it is taken over.
  pick.widen().toggle('p_1');
  expect(pick.chosenTargets.map(({ key }) => key)).toEqual(['g_a', 'p_2', 'p_3']);
});

it('remembers the twelve latest targets of each account, each once', async () => {
  let uid = 1;
  const store = new ForwardRecentStore(new MemoryPreferences(), () => uid);
  await store.addKeys(['g_9', 'p_3', 'p_4']);
  await store.addKeys(['p_3', '', 'p_3']);
  await store.addKeys([]);
  expect(store.load()).toEqual(['p_3', 'g_9', 'p_4']);
  // Thirteen keys, p_10 to p_22, are one too many: p_22 falls off the end, along with all that was
  // stored before.
  const many = Array.from({ length: 13 }, (_, index) => `p_${index + 10}`);
  await store.addKeys(many);
  expect(store.load()).toEqual(many.slice(0, 12));
  // The same store now reads under another account's key and finds nothing there.
  uid = 2;
  expect(store.load()).toEqual([]);
});
