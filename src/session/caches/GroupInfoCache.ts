import { encodeJson, isMap } from '@/base';
import type { Databases, Preferences, Statement } from '@/platform';
import { GroupInfo } from '@/service';
import { decodeStored, LocalDatabase, moveFromPreferences } from './LocalDatabase';

type Row = { payload: string };

const file = {
  name: 'im_group_info_v1.db',
  schema: ['CREATE TABLE group_info (\n  group_id TEXT PRIMARY KEY NOT NULL,\n  payload TEXT NOT NULL\n)\n'],
};

/** The last known state of every group that was opened on this device. */
export class GroupInfoCache {
  private readonly memory = new Map<string, GroupInfo>();
  private readonly database: LocalDatabase;

  constructor(databases: Databases, preferences: Preferences) {
    this.database = new LocalDatabase(databases, file, async (database) => {
      await moveFromPreferences(preferences, 'im_group_info_v1_', database, (id, value) => {
        const group = id && isMap(value) ? readGroup(value) : undefined;
        return group ? [insert(group)] : [];
      });
      this.keep(await database.all<Row>('SELECT payload FROM group_info').catch(() => []));
    });
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  loadSync(groupId: string): GroupInfo | undefined {
    return this.memory.get(groupId);
  }

  async ensureDiskLoaded(groupId: string): Promise<void> {
    if (!groupId) return;
    await this.database.open();
    if (this.memory.has(groupId)) return;
    this.keep(
      await this.database.read<Row>('SELECT payload FROM group_info WHERE group_id = ? LIMIT 1', [groupId]),
    );
  }

  async save(group: GroupInfo): Promise<void> {
    if (!group.groupId) return;
    this.memory.set(group.groupId, group);
    await this.database.write(insert(group));
  }

  /** What a `save` has put into memory meanwhile is newer than the rows. */
  private keep(rows: readonly Row[]): void {
    for (const { payload } of rows) {
      const group = readGroup(decodeStored(payload));
      if (group && !this.memory.has(group.groupId)) this.memory.set(group.groupId, group);
    }
  }
}

function readGroup(value: unknown): GroupInfo | undefined {
  if (!isMap(value)) return undefined;
  try {
    const group = GroupInfo.fromJson(value);
    return group.groupId ? group : undefined;
  } catch {
    return undefined;
  }
}

function insert(group: GroupInfo): Statement {
  return {
    sql: 'INSERT OR REPLACE INTO group_info (group_id, payload) VALUES (?, ?)',
    params: [group.groupId, encodeJson(group.toJson())],
  };
}
