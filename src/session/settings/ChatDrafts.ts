import type { Preferences } from '@/platform';

const keyOf = (uid: number, conversationId: string) => `chat_draft_${uid}_${conversationId}`;

/** What a user has typed in a chat and not sent, for the next time the chat is opened. */
export class ChatDrafts {
  constructor(private readonly preferences: Preferences) {}

  read(uid: number, conversationId: string): string {
    return this.preferences.getString(keyOf(uid, conversationId)) ?? '';
  }

  /** An empty text forgets the draft. A device that can't write keeps it for as long as the page lives. */
  write(uid: number, conversationId: string, text: string): void {
    if (uid < 1 || !conversationId || text === this.read(uid, conversationId)) return;
    void this.preferences.write({ [keyOf(uid, conversationId)]: text || null }).catch(() => {});
  }
}
