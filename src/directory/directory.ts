import type { ConversationItem, Face, FriendUser, GroupInfo, UserSession } from '@/service';
import {
  chatMemberCache,
  conversationList,
  friendList,
  groupConversationId,
  groupInfoCache,
  groupList,
  sessionController,
} from '@/session';

/** The signed-in user with the people and chats around, as they are at the moment of asking. */
export const directory = {
  get me(): UserSession | null {
    return sessionController.state.session;
  },
  get myUid(): number {
    return sessionController.myUid;
  },
  get friends(): readonly FriendUser[] {
    return friendList.state.friends;
  },
  get groups(): readonly GroupInfo[] {
    return groupList.state.groups;
  },
  get conversations(): readonly ConversationItem[] {
    return conversationList.state.conversations;
  },
  /** A group that was open on this device. */
  openedGroup: (groupId: string): GroupInfo | undefined => groupInfoCache.loadSync(groupId),
  /** The members of such a group, under their names there. */
  membersOf: (groupId: string): ReadonlyMap<number, Face> =>
    chatMemberCache.loadSync(groupConversationId(groupId)),
};
