import { nav } from '@/nav';
import { FriendUser } from '@/service';
import { friendList, sessionController } from '@/session';
import type { ChatStore } from './ChatStore';

/** Asks the peer of a private chat to become friends, which the service wants before it delivers messages. */
export async function sendFriendVerify({ isGroup, target }: ChatStore): Promise<void> {
  const { peerUid = 0, title, avatar } = target;
  if (isGroup || peerUid < 1) return;
  const peer = friendList.findFriend(peerUid) ?? new FriendUser({ id: peerUid, nickname: title, avatar });
  const user = peer.copyWith({ relation: 'none' });
  if (await nav.open('friend-verify', { user, source: 'chat' })) await sessionController.refreshHome();
}
