import { encodeJson, isMap, type JsonMap } from '@/base';
import type { Databases } from '@/platform';
import { ConversationItem, FriendUser, GroupInfo } from '@/service';
import { decodeStored, LocalDatabase } from './LocalDatabase';

/** The three lists of the home screen. */
export interface HomeSnapshot {
  readonly conversations: readonly ConversationItem[];
  readonly friends: readonly FriendUser[];
  readonly groups: readonly GroupInfo[];
}

const file = {
  name: 'im_home_snapshot_v1.db',
  schema: [
    'CREATE TABLE home_snap (\n  user_id INTEGER NOT NULL,\n  kind TEXT NOT NULL,\n  payload TEXT NOT NULL,\n  PRIMARY KEY (user_id, kind)\n)\n',
  ],
};

const kinds = ['conversations', 'friends', 'groups'] as const;

/** The last known home lists of each user, so that the home screen opens before the service answers. */
export class HomeSnapshotCache {
  private readonly memory = new Map<number, HomeSnapshot>();
  /** What the database holds of each user, as far as this run wrote it. */
  private readonly written = new Map<number, HomeSnapshot>();
  private readonly database: LocalDatabase;

  constructor(databases: Databases) {
    this.database = new LocalDatabase(databases, file);
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  /** The lists must not change afterwards. One that is still the object of the last save isn't written again. */
  async saveAll(
    userId: number,
    conversations: readonly ConversationItem[],
    friends: readonly FriendUser[],
    groups: readonly GroupInfo[],
  ): Promise<void> {
    if (userId <= 0) return;
    const snapshot = { conversations, friends, groups };
    this.memory.set(userId, snapshot);
    const written = this.written.get(userId);
    const changed = kinds.filter((kind) => snapshot[kind] !== written?.[kind]);
    if (changed.length === 0) return;
    this.written.set(userId, snapshot);
    const isWritten = await this.database.write(
      ...changed.map((kind) => ({
        sql: 'INSERT OR REPLACE INTO home_snap (user_id, kind, payload) VALUES (?, ?, ?)',
        params: [userId, kind, encodeJson(snapshot[kind].map((item) => item.toJson()))],
      })),
    );
    if (!isWritten) this.written.delete(userId);
  }

  async ensureLoaded(userId: number): Promise<HomeSnapshot> {
    if (userId < 1) return { conversations: [], friends: [], groups: [] };
    const kept = this.memory.get(userId);
    if (kept) return kept;
    const stored = await this.read(userId);
    // A save that came in while reading is newer.
    const snapshot = this.memory.get(userId) ?? stored;
    this.memory.set(userId, snapshot);
    return snapshot;
  }

  clearMemory(): void {
    this.memory.clear();
    this.written.clear();
  }

  private async read(userId: number): Promise<HomeSnapshot> {
    const rows = await this.database.read<{ kind: string; payload: string }>(
      'SELECT kind, payload FROM home_snap WHERE user_id = ?',
      [userId],
    );
    const payloads = new Map(rows.map(({ kind, payload }) => [kind, payload]));
    return {
      conversations: readList(
        payloads.get('conversations'),
        ConversationItem.fromJson,
        (item) => item.conversationId !== '',
      ),
      friends: readList(payloads.get('friends'), FriendUser.fromJson, (friend) => friend.id > 0),
      groups: readList(payloads.get('groups'), GroupInfo.fromJson, (group) => group.groupId !== ''),
    };
  }
}

/** A damaged list reads as empty; the other lists still count. */
function readList<T>(payload = '', fromJson: (map: JsonMap) => T, isUsable: (item: T) => boolean): T[] {
  const list = decodeStored(payload);
  if (!Array.isArray(list)) return [];
  try {
    return list.filter(isMap).map(fromJson).filter(isUsable);
  } catch {
    return [];
  }
}
