/*
 * Gathers names and avatars by user id from the user, the other side of a private chat and the
 * group's members. The first usable value for an id stays, so the order of the add calls is the
 * order of preference.
 */
import type { ChatView } from '@/bubbles';
import { directory, publicNameOf } from '@/directory';

/** The public names and the avatars of those who write in a chat. */
export function peopleOf({ state, myUid, isGroup, target }: ChatView) {
  const names = new Map<number, string>();
  const avatars = new Map<number, string>();
  const add = (uid: number, name: string, avatar: string) => {
    // Name and avatar are judged separately: a blank one can still be filled by a later source.
    // Ids below 1 are ignored, such as the 0 of a peer without an id.
    if (uid > 0 && name.trim() && !names.has(uid)) names.set(uid, name);
    if (uid > 0 && avatar.trim() && !avatars.has(uid)) avatars.set(uid, avatar);
  };
  add(myUid, publicNameOf({ peerUid: myUid }), directory.me?.avatar ?? '');
  if (!isGroup) add(target.peerUid ?? 0, publicNameOf(target), target.avatar ?? '');
  for (const [uid, { name, avatar }] of state.group.members) add(uid, name, avatar);
  return { names, avatars };
}
