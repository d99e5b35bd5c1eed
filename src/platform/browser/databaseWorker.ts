import sqlite3InitModule, {
  type Database,
  type SAHPoolUtil,
  type Sqlite3Static,
} from '@sqlite.org/sqlite-wasm';
import { answerCalls } from '@/base';
import type { SqlValue, Statement } from '../Database';
import { type Connection, runTogether } from '../runTogether';

/** Seven databases with a journal each, and some to spare. */
const fileSlots = 20;
const retryMs = 50;
const givingUpMs = 1500;

interface File {
  connection: Connection;
  close(): void;
}

const files = new Map<string, File>();

// Only the storage below is used; the others would start workers of their own and complain.
Object.assign(globalThis, {
  sqlite3ApiConfig: { disable: { vfs: { kvvfs: true, opfs: true, 'opfs-wl': true } } },
});
const starting = start();

async function start(): Promise<{ sqlite: Sqlite3Static; pool: SAHPoolUtil | undefined }> {
  const [sqlite, isFirst] = await Promise.all([sqlite3InitModule(), becomeFirst()]);
  return { sqlite, pool: isFirst ? await openPool(sqlite) : undefined };
}

/**
 * The files belong to one page at a time. After a reload the old page may still hold them for a moment; another tab
 * holds them for as long as it lives.
 */
async function becomeFirst(): Promise<boolean> {
  if (!navigator.locks) return false;
  return new Promise((resolve) => {
    navigator.locks
      .request('databases', { signal: AbortSignal.timeout(givingUpMs) }, () => {
        resolve(true);
        return new Promise(() => {});
      })
      .catch(() => resolve(false));
  });
}

async function openPool(sqlite: Sqlite3Static): Promise<SAHPoolUtil | undefined> {
  const options = {
    initialCapacity: fileSlots,
    // Without the first, a start that finds the files still held would delete them.
    preserveOnInitFailure: true,
    forceReinitIfPreviouslyFailed: true,
  };
  for (const endMs = Date.now() + givingUpMs; ; ) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(options);
      await pool.reserveMinimumCapacity(fileSlots);
      return pool;
    } catch (error) {
      const isHeld = error instanceof Error && error.name === 'NoModificationAllowedError';
      if (!isHeld || Date.now() > endMs) {
        console.warn('[database] working from memory:', error);
        return undefined;
      }
      await new Promise((resolve) => setTimeout(resolve, retryMs));
    }
  }
}

function openFile(name: string, sqlite: Sqlite3Static, pool: SAHPoolUtil | undefined): File {
  const database = pool ? new pool.OpfsSAHPoolDb(`/${name}`) : new sqlite.oo1.DB(':memory:');
  return { connection: connectionTo(database), close: () => database.close() };
}

function connectionTo(database: Database): Connection {
  const run = (sql: string, params: readonly SqlValue[] = []) =>
    database.exec({
      sql,
      bind: params.length > 0 ? [...params] : undefined,
      rowMode: 'object',
      returnValue: 'resultRows',
    });
  return { all: run, run };
}

/** What SQLite says of a file that is no database, or no longer one. */
function isDamage(error: unknown): boolean {
  const code = (error as { resultCode?: number } | undefined)?.resultCode ?? 0;
  return [11, 26].includes(code & 0xff);
}

function failOnDamage<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw isDamage(error) ? Object.assign(new Error('the file is damaged'), { name: 'DamagedFile' }) : error;
  }
}

function fileOf(name: string): Connection {
  const file = files.get(name);
  if (!file) throw new Error(`${name} is not open`);
  return file.connection;
}

const functions = {
  /** With `isFresh` an existing file is thrown away first. */
  async open({
    name,
    isFresh,
  }: {
    name: string;
    isFresh: boolean;
  }): Promise<{ version: number; isDurable: boolean }> {
    const { sqlite, pool } = await starting;
    if (isFresh) {
      files.get(name)?.close();
      files.delete(name);
      for (const ending of ['', '-wal', '-journal']) pool?.unlink(`/${name}${ending}`);
    }
    const file = files.get(name) ?? openFile(name, sqlite, pool);
    files.set(name, file);
    return failOnDamage(() => {
      const { connection } = file;
      // The files have one user, so the log needs no shared memory. A power cut may cost the last moment, not the file.
      connection.run('PRAGMA locking_mode = exclusive');
      connection.run('PRAGMA journal_mode = wal');
      connection.run('PRAGMA synchronous = normal');
      // Reads the schema, which is where most damage shows.
      connection.all('SELECT count(*) FROM sqlite_schema');
      const [row] = connection.all('PRAGMA user_version') as { user_version: number }[];
      return { version: row!.user_version, isDurable: pool !== undefined };
    });
  },

  all({ name, sql, params }: { name: string; sql: string; params?: readonly SqlValue[] }): object[] {
    return failOnDamage(() => fileOf(name).all(sql, params));
  },

  /** Gives the error of each batch, or none. */
  write({
    name,
    batches,
  }: {
    name: string;
    batches: readonly (readonly Statement[])[];
  }): (string | undefined)[] {
    return failOnDamage(() => {
      const errors = runTogether(fileOf(name), batches);
      const damage = errors.find(isDamage);
      if (damage) throw damage;
      return errors.map((error) => error?.message);
    });
  },
};

export type DatabaseFunctions = typeof functions;

answerCalls(functions);
