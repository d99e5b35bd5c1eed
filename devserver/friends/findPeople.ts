/*
 * Looks people up by account, by card and by phone book. Search and contact matching each select
 * candidate users and hand them to one shared filter, which drops those whose privacy switch is
 * closed and records the rest in `found_people` under the searcher's uid. A card is read straight
 * by id and passes through neither step.
 */
import { privacyPrefs } from '../accounts/profileExtras';
import { intIn, listIn, textIn } from '../input';
import { rows } from '../query';
import type { Call, Family, JsonMap, Service } from '../Service';
import { asSeenBy } from './acquaintance';
import { findPerson, peopleFor } from './people';

/** How people find others: by account, by number, or through their phone book. */
export const findPeople: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS found_people (
      uid INTEGER NOT NULL,
      found_uid INTEGER NOT NULL,
      PRIMARY KEY (uid, found_uid)
    ) WITHOUT ROWID;`,
  operations: {
    'GET /api/im/user/search': search,
    'GET /api/im/user/card': ({ service, uid, input }) => {
      const { id } = findPerson(service, intIn(input, 'user_id'));
      return asSeenBy(service, uid, peopleFor(service, uid, 'u.id = ?', [id])[0]!);
    },
    'POST /api/im/user/match_contacts': matchContacts,
  },
};

/** Friends are always found; others only while they leave this way open. */
function found(service: Service, uid: number, people: JsonMap[], way: string): JsonMap[] {
  // The switch has to be exactly true: a preference that is missing hides a stranger.
  const open = people.filter(
    ({ id, relation }) => relation === 'friend' || privacyPrefs(service, Number(id))[way] === true,
  );
  // Finding the same person again meets the primary key and is ignored. An empty list inserts no
  // rows.
  service.db.run('INSERT OR IGNORE INTO found_people SELECT ?, value FROM json_each(?)', [
    uid,
    JSON.stringify(open.map(({ id }) => id)),
  ]);
  return open;
}

/** Finds only who is asked for by the full account or number, so that nobody can leaf through the users. */
function search({ service, uid, input }: Call): JsonMap[] {
  const keyword = textIn(input, 'keyword', 100).trim();
  // A blank keyword would equal a number or id that is stored empty, so it ends here.
  if (!keyword) return [];
  const people = peopleFor(
    service,
    uid,
    'u.id <> ? AND (u.mobile = ? OR u.username = ? COLLATE NOCASE OR u.vemo_id = ? COLLATE NOCASE)',
    [uid, keyword, keyword, keyword],
  );
  return found(service, uid, people, 'add_by_account');
}

function matchContacts({ service, uid, input }: Call): JsonMap[] {
  const names = new Map<string, string>();
  for (const contact of listIn(input, 'contacts').slice(0, 2000)) {
    if (typeof contact !== 'object' || contact === null || Array.isArray(contact)) continue;
    // Drops punctuation and the country code: "+86 138-0000-0012" becomes 8613800000012, whose
    // last eleven digits are 13800000012.
    const mobile = textIn(contact, 'phone', 50).replace(/\D/g, '').slice(-11);
    // Shorter numbers are skipped. When two contacts share a number, the later name wins.
    if (mobile.length === 11) names.set(mobile, textIn(contact, 'name', 50).trim());
  }
  // Joins each user's id to the name the caller's phone book gives them, for `contact_name` below.
  const owners = new Map(
    rows<{ id: number; mobile: string }>(
      service.db,
      'SELECT id, mobile FROM users WHERE id <> ? AND mobile IN (SELECT value FROM json_each(?))',
      [uid, JSON.stringify([...names.keys()])],
    ).map(({ id, mobile }) => [id, names.get(mobile)]),
  );
  const people = peopleFor(service, uid, 'u.id IN (SELECT value FROM json_each(?))', [
    JSON.stringify([...owners.keys()]),
  ]);
  return found(service, uid, people, 'find_by_other').map((person) => ({
    ...person,
    contact_name: owners.get(Number(person.id)),
  }));
}
