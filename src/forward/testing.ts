/*
 * Replaces the getters of the shared `around` object with fixed values, so that code reading them
 * in a test sees a signed-in user and the given lists.
 */
import { vi } from 'vitest';
import { type ConversationItem, FriendUser, type GroupInfo, UserSession } from '@/service';
import { around } from './around';

/** Signs user 1 in, among these people and chats. */
export function surround(
  people: { friends?: object[]; groups?: GroupInfo[]; conversations?: ConversationItem[] } = {},
): void {
  const { friends = [], groups = [], conversations = [] } = people;
  vi.spyOn(around, 'myUid', 'get').mockReturnValue(1);
  vi.spyOn(around, 'me', 'get').mockReturnValue(
    new UserSession({ id: 1, token: '', nickname: '小满', avatar: 'me.png' }),
  );
  // Friends come in as plain objects and become FriendUser here, while groups and conversations
  // pass through as given.
  vi.spyOn(around, 'friends', 'get').mockReturnValue(friends.map((friend) => new FriendUser(friend)));
  vi.spyOn(around, 'groups', 'get').mockReturnValue(groups);
  vi.spyOn(around, 'conversations', 'get').mockReturnValue(conversations);
}
