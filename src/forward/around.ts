import type { ConversationItem, FriendUser, GroupInfo, UserSession } from '@/service';
import { conversationList, friendList, groupList, sessionController } from '@/session';

/** The signed-in user with the people and chats around, as they are at the moment of asking. */
export const around = {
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
};

/** How the user is named in what goes to others. */
export function myName(): string {
  const { me } = around;
  return me?.nickname.trim() || me?.username.trim() || '我';
}
