import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import type { ChatStore } from './ChatStore';

/** A tap that no room answers yet still gets a word, as one on a missing page does. */
const sayToCome = (): void => nav.onMissingPage();

/** What the chat asks of the rooms that show what messages carry. */
export const chatSlots = {
  /** A tap on a picture, a file, a red packet and the like. */
  openMessage: sayToCome as (message: ChatMessage, chat: ChatStore) => void,
  playVoice: sayToCome as (message: ChatMessage, chat: ChatStore) => void,
  openProfile: sayToCome as (uid: number, chat: ChatStore) => void,
  /** Who has read a message of the user's own. */
  openReceipts: sayToCome as (message: ChatMessage, chat: ChatStore) => void,
  openVideo: sayToCome as (url: string, title: string) => void,
  openGroupManagement: sayToCome as (groupId: string) => void,
  /** Lets the user choose how to call. Without it there is no button for it. */
  showCallSheet: undefined as ((chat: ChatStore) => void) | undefined,
  /** The background that the device remembers for a conversation, or else for all of them. */
  storedBackground: async (_uid: number, _conversationId: string): Promise<string> => '',
};
