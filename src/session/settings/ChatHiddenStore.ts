import { decodeJson, textOf } from '@/base';
import type { Preferences } from '@/platform';

const keyOf = (conversationId: string) => `chat_hidden_msg_${conversationId}`;

/** The messages that the user deleted on this device only, by conversation. Storage that fails leaves memory. */
export class ChatHiddenStore {
  private readonly hidden = new Map<string, ReadonlySet<string>>();

  constructor(private readonly preferences: Preferences) {}

  async load(conversationId: string): Promise<Set<string>> {
    await this.preferences.load();
    return this.read(conversationId);
  }

  async save(conversationId: string, messageIds: ReadonlySet<string>): Promise<void> {
    if (!conversationId) return;
    this.hidden.set(conversationId, new Set(messageIds));
    const key = keyOf(conversationId);
    const stored = messageIds.size ? JSON.stringify([...messageIds]) : null;
    await this.preferences.write({ [key]: stored }).catch(() => {});
  }

  async addAll(conversationId: string, messageIds: readonly string[]): Promise<void> {
    if (!conversationId || !messageIds.length) return;
    await this.preferences.load();
    // Read and written in one go, so that two deletions at once both count.
    const all = this.read(conversationId);
    for (const id of messageIds) if (id) all.add(id);
    await this.save(conversationId, all);
  }

  /** Answers from memory, for conversations that were loaded. */
  contains(conversationId: string, messageId: string): boolean {
    return this.hidden.get(conversationId)?.has(messageId) ?? false;
  }

  async clear(conversationId: string): Promise<void> {
    if (!conversationId) return;
    this.hidden.delete(conversationId);
    await this.preferences.remove(keyOf(conversationId)).catch(() => {});
  }

  private read(conversationId: string): Set<string> {
    if (!conversationId) return new Set();
    try {
      const stored = decodeJson(this.preferences.getString(keyOf(conversationId)) || '[]');
      const ids = (Array.isArray(stored) ? stored : []).map((id) => textOf(id)).filter((id) => id !== '');
      this.hidden.set(conversationId, new Set(ids));
    } catch {
      // Unreadable: what memory holds stays.
    }
    return new Set(this.hidden.get(conversationId));
  }
}
