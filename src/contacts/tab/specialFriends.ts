import { FriendUser, type UserSession } from '@/service';

/** Whom the user wants to find at once: their name carries a star, or a tag tells of one. */
function isSpecial({ displayName, tags }: FriendUser): boolean {
  return /[⭐★☆]/u.test(displayName) || tags.includes('特别') || tags.includes('星标');
}

function isFileHelper({ relation, nickname, username }: FriendUser): boolean {
  return relation === 'file_helper' || (nickname === '文件传输助手' && username === 'filehelper');
}

export function specialFriends(friends: readonly FriendUser[], myUid: number): FriendUser[] {
  return friends.filter((friend) => friend.id !== myUid && isSpecial(friend) && !isFileHelper(friend));
}

/** The user as one of their own contacts. */
export function selfAsContact(session: UserSession | null): FriendUser | undefined {
  if (!session || session.id < 1) return undefined;
  const { id, nickname, username, avatar } = session;
  return new FriendUser({ id, nickname: nickname || username, username, avatar, relation: 'self' });
}
