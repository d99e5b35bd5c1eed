import type { Database, JSValue } from 'node-sqlite3-wasm';

/** Rows as the caller knows its own table to be; the database itself types nothing. */
export function rows<Row>(db: Database, sql: string, values: JSValue[] = []): Row[] {
  return db.all(sql, values) as Row[];
}

export function row<Row>(db: Database, sql: string, values: JSValue[] = []): Row | undefined {
  return (db.get(sql, values) ?? undefined) as Row | undefined;
}
