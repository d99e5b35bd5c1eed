import sqlite from 'node-sqlite3-wasm';
import type { Database, Databases, SqlValue, Statement } from '../Database';
import { type Connection, runTogether } from '../runTogether';

/** Real SQLite in memory. A file that is opened again still holds its rows. */
export class MemoryDatabases implements Databases {
  /** While set, opening and every statement fail with it. */
  failure: Error | undefined;
  /** What databases opened from now on say of themselves. */
  isDurable = true;
  /** Every statement that was run, versions and transactions left out. */
  readonly log: string[] = [];
  private readonly files = new Map<string, Connection>();

  async open(
    name: string,
    version: number,
    upgrade: (fromVersion: number) => readonly string[],
  ): Promise<Database> {
    if (this.failure) throw this.failure;
    const file = this.files.get(name) ?? memoryConnection();
    this.files.set(name, file);
    const [current] = file.all('PRAGMA user_version') as { user_version: number }[];
    const fromVersion = current?.user_version ?? 0;
    if (fromVersion < version) {
      const statements = [...upgrade(fromVersion), `PRAGMA user_version = ${version}`];
      this.run(
        file,
        statements.map((sql) => ({ sql })),
      );
    }
    return {
      isDurable: this.isDurable,
      all: async <Row extends object>(sql: string, params?: readonly SqlValue[]) => {
        if (this.failure) throw this.failure;
        this.log.push(sql);
        return file.all(sql, params) as Row[];
      },
      run: async (...statements) => {
        if (this.failure) throw this.failure;
        this.log.push(...statements.map(({ sql }) => sql));
        this.run(file, statements);
      },
    };
  }

  private run(file: Connection, statements: readonly Statement[]): void {
    const [error] = runTogether(file, [statements]);
    if (error) throw error;
  }
}

function memoryConnection(): Connection {
  const database = new sqlite.Database(':memory:');
  return {
    all: (sql, params = []) => database.all(sql, [...params]),
    run: (sql, params = []) => {
      database.run(sql, [...params]);
    },
  };
}
