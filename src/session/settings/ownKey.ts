import type { Preferences } from '@/platform';

/**
 * The key under which an account keeps something for itself. What is stored without an account, from when all of the
 * phone shared it, goes to the first that asks. The preferences must be loaded.
 */
export function ownKey(preferences: Preferences, key: string, uid: number): string {
  const own = `${key}_${uid}`;
  const shared = preferences.getString(key) ?? preferences.getStringList(key);
  if (shared !== undefined && uid > 0) void preferences.write({ [own]: shared, [key]: null }).catch(() => {});
  return own;
}
