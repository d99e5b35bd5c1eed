import type { ChatView } from '@/bubbles';
import { around, myName } from '../around';

/** The names and avatars under which a chat knows those who write in it. */
export function peopleOf({ state, myUid, isGroup, target }: ChatView) {
  const names = new Map<number, string>();
  const avatars = new Map<number, string>();
  const add = (uid: number, name: string, avatar: string) => {
    if (uid > 0 && name.trim() && !names.has(uid)) names.set(uid, name);
    if (uid > 0 && avatar.trim() && !avatars.has(uid)) avatars.set(uid, avatar);
  };
  add(myUid, myName(), around.me?.avatar ?? '');
  if (!isGroup) add(target.peerUid ?? 0, target.title, target.avatar ?? '');
  for (const [uid, { name, avatar }] of state.group.members) add(uid, name, avatar);
  return { names, avatars };
}
