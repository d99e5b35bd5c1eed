/*
 * Keeps the faces of each conversation in a map in memory and mirrors them in one SQL table, so
 * that they can be read without waiting. Rows come in through `keep`, either all together in the
 * callback given to `LocalDatabase` or for one conversation in `ensureDiskLoaded`. Changes come in
 * through `save`, which updates memory first and then writes just the faces that differ.
 */
import { intOf, isMap, lineOf, textOf } from '@/base';
import type { Databases, Preferences, Statement } from '@/platform';
import type { Face } from '@/service';
import { LocalDatabase, moveFromPreferences } from './LocalDatabase';

type Faces = ReadonlyMap<number, Face>;
type Row = { conversation_id: string; user_id: number; name: string; avatar: string };

const file = {
  name: 'im_members_v1.db',
  schema: [
    "CREATE TABLE members (\n  conversation_id TEXT NOT NULL,\n  user_id INTEGER NOT NULL,\n  name TEXT NOT NULL DEFAULT '',\n  avatar TEXT NOT NULL DEFAULT '',\n  PRIMARY KEY (conversation_id, user_id)\n)\n",
  ],
};

/**
 * The last known names and avatars of all who are or were in a conversation, by user id: what somebody wrote there
 * stays when they leave.
 */
export class ChatMemberCache {
  private readonly memory = new Map<string, Faces>();
  private readonly database: LocalDatabase;

  constructor(databases: Databases, preferences: Preferences) {
    // The old entries are moved before the table is read, so that this one read can find them too.
    this.database = new LocalDatabase(databases, file, async (database) => {
      await moveFromPreferences(preferences, 'im_members_v1_', database, (conversationId, value) => {
        if (!conversationId || !isMap(value)) return [];
        const faces = new Map<number, Face>();
        for (const [key, face] of Object.entries(value)) {
          if (intOf(key) > 0 && isMap(face))
            faces.set(intOf(key), { name: lineOf(face.name), avatar: textOf(face.avatar) });
        }
        return insertions(conversationId, faces);
      });
      // A failed read counts as no rows, so memory stays as it is and `ensureDiskLoaded` can still
      // ask for a single conversation.
      const rows = await database.all<Row>('SELECT * FROM members').catch(() => []);
      const rowsById = new Map<string, Row[]>();
      for (const row of rows) {
        const group = rowsById.get(row.conversation_id);
        if (group) group.push(row);
        else rowsById.set(row.conversation_id, [row]);
      }
      this.keep(rowsById);
    });
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  /** What is in memory; a map of the caller's own. */
  loadSync(conversationId: string): Map<number, Face> {
    return new Map(this.memory.get(conversationId));
  }

  async ensureDiskLoaded(conversationId: string): Promise<void> {
    if (!conversationId) return;
    await this.database.open();
    // Checked after opening, which may have filled memory. A conversation without rows gets an
    // empty map from `keep` and isn't queried again.
    if (this.memory.has(conversationId)) return;
    const rows = await this.database.read<Row>('SELECT * FROM members WHERE conversation_id = ?', [
      conversationId,
    ]);
    this.keep(new Map([[conversationId, rows]]));
  }

  async save(
    conversationId: string,
    names: ReadonlyMap<number, string>,
    avatars: ReadonlyMap<number, string>,
  ): Promise<void> {
    if (!conversationId) return;
    const faces = this.loadSync(conversationId);
    const changed = new Map<number, Face>();
    for (const uid of new Set([...names.keys(), ...avatars.keys()])) {
      // An id that is in just one of the maps gets an empty string for the other value, also in
      // place of one held so far.
      const face: Face = { name: names.get(uid) ?? '', avatar: avatars.get(uid) ?? '' };
      const held = faces.get(uid);
      // For an unknown user `held?.name` is undefined and differs from any string, so
      // `held.avatar` is read only when there is a `held`.
      if (held?.name !== face.name || held.avatar !== face.avatar) changed.set(uid, face);
    }
    if (changed.size === 0) return;
    // Set before the write is awaited, so `loadSync` has the new faces at once. Members not
    // mentioned in this call stay.
    this.memory.set(conversationId, new Map([...faces, ...changed]));
    await this.database.write(...insertions(conversationId, changed));
  }

  /** What a `save` has put into memory meanwhile is newer than the rows. */
  private keep(rowsById: ReadonlyMap<string, readonly Row[]>): void {
    for (const [conversationId, rows] of rowsById) {
      if (!conversationId) continue;
      const known = rows.filter((row) => row.user_id > 0);
      const stored = known.map(
        ({ user_id, name, avatar }) => [user_id, { name: lineOf(name), avatar }] as const,
      );
      // Later entries win: with a row 7 'Old' and 7 'New' in memory, 'New' stays.
      this.memory.set(conversationId, new Map([...stored, ...this.loadSync(conversationId)]));
    }
  }
}

/**
 * Replacing relies on the primary key of conversation and user: a second face for the same pair
 * overwrites the first.
 */
function insertions(conversationId: string, faces: Faces): Statement[] {
  return [...faces].map(([uid, { name, avatar }]) => ({
    sql: 'INSERT OR REPLACE INTO members (conversation_id, user_id, name, avatar) VALUES (?, ?, ?, ?)',
    params: [conversationId, uid, name, avatar],
  }));
}
