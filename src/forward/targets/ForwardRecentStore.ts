/*
 * Keeps the keys of the latest forward targets per account in the preferences, and turns them back
 * into chats through the catalog.
 */
import { type Preferences, preferences } from '@/platform';
import { ownKey, sessionController } from '@/session';
import { buildCatalog, type ForwardTarget } from './ForwardTarget';

const key = 'forward_recent_target_keys';
/**
 * Four more than are offered, so keys that the catalog no longer knows can be skipped and others
 * move up.
 */
const mostKept = 12;
const mostOffered = 8;

/** The chats to which the user forwarded something last, newest first. */
export class ForwardRecentStore {
  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  load(): string[] {
    return this.preferences.getStringList(this.key) ?? [];
  }

  async addKeys(keys: readonly string[]): Promise<void> {
    if (keys.length === 0) return;
    // A Set keeps the first place of a duplicate, so new keys lead: p_3 added to g_9, p_3, p_4
    // gives p_3, g_9, p_4.
    const merged = new Set([...keys, ...this.load()].filter(Boolean));
    await this.preferences.set(this.key, [...merged].slice(0, mostKept));
  }

  private get key(): string {
    // The bare `key` is the constant above, not this getter. The uid is asked for on each access,
    // so one store serves successive accounts.
    return ownKey(this.preferences, key, this.myUid());
  }
}

export const forwardRecentStore = new ForwardRecentStore(preferences, () => sessionController.myUid);

/** Those that this user can still write to. */
export function recentTargets(excludeConversationId?: string): ForwardTarget[] {
  const catalog = buildCatalog(excludeConversationId);
  return forwardRecentStore
    .load()
    .flatMap((targetKey) => catalog.get(targetKey) ?? [])
    .slice(0, mostOffered);
}
