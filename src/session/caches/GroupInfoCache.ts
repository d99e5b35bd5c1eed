/*
 * Keeps one record per group, in memory and as a JSON row, together with the uid it was fetched
 * for. Opening the database first moves over the old preferences, then reads all rows into memory,
 * so that synchronous reads can answer from there. A save replaces the record whichever account
 * made it. A reader with another uid gets a copy whose personal fields are worked out from the
 * member list.
 */
import { encodeJson, intOf, isMap, textOf } from '@/base';
import type { Databases, Preferences, Statement } from '@/platform';
import { GroupInfo } from '@/service';
import { decodeStored, LocalDatabase, moveFromPreferences } from './LocalDatabase';

type Row = { payload: string };

const file = {
  name: 'im_group_info_v1.db',
  schema: ['CREATE TABLE group_info (\n  group_id TEXT PRIMARY KEY NOT NULL,\n  payload TEXT NOT NULL\n)\n'],
};

interface Kept {
  group: GroupInfo;
  /** Who was told so. 0 when unknown. */
  viewerUid: number;
}

/**
 * The last known state of every group that was opened on this device. Its accounts share it, except for what each has
 * of its own in a group.
 */
export class GroupInfoCache {
  private readonly memory = new Map<string, Kept>();
  private readonly database: LocalDatabase;

  constructor(
    databases: Databases,
    preferences: Preferences,
    private readonly myUid: () => number,
  ) {
    this.database = new LocalDatabase(databases, file, async (database) => {
      await moveFromPreferences(preferences, 'im_group_info_v1_', database, (id, value) => {
        // An unreadable value gives an empty list, not undefined, so its old key is still removed.
        const kept = id ? readKept(value) : undefined;
        return kept ? [insert(kept)] : [];
      });
      // Asks `database` directly: `this.database.read` would wait for the opening that is itself
      // waiting for this step.
      this.keep(await database.all<Row>('SELECT payload FROM group_info').catch(() => []));
    });
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  loadSync(groupId: string): GroupInfo | undefined {
    const kept = this.memory.get(groupId);
    const myUid = this.myUid();
    return kept?.viewerUid === myUid ? kept.group : kept && asMemberSees(kept.group, myUid);
  }

  async ensureDiskLoaded(groupId: string): Promise<void> {
    if (!groupId) return;
    // Opening normally fills memory with every row; the single read below matters when that bulk
    // read failed.
    await this.database.open();
    if (this.memory.has(groupId)) return;
    this.keep(
      await this.database.read<Row>('SELECT payload FROM group_info WHERE group_id = ? LIMIT 1', [groupId]),
    );
  }

  async save(group: GroupInfo): Promise<void> {
    if (!group.groupId) return;
    const kept = { group, viewerUid: this.myUid() };
    // Memory comes first, so the group can be read at once and stays even if the write fails.
    this.memory.set(group.groupId, kept);
    await this.database.write(insert(kept));
  }

  /** What a `save` has put into memory meanwhile is newer than the rows. */
  private keep(rows: readonly Row[]): void {
    for (const { payload } of rows) {
      const kept = readKept(decodeStored(payload));
      if (kept && !this.memory.has(kept.group.groupId)) this.memory.set(kept.group.groupId, kept);
    }
  }
}

/** What others were told of a group, for one who is in it as well. */
function asMemberSees(group: GroupInfo, uid: number): GroupInfo | undefined {
  const me = group.members.find((member) => intOf(member.user_id) === uid);
  // An empty member list proves nothing, so the reader passes as a member; a filled one without
  // uid 9 gives user 9 nothing.
  if (!me && group.members.length > 0) return undefined;
  return new GroupInfo(group, {
    role: group.ownerId === uid ? 'owner' : textOf(me?.role, 'member'),
    myNickname: textOf(me?.nickname),
    checkinChecked: false,
  });
}

function readKept(value: unknown): Kept | undefined {
  if (!isMap(value)) return undefined;
  try {
    const group = GroupInfo.fromJson(value);
    return group.groupId ? { group, viewerUid: intOf(value.viewer_uid) } : undefined;
  } catch {
    return undefined;
  }
}

function insert({ group, viewerUid }: Kept): Statement {
  // `viewer_uid` comes last so that it wins over a field of that name in the group's JSON.
  return {
    sql: 'INSERT OR REPLACE INTO group_info (group_id, payload) VALUES (?, ?)',
    params: [group.groupId, encodeJson({ ...group.toJson(), viewer_uid: viewerUid })],
  };
}
