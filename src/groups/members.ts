import { firstOf, isMap, type JsonMap, lineOf, textOf, truncatedIntOrNone } from '@/base';
import type { GroupInfo } from '@/service';

/** 0 when the record has no usable one. */
export function memberUid({ user_id }: JsonMap): number {
  return truncatedIntOrNone(user_id) ?? 0;
}

export function memberAvatar({ user }: JsonMap): string {
  return isMap(user) ? textOf(user.avatar) : '';
}

/** The name under which the group's page shows a member. */
export function gridName(member: JsonMap, showsNicknames: boolean): string {
  const nickname = lineOf(member.nickname);
  if (showsNicknames && nickname) return nickname;
  const user = isMap(member.user) ? member.user : {};
  return lineOf(firstOf(user, 'nickname', 'username')) || textOf(member.user_id);
}

/** The name under which lists of members show one, whatever the viewer's settings are. */
export function memberName(member: JsonMap): string {
  return lineOf(member.nickname).trim() || personName(member.user, member.user_id);
}

/** The name of somebody who need not be a member. */
export function personName(user: unknown, uid: unknown): string {
  const name = isMap(user) ? lineOf(firstOf(user, 'nickname', 'username')).trim() : '';
  return name || `用户${textOf(uid)}`;
}

export function isOwner({ role, ownerId }: GroupInfo, uid: number): boolean {
  return role === 'owner' || (uid > 0 && ownerId === uid);
}

export function isManager(group: GroupInfo, uid: number): boolean {
  return group.role === 'admin' || isOwner(group, uid);
}
