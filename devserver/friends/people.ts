import type { JSValue } from 'node-sqlite3-wasm';
import { row, rows } from '../query';
import { type JsonMap, Refusal, type Service } from '../Service';

/** One row for each direction: a friend who was deleted one-sidedly still has the other in the list. */
export const friendsSchema = `
  CREATE TABLE IF NOT EXISTS friends (
    uid INTEGER NOT NULL,
    friend_uid INTEGER NOT NULL,
    remark TEXT NOT NULL DEFAULT '',
    tags TEXT NOT NULL DEFAULT '',
    is_black INTEGER NOT NULL DEFAULT 0,
    chat_only INTEGER NOT NULL DEFAULT 0,
    hide_my_moments INTEGER NOT NULL DEFAULT 0,
    hide_their_moments INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    PRIMARY KEY (uid, friend_uid)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS friend_applies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    from_uid INTEGER NOT NULL,
    to_uid INTEGER NOT NULL,
    message TEXT NOT NULL,
    source TEXT NOT NULL,
    group_id TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'pending',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS friend_applies_by_receiver ON friend_applies(to_uid, from_uid);
  CREATE INDEX IF NOT EXISTS friend_applies_by_sender ON friend_applies(from_uid, to_uid);`;

/** An answer to a friend request is taken for three days. */
export const applyLifeMs = 3 * 24 * 3600_000;

export interface Person {
  id: number;
  nickname: string;
  username: string;
  vemo_id: string;
  avatar: string;
  sex: number | string;
  sign: string;
}

interface KnownPerson extends Person {
  is_friend: number;
  is_applying: number;
  remark: string | null;
  tags: string | null;
  is_black: number | null;
  chat_only: number | null;
  hide_my_moments: number | null;
  hide_their_moments: number | null;
}

export function findPerson(service: Service, uid: number): Person {
  const person = row<Person>(
    service.db,
    'SELECT id, nickname, username, vemo_id, avatar, sex, sign FROM users WHERE id = ?',
    [uid],
  );
  if (!person) throw new Refusal('用户不存在', 404);
  return person;
}

/** What everybody may know of a user. */
export function personJson(person: Person): JsonMap {
  const { id, nickname, username, avatar } = person;
  return { id, user_id: id, nickname: nickname || username, avatar };
}

/** With the names by which the user signs in and is found: for friends, and those whom the user has turned to. */
export function accountJson(person: Person): JsonMap {
  const { username, vemo_id } = person;
  return { ...personJson(person), username, vemo_id };
}

/** Users as the viewer knows them; `where` chooses among `u` (users) and `f` (the viewer's friends). */
export function peopleFor(
  service: Service,
  viewer: number,
  where: string,
  values: JSValue[] = [],
): JsonMap[] {
  const pendingSince = new Date(service.now() - applyLifeMs).toISOString();
  return rows<KnownPerson>(
    service.db,
    `SELECT u.id, u.nickname, u.username, u.vemo_id, u.avatar, u.sex, u.sign, f.uid IS NOT NULL AS is_friend,
       f.remark, f.tags, f.is_black, f.chat_only, f.hide_my_moments, f.hide_their_moments,
       EXISTS (SELECT 1 FROM friend_applies a WHERE a.from_uid = ? AND a.to_uid = u.id
         AND a.status = 'pending' AND a.created_at > ?) AS is_applying
     FROM users u LEFT JOIN friends f ON f.uid = ? AND f.friend_uid = u.id WHERE ${where}`,
    [viewer, pendingSince, viewer, ...values],
  ).map((person) => ({
    ...accountJson(person),
    sex: person.sex,
    sign: person.sign,
    remark: person.remark ?? '',
    status: person.is_black ? 'black' : 'normal',
    relation: person.is_friend ? 'friend' : person.is_applying ? 'applying' : 'none',
    chat_only: person.chat_only === 1,
    hide_my_moments: person.hide_my_moments === 1,
    hide_their_moments: person.hide_their_moments === 1,
    tags: person.tags ?? '',
  }));
}

/** What `uid` holds of `other`; undefined when they are no friend of theirs. */
export function friendship(service: Service, uid: number, other: number): { is_black: number } | undefined {
  return row(service.db, 'SELECT is_black FROM friends WHERE uid = ? AND friend_uid = ?', [uid, other]);
}

/** The name by which `uid` goes in a text that several people read. */
export function nameOf(service: Service, uid: number): string {
  const { nickname, username } = findPerson(service, uid);
  return nickname || username;
}

/** Both want it, so a block from earlier times ends. */
export function befriend(service: Service, uid: number, other: number): void {
  for (const [from, to] of [
    [uid, other],
    [other, uid],
  ]) {
    service.db.run(
      `INSERT INTO friends (uid, friend_uid, created_at) VALUES (?, ?, ?)
       ON CONFLICT DO UPDATE SET is_black = 0`,
      [from!, to!, service.timestamp()],
    );
  }
}
