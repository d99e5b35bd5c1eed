/** Empty while one of the two isn't known. */
export function privateConversationId(uid: number, otherUid: number): string {
  return uid < 1 || otherUid < 1 ? '' : `p_${Math.min(uid, otherUid)}_${Math.max(uid, otherUid)}`;
}

export function groupConversationId(groupId: string): string {
  return groupId && `g_${groupId}`;
}
