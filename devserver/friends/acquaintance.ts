import { privacyPrefs } from '../accounts/profileExtras';
import { anyTerm } from '../chats/searchTerms';
import { mayAddEachOther, sharedGroups } from '../groups/addingFriends';
import { row } from '../query';
import type { JsonMap, Service } from '../Service';
import { friendship } from './people';

/** A user as another one may see them: strangers get name and face alone. */
export function asSeenBy(service: Service, viewer: number, person: JsonMap): JsonMap {
  if (hasMet(service, viewer, Number(person.id))) return person;
  const { username, vemo_id, sex, sign, ...shown } = person;
  return shown;
}

/**
 * Whether `viewer` knows `other` in a way that the other one leaves open. What viewers claim or do by themselves, such
 * as a request of their own, is none.
 */
function hasMet(service: Service, viewer: number, other: number): boolean {
  return (
    viewer === other ||
    Boolean(friendship(service, viewer, other) ?? friendship(service, other, viewer)) ||
    hasFound(service, viewer, other) ||
    hasAsked(service, other, viewer) ||
    (privacyPrefs(service, other).find_by_group !== false &&
      sharedGroups(service, viewer, other).some(mayAddEachOther)) ||
    (privacyPrefs(service, other).find_by_card !== false && hasCard(service, viewer, other))
  );
}

/** Whether `uid` knew an account, a number or a phone-book entry of `other`. */
export function hasFound(service: Service, uid: number, other: number): boolean {
  return Boolean(row(service.db, 'SELECT 1 FROM found_people WHERE uid = ? AND found_uid = ?', [uid, other]));
}

function hasAsked(service: Service, from: number, to: number): boolean {
  return Boolean(
    row(service.db, 'SELECT 1 FROM friend_applies WHERE from_uid = ? AND to_uid = ?', [from, to]),
  );
}

/** Anybody can write a card of anybody, so it counts from those who know the person only. */
function hasCard(service: Service, viewer: number, other: number): boolean {
  return Boolean(
    row(
      service.db,
      `SELECT 1 FROM message_terms t CROSS JOIN messages m ON m.seq = t.rowid
       JOIN conversation_members c ON c.uid = ? AND c.conversation_id = m.conversation_id AND m.seq > c.after_seq
       JOIN friends f ON f.uid = ? AND f.friend_uid = m.from_uid
       WHERE t.terms MATCH ? AND CAST(m.content ->> 'user_id' AS INTEGER) = ? LIMIT 1`,
      [viewer, other, anyTerm(['user_card']), other],
    ),
  );
}
