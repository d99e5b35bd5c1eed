import { type Clock, encodeJson, isMap, type JsonMap, mapInSlices, systemClock } from '@/base';
import type { Databases, Statement } from '@/platform';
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
type Kind = (typeof kinds)[number];

/** The last known home lists of each user, so that the home screen opens before the service answers. */
export class HomeSnapshotCache {
  private readonly memory = new Map<number, HomeSnapshot>();
  /** What the database holds of each user, as far as this run wrote it. */
  private readonly written = new Map<number, HomeSnapshot>();
  private readonly database: LocalDatabase;
  private lastSave: Promise<void> = Promise.resolve();

  constructor(
    databases: Databases,
    private readonly clock: Clock = systemClock,
  ) {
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
    // One after the other: a long list takes longer to encode than the short one that follows it.
    this.lastSave = this.lastSave.then(() => this.write(userId, snapshot, changed));
    return this.lastSave;
  }

  async ensureLoaded(userId: number): Promise<HomeSnapshot> {
    if (userId < 1) return { conversations: [], friends: [], groups: [] };
    const kept = this.memory.get(userId);
    if (kept) return kept;
    await this.lastSave;
    const stored = await this.read(userId);
    if (!this.written.has(userId)) this.written.set(userId, stored);
    // A save that came in while reading is newer.
    const snapshot = this.memory.get(userId) ?? stored;
    this.memory.set(userId, snapshot);
    return snapshot;
  }

  clearMemory(): void {
    this.memory.clear();
    this.written.clear();
  }

  private async write(userId: number, snapshot: HomeSnapshot, changed: readonly Kind[]): Promise<void> {
    const statements: Statement[] = [];
    for (const kind of changed) {
      const encode = (item: { toJson(): JsonMap }) => encodeJson(item.toJson());
      const items = await mapInSlices<{ toJson(): JsonMap }, string>(snapshot[kind], encode, this.clock);
      statements.push({
        sql: 'INSERT OR REPLACE INTO home_snap (user_id, kind, payload) VALUES (?, ?, ?)',
        params: [userId, kind, `[${items.join(',')}]`],
      });
    }
    if (!(await this.database.write(...statements))) this.written.delete(userId);
  }

  private async read(userId: number): Promise<HomeSnapshot> {
    const rows = await this.database.read<{ kind: string; payload: string }>(
      'SELECT kind, payload FROM home_snap WHERE user_id = ?',
      [userId],
    );
    const payloads = new Map(rows.map(({ kind, payload }) => [kind, payload]));
    const conversations = await this.readList(payloads.get('conversations'), ConversationItem.fromJson);
    const friends = await this.readList(payloads.get('friends'), FriendUser.fromJson);
    const groups = await this.readList(payloads.get('groups'), GroupInfo.fromJson);
    return {
      conversations: conversations.filter((item) => item.conversationId !== ''),
      friends: friends.filter((friend) => friend.id > 0),
      groups: groups.filter((group) => group.groupId !== ''),
    };
  }

  /** Without what is damaged: the others still count. */
  private async readList<T>(payload = '', fromJson: (map: JsonMap) => T): Promise<T[]> {
    const list = decodeStored(payload);
    if (!Array.isArray(list)) return [];
    const read = (map: JsonMap) => {
      try {
        return fromJson(map);
      } catch {
        return undefined;
      }
    };
    const items = await mapInSlices(list.filter(isMap), read, this.clock);
    return items.filter((item) => item !== undefined);
  }
}
