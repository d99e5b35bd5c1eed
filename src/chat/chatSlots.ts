import type { ChatStore } from './ChatStore';

/** What the chat asks of higher rooms. */
export const chatSlots = {
  /** Lets the user choose how to call. Without it there is no button for it. */
  showCallSheet: undefined as ((chat: ChatStore) => void) | undefined,
  /** The background that the device remembers for a conversation, or else for all of them. */
  storedBackground: async (_uid: number, _conversationId: string): Promise<string> => '',
};
