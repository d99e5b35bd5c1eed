/*
 * Checks that `MemoryDatabases` keeps rows between two openings of one name, and that a failing
 * run leaves nothing behind.
 */
import { expect, test } from 'vitest';
import { MemoryDatabases } from './MemoryDatabases';

const upgrade = (from: number) =>
  from === 0 ? ['CREATE TABLE t (id INTEGER PRIMARY KEY, at INTEGER)'] : ['ALTER TABLE t ADD note TEXT'];

test('a file keeps its rows and is brought to the asked version', async () => {
  const databases = new MemoryDatabases();
  const first = await databases.open('a.db', 1, upgrade);
  await first.run({ sql: 'INSERT INTO t VALUES (?, ?)', params: [1, 1_700_000_000_123] });
  const second = await databases.open('a.db', 2, upgrade);
  // The row was inserted at version 1, before the upgrade added `note`, so that column reads null.
  expect(await second.all('SELECT * FROM t')).toEqual([{ id: 1, at: 1_700_000_000_123, note: null }]);
});

test('a run is written wholly or not at all', async () => {
  const database = await new MemoryDatabases().open('a.db', 1, upgrade);
  const insert = { sql: 'INSERT INTO t VALUES (1, 1)' };
  // The second insert repeats primary key 1, and its failure must undo the first too.
  await expect(database.run(insert, insert)).rejects.toThrow();
  expect(await database.all('SELECT * FROM t')).toEqual([]);
});
