import { type Preferences, preferences } from '@/platform';
import { buildCatalog, type ForwardTarget } from './ForwardTarget';

const key = 'forward_recent_target_keys';
const mostKept = 12;
const mostOffered = 8;

/** The chats to which something was forwarded last, newest first. All accounts of the device share the list. */
export class ForwardRecentStore {
  constructor(private readonly preferences: Preferences) {}

  load(): string[] {
    return this.preferences.getStringList(key) ?? [];
  }

  async addKeys(keys: readonly string[]): Promise<void> {
    if (keys.length === 0) return;
    const merged = new Set([...keys, ...this.load()].filter(Boolean));
    await this.preferences.set(key, [...merged].slice(0, mostKept));
  }
}

export const forwardRecentStore = new ForwardRecentStore(preferences);

/** Those that this user can still write to. */
export function recentTargets(excludeConversationId?: string): ForwardTarget[] {
  const catalog = buildCatalog(excludeConversationId);
  return forwardRecentStore
    .load()
    .flatMap((targetKey) => catalog.get(targetKey) ?? [])
    .slice(0, mostOffered);
}
