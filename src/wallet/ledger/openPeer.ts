import { firstOf, intOf, type JsonMap, textOf } from '@/base';
import { nav } from '@/nav';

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
  const keyed = (what: string) => textOf(firstOf(entry, ...kinds.map((kind) => `${kind}_${what}`))).trim();
  const name = keyed('name');
  await (groupId
    ? nav.open('chat', { groupId, title: name || '群聊' })
    : nav.open('chat', { peerUid, title: name || '聊天', avatar: keyed('avatar') }));
}
