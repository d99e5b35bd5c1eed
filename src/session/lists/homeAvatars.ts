/*
 * Collects the avatars that lists of conversations, friends and groups show, with repeats and
 * empty strings left in.
 */
import type { ConversationItem, FriendUser, GroupInfo } from '@/service';

/**
 * The rows' own pictures come before the faces of group members; a peer that isn't known gives an
 * empty string.
 */
export function conversationAvatars(rows: readonly ConversationItem[]): string[] {
  const groups = rows.filter((row) => row.chatType === 'group');
  return [
    ...rows.map((row) => (row.chatType === 'group' ? row.avatar : (row.peer?.avatar ?? ''))),
    ...groups.flatMap((row) => row.memberFaces.map((face) => face.avatar)),
  ];
}

export function friendAvatars(friends: readonly FriendUser[]): string[] {
  return friends.map((friend) => friend.avatar);
}

export function groupAvatars(groups: readonly GroupInfo[]): string[] {
  return groups.flatMap((group) => [group.avatar, ...group.collageFaces.map((face) => face.avatar)]);
}
