import type { JsonMap } from '@/base';
import type { FriendUser } from '@/service';
import { authorUid, mapsIn, uidOf } from '../model/readMoment';

type Look = Pick<FriendUser, 'nickname' | 'username' | 'avatar'>;

interface FriendChanges {
  /** There are friends whose moments the user didn't see before. */
  hasNew: boolean;
  /** Whose moments the user doesn't see any more. */
  gone: ReadonlySet<number>;
  /** Who has another name or face. */
  changed: ReadonlySet<number>;
}

/** What differs for the feed between two lists of friends. There may be thousands, mostly the same objects. */
export function friendChanges(before: readonly FriendUser[], now: readonly FriendUser[]): FriendChanges {
  const left = new Map(before.filter(isSeen).map((friend) => [friend.id, friend]));
  const changed = new Set<number>();
  let hasNew = false;
  for (const friend of now) {
    if (!isSeen(friend)) continue;
    const known = left.get(friend.id);
    if (!known) hasNew = true;
    else if (known !== friend && !looksSame(known, friend)) changed.add(friend.id);
    left.delete(friend.id);
  }
  return { hasNew, gone: new Set(left.keys()), changed };
}

/** Moments show neither remarks nor, beside a nickname, user names. */
export function looksSame(one: Look, other: Look): boolean {
  return (one.nickname || one.username) === (other.nickname || other.username) && one.avatar === other.avatar;
}

/** Whether a moment, its likes or its comments show one of these people. */
export function showsAny(uids: ReadonlySet<number>, moment: JsonMap): boolean {
  return (
    uids.has(authorUid(moment)) ||
    mapsIn(moment.like_users).some(({ id }) => uids.has(uidOf(id))) ||
    mapsIn(moment.comments).some(
      (comment) => uids.has(authorUid(comment)) || uids.has(uidOf(comment.reply_to_uid)),
    )
  );
}

const isSeen = ({ hideTheirMoments, chatOnly, status }: FriendUser) =>
  !hideTheirMoments && !chatOnly && status !== 'black';
