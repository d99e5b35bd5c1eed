import { decodeJson, isMap, textOf } from '@/base';
import type { Preferences } from '@/platform';
import { decodeStored } from '../caches/LocalDatabase';

const prefix = 'chat_hidden_msg_';
const untoldPrefix = 'chat_hidden_untold_';

/** The messages that each account has deleted for itself, by conversation. Storage that fails leaves memory. */
export class ChatHiddenStore {
  /** By the key under which they are stored. */
  private readonly hidden = new Map<string, ReadonlySet<string>>();

  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  async load(conversationId: string): Promise<Set<string>> {
    const key = this.keyOf(conversationId);
    await this.preferences.load();
    return conversationId ? this.read(key, conversationId) : new Set();
  }

  async save(conversationId: string, messageIds: ReadonlySet<string>): Promise<void> {
    if (conversationId) await this.write(this.keyOf(conversationId), conversationId, messageIds);
  }

  async addAll(conversationId: string, messageIds: readonly string[]): Promise<void> {
    if (!conversationId || !messageIds.length) return;
    const key = this.keyOf(conversationId);
    await this.preferences.load();
    // Read and written in one go, so that two deletions at once both count.
    const all = this.read(key, conversationId);
    for (const id of messageIds) if (id) all.add(id);
    await this.write(key, conversationId, all);
  }

  /** Answers from memory, for conversations that were loaded. */
  contains(conversationId: string, messageId: string): boolean {
    return this.hidden.get(this.keyOf(conversationId))?.has(messageId) ?? false;
  }

  clear(conversationId: string): Promise<void> {
    return this.save(conversationId, new Set());
  }

  /** The deleted messages by conversation of which the service may not have heard. */
  get untold(): ReadonlyMap<string, readonly string[]> {
    const stored = decodeStored(this.preferences.getString(untoldPrefix + this.myUid()) ?? '');
    const lists = Object.entries(isMap(stored) ? stored : {});
    return new Map(
      lists.map(([id, list]) => [id, Array.isArray(list) ? list.map((one) => textOf(one)) : []]),
    );
  }

  /** None when the service has heard of all. */
  setUntold(conversationId: string, messageIds: readonly string[]): void {
    const untold = new Map(this.untold).set(conversationId, messageIds);
    if (messageIds.length === 0) untold.delete(conversationId);
    const stored = untold.size > 0 ? JSON.stringify(Object.fromEntries(untold)) : null;
    void this.preferences.write({ [untoldPrefix + this.myUid()]: stored }).catch(() => {});
  }

  private keyOf(conversationId: string): string {
    return `${prefix}${this.myUid()}_${conversationId}`;
  }

  /**
   * What is stored without an account, from when all of the phone shared it, goes to the first that asks. The others
   * get theirs from the service, which knows it too.
   */
  private read(key: string, conversationId: string): Set<string> {
    try {
      const ids = [key, prefix + conversationId].flatMap((stored) => {
        const list = decodeJson(this.preferences.getString(stored) || '[]');
        return Array.isArray(list) ? list.map((id) => textOf(id)) : [];
      });
      const all = new Set(ids.filter((id) => id !== ''));
      if (this.preferences.getString(prefix + conversationId)) void this.write(key, conversationId, all);
      this.hidden.set(key, all);
    } catch {
      // Unreadable: what memory holds stays.
    }
    return new Set(this.hidden.get(key));
  }

  private async write(key: string, conversationId: string, ids: ReadonlySet<string>): Promise<void> {
    this.hidden.set(key, new Set(ids));
    const stored = ids.size ? JSON.stringify([...ids]) : null;
    await this.preferences.write({ [key]: stored, [prefix + conversationId]: null }).catch(() => {});
  }
}
