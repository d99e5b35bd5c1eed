import { nav } from '@/nav';
import { FriendUser, type UserCard, UserCardMessage } from '@/service';
import { friendList } from '@/session';
import type { ChatTarget } from './ChatIdentity';
import type { ChatState } from './ChatState';

interface ProfileChat {
  myUid: number;
  target: ChatTarget;
  isGroup: boolean;
  state: Pick<ChatState, 'group'>;
}

/**
 * The page of somebody who was met in a chat, or whose card was sent there. Whoever is no friend is shown as the chat
 * knows them.
 */
export async function openProfile(uid: number, chat: ProfileChat, card?: UserCard): Promise<void> {
  if (uid < 1) return;
  if (uid === chat.myUid) return void (await nav.open('own-profile'));
  const { target, isGroup, state } = chat;
  const known = friendList.findFriend(uid);
  const member = state.group.members.get(uid);
  const isPeer = !isGroup && uid === target.peerUid;
  const stranger = new FriendUser({
    id: uid,
    nickname:
      member?.name || (isPeer && target.title) || (card && UserCardMessage.previewName(card)) || '用户',
    username: card?.username ?? '',
    avatar: member?.avatar || (isPeer && target.avatar) || card?.avatar || '',
    relation: 'stranger',
  });
  const groupId = card || member?.hasLeft ? '' : target.groupId;
  await nav.open('friend-profile', { user: known ?? stranger, groupId, source: card && 'card' });
}
