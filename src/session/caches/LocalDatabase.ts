import { debugLog, decodeJson, type JsonValue } from '@/base';
import type { Database, Databases, Preferences, SqlValue, Statement } from '@/platform';

interface DatabaseFile {
  name: string;
  /** Run once, when the file is created. */
  schema: readonly string[];
}

/**
 * The database file behind a cache. It opens once for all callers; after a failure the next caller tries again.
 * Writes reach the disk in the order in which they were asked for.
 */
export class LocalDatabase {
  private opening: Promise<Database> | undefined;

  constructor(
    private readonly databases: Databases,
    private readonly file: DatabaseFile,
    /** Runs after each opening, before anybody else gets at the database. */
    private readonly prepare: (database: Database) => Promise<void> = async () => {},
  ) {}

  open(): Promise<Database> {
    this.opening ??= this.openOnce().catch((error) => {
      this.opening = undefined;
      throw error;
    });
    return this.opening;
  }

  async run(...statements: Statement[]): Promise<void> {
    const database = await this.open();
    await database.run(...statements);
  }

  /** Like `run`, but a failure is only logged and gives false: the cache's memory has the data already. */
  async write(...statements: Statement[]): Promise<boolean> {
    try {
      await this.run(...statements);
      return true;
    } catch (error) {
      this.log('write', error);
      return false;
    }
  }

  /** No rows when the device can't read: the cache then works from memory. */
  async read<Row extends object>(sql: string, params?: readonly SqlValue[]): Promise<Row[]> {
    try {
      return await (await this.open()).all<Row>(sql, params);
    } catch (error) {
      this.log('read', error);
      return [];
    }
  }

  private async openOnce(): Promise<Database> {
    const { name, schema } = this.file;
    const database = await this.databases.open(name, 1, () => schema);
    await this.prepare(database);
    return database;
  }

  private log(step: string, error: unknown): void {
    debugLog('[cache]', `${this.file.name} ${step} failed:`, error);
  }
}

/** The JSON value of a stored text, or none when it is damaged. */
export function decodeStored(text: string): JsonValue | undefined {
  try {
    return decodeJson(text);
  } catch {
    return undefined;
  }
}

/**
 * Moves what earlier versions kept in the preference store into the database. `read` gives the statements that
 * store one value, or none to leave its key alone. A key goes only after its data is safely written.
 */
export async function moveFromPreferences(
  preferences: Preferences,
  prefix: string,
  database: Database,
  read: (id: string, value: JsonValue | undefined) => Statement[] | undefined,
): Promise<void> {
  await preferences.load();
  for (const key of preferences.keys().filter((name) => name.startsWith(prefix))) {
    const text = preferences.getString(key);
    if (text === undefined) continue;
    try {
      const statements = read(key.slice(prefix.length), decodeStored(text));
      if (!statements) continue;
      if (statements.length > 0) await database.run(...statements);
      if (database.isDurable) await preferences.remove(key);
    } catch (error) {
      debugLog('[cache]', `moving ${key} failed:`, error);
    }
  }
}
