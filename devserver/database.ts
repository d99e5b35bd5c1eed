import { createHash } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import sqlite, { type Database } from 'node-sqlite3-wasm';
import { defineSearchTerms } from './chats/searchTerms';
import { row, rows } from './query';

/** Opens the database of a data folder, which this process must hold. */
export function openDatabase(folder: string): Database {
  const file = join(folder, 'service.db');
  // The lock is a directory beside the file, which stays behind when a process is killed.
  if (existsSync(`${file}.lock`)) rmSync(`${file}.lock`, { recursive: true });
  const db = new sqlite.Database(file);
  db.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
  defineSearchTerms(db);
  return db;
}

/**
 * Makes the tables of each family what its schema says, and gives the families whose tables begin empty. Where a
 * schema has changed, the rows move into the new tables with the columns that both have, so a new column needs a
 * default. Rows that no longer fit stay in the file under another name. Foreign keys must be off.
 */
export function updateTables(db: Database, schemas: [family: string, schema: string][]): string[] {
  db.exec('CREATE TABLE IF NOT EXISTS schema_versions (family TEXT PRIMARY KEY, version TEXT NOT NULL)');
  const versions = new Map(
    rows<{ family: string; version: string }>(db, 'SELECT * FROM schema_versions').map(
      ({ family, version }) => [family, version],
    ),
  );
  return schemas
    .filter(([family, schema]) => {
      const version = createHash('sha256').update(schema).digest('hex');
      if (versions.get(family) === version) return false;
      db.run('INSERT OR REPLACE INTO schema_versions VALUES (?, ?)', [family, version]);
      return renewTables(db, schema);
    })
    .map(([family]) => family);
}

/** Gives whether the tables are empty now. */
function renewTables(db: Database, schema: string): boolean {
  const names = [...schema.matchAll(/CREATE TABLE IF NOT EXISTS (\w+)/g)].map(([, name]) => name!);
  const earlier = names.filter((name) => hasTable(db, name));
  const lastIds = earlier.map((name) => lastIdOf(db, name));
  for (const name of earlier) {
    const hasRowIds = !row<{ wr: number }>(db, `PRAGMA table_list(${name})`)?.wr;
    db.exec(
      `CREATE TEMP TABLE earlier_${name} AS SELECT * FROM ${name} ${hasRowIds ? 'ORDER BY rowid' : ''}`,
    );
    db.exec(`DROP TABLE ${name}`);
  }
  db.exec(schema);

  let fits = true;
  try {
    for (const name of earlier) moveRows(db, name);
  } catch (error) {
    fits = false;
    const suffix = `before_${Date.now()}`;
    console.log(`Earlier data no longer fits and is now in tables named …_${suffix}:`, error);
    for (const name of earlier) {
      db.exec(`DELETE FROM ${name}`);
      db.exec(`CREATE TABLE ${name}_${suffix} AS SELECT * FROM earlier_${name}`);
    }
  }
  earlier.forEach((name, at) => {
    db.exec(`DROP TABLE earlier_${name}`);
    // An id that was given once is never given again.
    if (lastIds[at]) {
      db.run('DELETE FROM sqlite_sequence WHERE name = ?', [name]);
      db.run('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)', [name, lastIds[at]]);
    }
  });
  return names.length > 0 && (earlier.length === 0 || !fits);
}

function moveRows(db: Database, name: string): void {
  const columnsOf = (table: string) =>
    rows<{ name: string }>(db, `PRAGMA table_info(${table})`).map((column) => column.name);
  const earlier = columnsOf(`earlier_${name}`);
  const common = columnsOf(name).filter((column) => earlier.includes(column));
  if (common.length === 0) throw new Error(`${name} keeps none of its columns`);
  db.exec(`INSERT INTO ${name} (${common}) SELECT ${common} FROM earlier_${name}`);
}

export function dropTables(db: Database): void {
  // An index takes the tables that it is made of along.
  const tables = rows<{ name: string }>(
    db,
    `SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'
     ORDER BY sql LIKE 'CREATE VIRTUAL%' DESC`,
  );
  for (const { name } of tables) db.exec(`DROP TABLE IF EXISTS "${name}"`);
}

function hasTable(db: Database, name: string): boolean {
  return row(db, "SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = ?", [name]) !== undefined;
}

function lastIdOf(db: Database, name: string): number | undefined {
  if (!hasTable(db, 'sqlite_sequence')) return undefined;
  return row<{ seq: number }>(db, 'SELECT seq FROM sqlite_sequence WHERE name = ?', [name])?.seq;
}
