/*
 * Makes a friend's card with the nickname from publicNameOf, so that the user's own remark stays
 * out of it.
 */
import { type FriendUser, type UserCard, UserCardMessage } from '@/service';
import { publicNameOf } from './publicNameOf';

/** What a message carries that recommends somebody. */
export function userCardOf({ id, username, avatar }: FriendUser): UserCard {
  const nickname = publicNameOf({ peerUid: id });
  return UserCardMessage.normalizeCard({ user_id: id, nickname, username, avatar });
}
