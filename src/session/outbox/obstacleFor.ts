import { intOf } from '@/base';
import type { FriendUser, GroupInfo } from '@/service';
import type { Obstacle, PostTarget } from './Post';

interface Viewer {
  myUid: number;
  friends: readonly FriendUser[];
  /** Until the friends have been loaded, nobody counts as a stranger. */
  isFriendListKnown: boolean;
  groupInfo: (groupId: string) => GroupInfo | undefined;
}

/** What the device knows to stand between the user and a target. The service checks all the same. */
export function obstacleFor({ peerUid = 0, groupId }: PostTarget, viewer: Viewer): Obstacle | undefined {
  if (groupId) {
    const info = viewer.groupInfo(groupId);
    return info && isSilenced(info, viewer.myUid) ? 'muted' : undefined;
  }
  return isStranger(peerUid, viewer) ? 'stranger' : undefined;
}

/** Whether one has to ask before writing to somebody. */
export function isStranger(
  peerUid: number,
  { myUid, friends, isFriendListKnown }: Omit<Viewer, 'groupInfo'>,
): boolean {
  if (peerUid < 1 || peerUid === myUid || !isFriendListKnown) return false;
  return !friends.some(({ id, status }) => id === peerUid && status !== 'black');
}

function isSilenced(info: GroupInfo, myUid: number): boolean {
  const me = info.members.find((member) => intOf(member.user_id) === myUid);
  const isManager =
    info.ownerId === myUid || [info.role, me?.role].some((role) => role === 'owner' || role === 'admin');
  return !isManager && (info.manageBool('mute_all') || me?.mute === true);
}
