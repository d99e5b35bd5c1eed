/*
 * Keeps at most 120 bill lines per user, both in a local table and in a map in memory keyed by
 * user id. The map is filled from the table by the warm-up handed to the database, or by the load
 * for the signed-in user, and a save replaces both. The synchronous readers look at the map alone,
 * so they return nothing for a user until one of these has run.
 */
import { encodeJson, intOf, isMap, type JsonMap, parseServiceTime, textOf } from '@/base';
import type { Database, Databases } from '@/platform';
import { decodeStored, LocalDatabase } from '@/session';

/** One line of the user's bill, as the service sends it. */
export type LedgerEntry = JsonMap;

const maxEntries = 120;

const file = {
  name: 'im_wallet_ledger_v1.db',
  schema: [
    `CREATE TABLE ledger (
  user_id INTEGER NOT NULL,
  entry_id TEXT NOT NULL,
  sort_at INTEGER NOT NULL DEFAULT 0,
  payload TEXT NOT NULL,
  PRIMARY KEY (user_id, entry_id)
)`,
    'CREATE INDEX idx_ledger_user_sort ON ledger (user_id, sort_at DESC)',
  ],
};

/** Each user's newest bill lines, so that the pay assistant has something to show at once. */
export class WalletLedgerCache {
  /** Newest first. */
  private readonly memory = new Map<number, readonly LedgerEntry[]>();
  private readonly database: LocalDatabase;

  constructor(
    databases: Databases,
    private readonly myUid: () => number,
  ) {
    this.database = new LocalDatabase(databases, file, (database) => this.warm(database));
  }

  /**
   * Opening again in the load below is what lets that method be called without this one having run
   * first.
   */
  async init(): Promise<void> {
    await this.database.open();
  }

  async ensureCurrentUserLoaded(): Promise<void> {
    // The id is read once, before any waiting, so the rows read and the map key belong to the same
    // user even if the account changes meanwhile.
    const uid = this.myUid();
    await this.database.open();
    if (uid < 1 || this.memory.has(uid)) return;
    const rows = await this.database.read<{ payload: unknown }>(
      'SELECT payload FROM ledger WHERE user_id = ? ORDER BY sort_at DESC, entry_id DESC LIMIT ?',
      [uid, maxEntries],
    );
    // A save that came in while reading is newer.
    if (!this.memory.has(uid)) this.memory.set(uid, rows.flatMap(readPayload));
  }

  /** Replaces the signed-in user's entries by the newest of these. */
  async save(entries: readonly LedgerEntry[]): Promise<void> {
    const uid = this.myUid();
    if (uid < 1) return;
    // Sorts shallow copies in a new array, so the caller's list keeps its order. Entries without a
    // readable time count as 0 and are the first to fall off beyond 120.
    const kept = entries
      .map((entry) => ({ ...entry }))
      .sort((a, b) => sortAtOf(b) - sortAtOf(a))
      .slice(0, maxEntries);
    // Memory comes before the write: readers see the new entries at once, and a load still reading
    // the old rows finds the user present and drops them.
    this.memory.set(uid, kept);
    await this.database.write(
      { sql: 'DELETE FROM ledger WHERE user_id = ?', params: [uid] },
      ...kept.map((entry) => ({
        sql: 'INSERT OR REPLACE INTO ledger (user_id, entry_id, sort_at, payload) VALUES (?, ?, ?, ?)',
        params: [uid, WalletLedgerCache.entryId(entry), sortAtOf(entry), encodeJson(entry)],
      })),
    );
  }

  /**
   * Hands out shallow copies, so setting a field on a result leaves the cache as it was; nested
   * objects are still shared.
   */
  loadSync(): LedgerEntry[] {
    return (this.memory.get(this.myUid()) ?? []).map((entry) => ({ ...entry }));
  }

  latestSync(): LedgerEntry | undefined {
    return this.loadSync()[0];
  }

  /**
   * The table keeps its rows, so the next load for a user can fill the map again.
   */
  clearMemory(): void {
    this.memory.clear();
  }

  /**
   * Falls back step by step: the ledger id, then type and business id, as in "vip_7", then amount
   * and time. A lone "_" means that both business fields were empty.
   */
  static entryId(entry: LedgerEntry): string {
    const id = textOf(entry.ledger_id).trim();
    if (id) return id;
    const business = `${textOf(entry.biz_type)}_${textOf(entry.biz_id)}`.trim();
    return business === '_' ? `${textOf(entry.delta_fen, '0')}_${timeOf(entry).trim()}` : business;
  }

  /**
   * Rows come newest first within each user, so the slice keeps the newest. A failed read counts
   * as an empty table, and users already in memory are not overwritten.
   */
  private async warm(database: Database): Promise<void> {
    const rows = await database
      .all<{ user_id: unknown; payload: unknown }>(
        'SELECT user_id, payload FROM ledger ORDER BY user_id ASC, sort_at DESC, entry_id DESC',
      )
      .catch(() => []);
    const stored = new Map<number, LedgerEntry[]>();
    for (const row of rows) {
      const uid = intOf(row.user_id);
      stored.set(uid, [...(stored.get(uid) ?? []), ...readPayload(row)]);
    }
    for (const [uid, entries] of stored) {
      if (uid > 0 && !this.memory.has(uid)) this.memory.set(uid, entries.slice(0, maxEntries));
    }
  }
}

/** The entry's time as the service wrote it. */
export function timeOf(entry: LedgerEntry): string {
  return textOf(entry.created_at ?? entry.transfer_time);
}

function sortAtOf(entry: LedgerEntry): number {
  return parseServiceTime(timeOf(entry)) ?? 0;
}

/** Damaged rows are left out. */
function readPayload({ payload }: { payload: unknown }): LedgerEntry[] {
  const entry = typeof payload === 'string' ? decodeStored(payload) : undefined;
  return isMap(entry) ? [entry] : [];
}
