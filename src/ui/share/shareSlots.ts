import type { JsonMap } from '@/base';
import type { ChatMessage } from '@/service';

export interface ToForward {
  messages?: readonly ChatMessage[];
  /** Pictures that belong to no message. */
  imageUrls?: readonly string[];
  /** A message that is made for the occasion. `doneText` is told when it has arrived in so many chats. */
  card?: { msgType: string; content: JsonMap; doneText: (chats: number) => string };
  /** With it, the user is first asked whether several messages go as one record, which then has this title. */
  recordTitle?: string;
  /** Where it all comes from, and so no target to send it to. */
  excludeConversationId?: string;
  /** Told when everything has arrived, in place of the usual words. */
  doneText?: string;
}

/** Filled by the room that forwards messages. */
export const shareSlots = {
  /** Opens the sheet with the latest chats, and ends when that closes. */
  forwardMessage: async (
    _message: ChatMessage,
    _options: { excludeConversationId?: string },
  ): Promise<void> => {},
  /** Lets the user choose chats and sends everything there. True when it went out. */
  forward: async (_what: ToForward): Promise<boolean> => false,
  /** True when the account is set to a minor's use, which rules out publishing. `tell` says so. */
  blockIfMinorMode: async (_tell: (message: string) => void): Promise<boolean> => false,
};
