import { FileTransferHelper, type PostTarget } from '@/session';
import { directory } from './directory';

/**
 * The name by which everybody knows a chat, or a person. With both ids it is the person's name in that group.
 *
 * Notes about friends and remarks on groups are for the user's eyes only, and titles of chats are made of them. So
 * whatever leaves the device takes its names from here. Empty when the device knows no such name.
 */
export function publicNameOf({ peerUid = 0, groupId = '', conversationId = '' }: PostTarget): string {
  const { me, myUid } = directory;
  if (FileTransferHelper.isHelperCid(conversationId, myUid)) return FileTransferHelper.title;
  if (peerUid < 1) return nameOfGroup(groupId);
  if (peerUid === myUid) return ownName(me);
  const inGroup = groupId && directory.membersOf(groupId).get(peerUid)?.name.trim();
  return inGroup || ownName(directory.friends.find(({ id }) => id === peerUid)) || ownName(peerOf(peerUid));
}

function nameOfGroup(groupId: string): string {
  if (!groupId) return '';
  const isIt = (group: { groupId: string }) => group.groupId === groupId;
  const known = [
    directory.groups.find(isIt),
    directory.conversations.find(isIt),
    directory.openedGroup(groupId),
  ];
  return known.map((group) => group?.name.trim()).find(Boolean) ?? '';
}

/** The other side of a chat, who need not be a friend. */
function peerOf(uid: number) {
  return directory.conversations.find(({ peer }) => peer?.id === uid)?.peer;
}

function ownName(person: { nickname: string; username: string } | null | undefined): string {
  return person?.nickname.trim() || person?.username.trim() || '';
}
