/*
 * Finds the users behind phone contacts and remarks them with the contact's name. One bulk request
 * is tried first; if the service lacks it, the numbers are cleaned, searched in small batches and
 * merged by user id.
 */
import { compareText, lineOf } from '@/base';
import type { ApiClient } from '../ApiClient';
import { ApiException } from '../ApiException';
import { FriendUser } from '../FriendUser';
import { listOfMaps } from '../results';

export interface PhoneContact {
  phone: string;
  name: string;
}

type SearchUsers = (keyword: string) => Promise<FriendUser[]>;

/**
 * Searches run in groups of this size, each awaited before the next: 13 numbers go as 6, 6 and 1.
 */
const atOnce = 6;
const mostSearches = 120;

/** Asks for all contacts at once, and number by number where the service doesn't offer that. */
export async function matchContacts(
  api: ApiClient,
  searchUsers: SearchUsers,
  contacts: PhoneContact[],
): Promise<FriendUser[]> {
  try {
    return await api.post('/api/im/user/match_contacts', { contacts }, matchedContacts);
  } catch (error) {
    const isMissing =
      error instanceof ApiException && (error.code === 404 || error.message.includes('接口不存在'));
    // Other failures must not start up to 120 single searches.
    if (!isMissing) throw error;
    return matchBySearch(searchUsers, contacts);
  }
}

function matchedContacts(data: unknown): FriendUser[] {
  return listOfMaps(data).map((map) => named(FriendUser.fromJson(map), lineOf(map.contact_name).trim()));
}

async function matchBySearch(searchUsers: SearchUsers, contacts: PhoneContact[]): Promise<FriendUser[]> {
  /** The first name given to each number, empty without one. */
  const names = new Map<string, string>();
  for (const { phone, name } of contacts) {
    // The last 11 digits are the number without its country code.
    const number = phone.replace(/\D/g, '').slice(-11);
    // The first name that isn't empty wins, and shorter numbers are skipped.
    if (number.length >= 7) names.set(number, names.get(number) || name.trim());
  }
  const numbers = [...names.keys()].slice(0, mostSearches);
  const found = new Map<number, FriendUser>();
  for (let offset = 0; offset < numbers.length; offset += atOnce) {
    const searches = numbers.slice(offset, offset + atOnce).map(async (number) => {
      // A failed search counts as no match, so the rest still go on.
      const users = await searchUsers(number).catch(() => []);
      for (const user of users) if (user.id >= 1) found.set(user.id, named(user, names.get(number)));
    });
    await Promise.all(searches);
  }
  return [...found.values()].sort((a, b) => compareText(a.displayName, b.displayName));
}

/**
 * Without a name the user's existing remark stays.
 */
function named(user: FriendUser, name: string | undefined): FriendUser {
  return name ? user.copyWith({ remark: name }) : user;
}
