import { createHash } from 'node:crypto';
import { existsSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import sqlite, { type Database } from 'node-sqlite3-wasm';
import { row } from './query';

/**
 * Opens the database of a data folder, which this process must hold. `isNew` asks for sample data. Data written
 * under other tables than today's is put aside rather than misread.
 */
export function openDatabase(folder: string, schema: string): { db: Database; isNew: boolean } {
  const file = join(folder, 'service.db');
  const version = versionOf(schema);

  let db = open(file);
  const stored = row<{ user_version: number }>(db, 'PRAGMA user_version')?.user_version;
  if (stored !== 0 && stored !== version) {
    db.close();
    const aside = join(folder, `service-${new Date().toISOString().replaceAll(':', '-')}.db`);
    renameSync(file, aside);
    console.log(`The tables have changed: the earlier data is now in ${aside}`);
    db = open(file);
  }
  return { db, isNew: stored !== version };
}

export function stampVersion(db: Database, schema: string): void {
  db.exec(`PRAGMA user_version = ${versionOf(schema)}`);
}

function versionOf(schema: string): number {
  return createHash('sha256').update(schema).digest().readInt32BE(0);
}

function open(file: string): Database {
  // The lock is a directory beside the file, which stays behind when a process is killed.
  if (existsSync(`${file}.lock`)) rmSync(`${file}.lock`, { recursive: true });
  const db = new sqlite.Database(file);
  db.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
  return db;
}
