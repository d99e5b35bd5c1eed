import type { ChatMessage } from '@/service';
import type { ChatStore } from './ChatStore';

/** What the chat asks of the rooms that show what messages carry. */
export const chatSlots = {
  /** A tap on a picture, a file, a red packet and the like. */
  openMessage: (_message: ChatMessage, _chat: ChatStore): void => {},
  openProfile: (_uid: number, _chat: ChatStore): void => {},
  /** Who has read a message of the user's own. */
  openReceipts: (_message: ChatMessage, _chat: ChatStore): void => {},
  openVideo: (_url: string, _title: string): void => {},
  openGroupManagement: (_groupId: string): void => {},
  /** Lets the user choose how to call. Without it there is no button for it. */
  showCallSheet: undefined as ((chat: ChatStore) => void) | undefined,
  /** The background that the device remembers for a conversation, or else for all of them. */
  storedBackground: async (_uid: number, _conversationId: string): Promise<string> => '',
};
