/*
 * Tests the privacy store against service calls answered by hand, and the greeting store against
 * various stored texts. A privacy test starts its calls without awaiting them, answers them by
 * their place in the list, and only then awaits the outcome, so it decides which answer comes
 * first.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { MemoryPreferences } from '@/platform/testing';
import { GreetingPhrasesStore } from './GreetingPhrasesStore';
import { PrivacyFriendStore } from './PrivacyFriendStore';

/** A store whose service answers when and what the test says. */
function create(stored = {}) {
  const calls: { resolve: (values: JsonMap) => void; reject: (error: Error) => void }[] = [];
  // Reads and changes share this function, so the list holds both in the order in which they were
  // made.
  const answer = () => new Promise<JsonMap>((resolve, reject) => calls.push({ resolve, reject }));
  const preferences = new MemoryPreferences(stored);
  const store = new PrivacyFriendStore({
    api: { privacyPrefs: answer, updatePrivacyPrefs: answer },
    preferences,
    myUid: () => 57,
  });
  return { store, calls, preferences };
}

test('without the service the account has its own last values', async () => {
  // Account 57's own false counts. The value of account 8 doesn't, so find_by_qr falls to its
  // default, true. A text where a boolean belongs gives the default as well.
  const { store, calls } = create({
    privacy_friend_need_verify_57: false,
    privacy_friend_find_by_qr_8: false,
    privacy_friend_find_by_card_57: 'no',
  });
  const reloaded = store.reload();
  // The store makes its call before its first wait, so the entry is there already.
  calls[0]!.reject(new Error('offline'));
  await reloaded;
  expect([store.isOn('need_verify'), store.isOn('find_by_qr'), store.isOn('find_by_card')]).toEqual([
    false,
    true,
    true,
  ]);
});

test('a refused change is taken back, on the device as well', async () => {
  const { store, calls, preferences } = create();
  const reloaded = store.reload();
  calls[0]!.resolve({ need_verify: true, moments_range: 'all', other: null });
  await reloaded;
  const changed = store.set('need_verify', false);
  expect(store.isOn('need_verify')).toBe(false);
  calls[1]!.reject(new Error('太频繁'));
  await expect(changed).rejects.toThrow('太频繁');
  expect(store.isOn('need_verify')).toBe(true);
  expect(preferences.getBoolean('privacy_friend_need_verify_57')).toBe(true);
  expect(preferences.getString('privacy_friend_moments_range_57')).toBe('all');
  // Only need_verify and moments_range: the null isn't written, and neither is the refused change.
  expect(preferences.keys()).toHaveLength(2);
});

test('of two quick changes the older answer undoes nothing', async () => {
  const { store, calls } = create();
  const first = store.set('find_by_qr', false);
  const second = store.set('find_by_card', false);
  // The newer call is answered first, with the old find_by_qr; the wish still waiting stands over
  // it. The late first answer then confirms only its own change, so its old find_by_card counts
  // for nothing.
  calls[1]!.resolve({ find_by_qr: true, find_by_card: false });
  await second;
  expect(store.isOn('find_by_qr')).toBe(false);
  calls[0]!.resolve({ find_by_qr: false, find_by_card: true });
  await first;
  expect([store.isOn('find_by_qr'), store.isOn('find_by_card')]).toEqual([false, false]);
});

test.each([
  [undefined, ['你好，我是', '很高兴认识你']],
  ['[]', []],
  ['[1,"嗨"]', ['1', '嗨']],
  ['{"a":1}', ['你好，我是']],
  ['broken', ['你好，我是']],
])('greeting phrases stored as %s read %o', async (stored, phrases) => {
  const preferences = new MemoryPreferences(stored === undefined ? {} : { greeting_phrases_default: stored });
  expect(await new GreetingPhrasesStore(preferences, () => 57).list()).toEqual(phrases);
  // Account 8 gets two phrases even where 57 reads an empty list, so the two don't share what is
  // stored.
  expect(await new GreetingPhrasesStore(preferences, () => 8).list()).toHaveLength(2);
});
