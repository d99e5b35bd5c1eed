/*
 * Checks how updateTables treats tables whose schema has changed, and that collect refuses a name
 * claimed twice. Every test starts from a fresh database in a temporary folder, with two tables
 * made and filled by beforeEach.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Database } from 'node-sqlite3-wasm';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openDatabase, updateTables } from './database';
import { collect } from './families';
import { rows } from './query';

const notes = 'CREATE TABLE IF NOT EXISTS notes (id INTEGER PRIMARY KEY AUTOINCREMENT, text TEXT);';
const chats = 'CREATE TABLE IF NOT EXISTS chats (id INTEGER PRIMARY KEY);';
let folder: string;
let db: Database;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'vemo-test-'));
  db = openDatabase(folder);
  const schemas: [string, string][] = [
    ['notes', notes],
    ['chats', chats],
  ];
  expect(updateTables(db, schemas)).toEqual(['notes', 'chats']);
  // Id 3 is given and deleted, so the highest row is 2 while the last id given is 3.
  db.exec("INSERT INTO notes (text) VALUES ('a'), ('b'), ('c'); DELETE FROM notes WHERE id = 3");
  db.exec('INSERT INTO chats VALUES (7)');
  // The same schemas again match their stored versions, so nothing is renewed.
  expect(updateTables(db, schemas)).toEqual([]);
});
afterEach(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

it('moves the rows of a changed table into the new one, and gives no id twice', () => {
  // The new column has a default, so the rows fit and no family is reported as empty. The next id
  // must be 4: copying the rows alone would leave the counter at 2 and give 3 again.
  const wider = notes.replace('text TEXT', "text TEXT, mood TEXT NOT NULL DEFAULT 'fine'");
  expect(
    updateTables(db, [
      ['notes', wider],
      ['chats', chats],
    ]),
  ).toEqual([]);
  db.exec("INSERT INTO notes (text) VALUES ('d')");
  expect(rows(db, 'SELECT * FROM notes')).toEqual([
    { id: 1, text: 'a', mood: 'fine' },
    { id: 2, text: 'b', mood: 'fine' },
    { id: 4, text: 'd', mood: 'fine' },
  ]);
});

it('keeps rows that no longer fit under another name, and leaves other families alone', () => {
  // Without a default, NOT NULL makes the copying fail. The table then begins empty, so its family
  // is reported.
  const stricter = notes.replace('text TEXT', 'text TEXT, mood TEXT NOT NULL');
  expect(
    updateTables(db, [
      ['notes', stricter],
      ['chats', chats],
    ]),
  ).toEqual(['notes']);
  expect(rows(db, 'SELECT * FROM notes')).toEqual([]);
  const [kept] = rows<{ name: string }>(
    db,
    "SELECT name FROM sqlite_schema WHERE name LIKE 'notes_before_%'",
  );
  expect(rows(db, `SELECT text FROM ${kept!.name}`)).toEqual([{ text: 'a' }, { text: 'b' }]);
  expect(rows(db, 'SELECT * FROM chats')).toEqual([{ id: 7 }]);
});

it('refuses an operation that two families claim', () => {
  const name = 'GET /api/im/notes';
  // The name stands under two different kinds, which clash because both are collected in one call.
  const families = {
    notes: { operations: { [name]: () => 1 } },
    other: { openOperations: { [name]: () => 2 } },
  };
  expect(() => collect(families, 'operations', 'openOperations')).toThrow(
    `other repeats the operation "${name}"`,
  );
});
