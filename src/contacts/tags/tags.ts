import { compareText } from '@/base';
import type { FriendUser } from '@/service';

/** Marks the starred friends among the tags. */
export const starTag = '星标';

/** The star is one of the tags that a friend's text holds between its commas. */
export const FriendStarUtil = {
  isStar: ({ tags }: Pick<FriendUser, 'tags'>): boolean => piecesOf(tags).includes(starTag),

  /** The tags with or without the star, which stands first. */
  mergeTags(tags: string, isStarred: boolean): string {
    const others = piecesOf(tags).filter((tag) => tag && tag !== starTag);
    return (isStarred ? [starTag, ...others] : others).join(',');
  },
};

const piecesOf = (tags: string) => tags.split(',').map((tag) => tag.trim());

/** All tags of a text, whatever separates them. */
export function splitTags(tags: string): string[] {
  return tags.split(/[,，;；、\s]+/).filter(Boolean);
}

/** Each tag in use with its friends, as often as they bear it, in the order of the tags' code units. */
export function friendsByTag(friends: readonly FriendUser[]): [tag: string, friends: FriendUser[]][] {
  const byTag = new Map<string, FriendUser[]>();
  for (const friend of friends) {
    if (friend.status === 'black') continue;
    for (const tag of splitTags(friend.tags)) {
      const bearers = byTag.get(tag);
      if (bearers) bearers.push(friend);
      else byTag.set(tag, [friend]);
    }
  }
  return [...byTag].sort(([a], [b]) => compareText(a, b));
}
