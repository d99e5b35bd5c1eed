import { firstOf, intOf, type JsonMap, textOf } from '@/base';
import { chatOpen, friendList, groupList } from '@/session';

/** Whom an entry is about, as the given keys name them. */
export function peerOf(entry: JsonMap, uidKeys: readonly string[]) {
  const peerUid = uidKeys.map((key) => intOf(entry[key])).find((uid) => uid > 0) ?? 0;
  const groupId = textOf(entry.group_id).trim();
  return { peerUid, groupId, isThere: peerUid > 0 || groupId !== '' };
}

/** Opens the chat with the other side of an entry. A group's red packet leads to the group. */
export async function openPeer(
  entry: JsonMap,
  { peerUid, groupId }: { peerUid: number; groupId: string },
  kinds: readonly string[],
): Promise<void> {
  if (groupId) {
    // The entry names a member, if anybody.
    const group = groupList.state.groups.find((one) => one.groupId === groupId);
    return chatOpen.openGroup(groupId, group?.name || '群聊', { groupAvatar: group?.avatar });
  }
  const keyed = (what: string) => textOf(firstOf(entry, ...kinds.map((kind) => `${kind}_${what}`))).trim();
  const name = friendList.findFriend(peerUid)?.displayName || keyed('name') || '聊天';
  await chatOpen.openPrivate(peerUid, name, keyed('avatar'));
}
