/*
 * Turns raw rows into at most nine pairs of avatar and name, in the order given.
 */
import { firstOf, isMap, type JsonMap, type JsonValue, lineOf, textOf } from '@/base';

/** What stands for one member of a group in a collage. */
export interface Face {
  avatar: string;
  name: string;
}

const maxFaces = 9;

export function facesFromGroupMembers(members: readonly JsonMap[]): Face[] {
  return members.slice(0, maxFaces).map((member) => {
    // A member without a `user` object is named by its id: 7 gives '7'.
    const user = isMap(member.user) ? member.user : {};
    return {
      avatar: textOf(user.avatar),
      name: lineOf(firstOf(user, 'nickname', 'username') ?? member.user_id),
    };
  });
}

export function facesFromMaps(maps: readonly JsonValue[] | null | undefined): Face[] {
  // Filtered before the cut, so stray values take no place.
  return (maps ?? [])
    .filter(isMap)
    .slice(0, maxFaces)
    .map((map) => ({
      avatar: textOf(map.avatar),
      name: lineOf(firstOf(map, 'name', 'nickname', 'username')),
    }));
}
