/*
 * Builds a message that gives a cue under the default preferences, so a test names only what it
 * changes; `more` is spread last and overrides the other defaults.
 */
import { ChatMessage, type ChatMessageFields } from '@/service';
import type { IncomingMessage } from '@/session';

/** A message of user 5 to user 1 that may alert. */
export function incoming(
  message: Partial<ChatMessageFields> = {},
  more: Partial<IncomingMessage> = {},
): IncomingMessage {
  return {
    message: new ChatMessage({ fromUid: 5, conversationId: 'p_1_5', content: { text: '好的' } }, message),
    myUid: 1,
    activeConversationId: null,
    inBackground: false,
    muted: false,
    breaksThrough: false,
    callRunning: false,
    ...more,
  };
}
