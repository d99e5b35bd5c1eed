/*
 * Replaces getters of the shared directory object with fixed values, so that code under test which
 * reads it finds these people and chats.
 */
import { vi } from 'vitest';
import { type ConversationItem, FriendUser, type GroupInfo, UserSession } from '@/service';
import { directory } from './directory';

interface Surroundings {
  friends?: object[];
  groups?: GroupInfo[];
  conversations?: ConversationItem[];
  /** Names by user, by group. */
  members?: Record<string, Record<number, string>>;
}

/** Signs user 1 in, among these people and chats. */
export function surround({
  friends = [],
  groups = [],
  conversations = [],
  members = {},
}: Surroundings = {}): void {
  vi.spyOn(directory, 'myUid', 'get').mockReturnValue(1);
  vi.spyOn(directory, 'me', 'get').mockReturnValue(
    new UserSession({ id: 1, token: '', nickname: '小满', avatar: 'me.png' }),
  );
  vi.spyOn(directory, 'friends', 'get').mockReturnValue(friends.map((friend) => new FriendUser(friend)));
  vi.spyOn(directory, 'groups', 'get').mockReturnValue(groups);
  vi.spyOn(directory, 'conversations', 'get').mockReturnValue(conversations);
  // Object.entries gives the ids as strings, but lookups go by number: { g: { 2: '队长' } } becomes
  // a Map with the numeric key 2. A group that isn't listed has an empty Map.
  vi.spyOn(directory, 'membersOf').mockImplementation(
    (groupId) =>
      new Map(
        Object.entries(members[groupId] ?? {}).map(([uid, name]) => [Number(uid), { name, avatar: '' }]),
      ),
  );
}
