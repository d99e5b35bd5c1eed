import { type JsonMap, lineOf, textOf } from '@/base';
import { nav } from '@/nav';
import { FriendUser } from '@/service';
import { friendList, sessionController } from '@/session';
import { uidOf } from './model/readMoment';

/** Opens the card of somebody who posted, liked or commented. A stranger is shown as the moment knows them. */
export async function openMomentUser(user: JsonMap, uid = uidOf(user.id ?? user.user_id)): Promise<void> {
  if (uid < 1) return;
  if (uid === sessionController.myUid) return void (await nav.open('own-profile'));
  const username = lineOf(user.username).trim();
  const stranger = new FriendUser({
    id: uid,
    nickname: lineOf(user.nickname).trim() || username || '用户',
    username,
    avatar: textOf(user.avatar),
    relation: 'stranger',
  });
  await nav.open('friend-profile', { user: friendList.findFriend(uid) ?? stranger });
}
