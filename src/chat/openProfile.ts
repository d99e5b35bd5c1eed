import { nav } from '@/nav';
import { FriendUser } from '@/service';
import { friendList } from '@/session';
import type { ChatStore } from './ChatStore';

/** The page of somebody who was met in a chat. Whoever is no friend is shown as the chat knows them. */
export async function openProfile(uid: number, chat: ChatStore): Promise<void> {
  if (uid < 1) return;
  if (uid === chat.myUid) return void (await nav.open('own-profile'));
  const { target, isGroup, state } = chat;
  const known = friendList.state.friends.find((friend) => friend.id === uid);
  const member = state.group.members.get(uid);
  const isPeer = !isGroup && uid === target.peerUid;
  const stranger = new FriendUser({
    id: uid,
    nickname: member?.name || (isPeer && target.title) || '用户',
    avatar: member?.avatar || (isPeer && target.avatar) || '',
    relation: 'stranger',
  });
  const { groupId = '', title } = target;
  await nav.open('friend-profile', { user: known ?? stranger, groupId, groupName: groupId && title });
}
