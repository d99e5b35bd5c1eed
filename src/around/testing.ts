/*
 * Replaces what `around` reports with vitest spies, so that code under test sees fixed
 * surroundings. Whatever is left out is empty, and the spies last until they are restored.
 */
import { vi } from 'vitest';
import { type ConversationItem, FriendUser, type GroupInfo, UserSession } from '@/service';
import { around } from './around';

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
  vi.spyOn(around, 'myUid', 'get').mockReturnValue(1);
  vi.spyOn(around, 'me', 'get').mockReturnValue(
    new UserSession({ id: 1, token: '', nickname: '小满', avatar: 'me.png' }),
  );
  vi.spyOn(around, 'friends', 'get').mockReturnValue(friends.map((friend) => new FriendUser(friend)));
  vi.spyOn(around, 'groups', 'get').mockReturnValue(groups);
  vi.spyOn(around, 'conversations', 'get').mockReturnValue(conversations);
  // Object keys are texts, but the map is looked up by number: `{ 5: { 7: 'A' } }` makes
  // `membersOf(5)` map 7 to A. An unlisted group gives an empty map.
  vi.spyOn(around, 'membersOf').mockImplementation(
    (groupId) =>
      new Map(
        Object.entries(members[groupId] ?? {}).map(([uid, name]) => [Number(uid), { name, avatar: '' }]),
      ),
  );
}
