import { intOf } from '@/base';

/** Empty while one of the two isn't known. */
export function privateConversationId(uid: number, otherUid: number): string {
  return uid < 1 || otherUid < 1 ? '' : `p_${Math.min(uid, otherUid)}_${Math.max(uid, otherUid)}`;
}

export function groupConversationId(groupId: string): string {
  return groupId && `g_${groupId}`;
}

/** The other side of a private conversation; 0 when the user isn't part of it. */
export function peerUidOf(conversationId: string, myUid: number): number {
  const uids = conversationId.startsWith('p_') ? conversationId.slice(2).split('_') : [];
  if (uids.length !== 2 || myUid < 1) return 0;
  const [first, second] = [intOf(uids[0]), intOf(uids[1])];
  if (first === myUid) return second;
  return second === myUid ? first : 0;
}

/** Empty for any other conversation than a group's. */
export function groupIdOf(conversationId: string): string {
  return conversationId.startsWith('g_') ? conversationId.slice(2) : '';
}
