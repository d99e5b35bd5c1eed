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
  const roles = [info.ownerId === myUid ? 'owner' : info.role, me?.role];
  const isOwner = roles.includes('owner');
  const isManager = isOwner || roles.includes('admin');
  return Boolean(
    silenceOf({ muteAll: info.manageBool('mute_all'), meMuted: me?.mute === true, isManager, isOwner }),
  );
}

interface Standing {
  muteAll: boolean;
  meMuted: boolean;
  /** The owner or an admin. */
  isManager: boolean;
  isOwner: boolean;
}

/** Which mute keeps somebody from speaking in a group. One of all spares its managers, one of a person only the owner. */
export function silenceOf({ muteAll, meMuted, isManager, isOwner }: Standing): 'all' | 'own' | undefined {
  if (muteAll && !isManager) return 'all';
  return meMuted && !isOwner ? 'own' : undefined;
}
