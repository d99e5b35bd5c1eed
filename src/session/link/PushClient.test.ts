/*
 * Takes a stored push id through registration and removal, with a service that refuses the
 * removal.
 */
import { expect, it } from 'vitest';
import { MemoryPreferences } from '@/platform/testing';
import { PushClient } from './PushClient';

// Ids are trimmed first, and 7 characters are too short to register.
it.each([
  [' 1234567 ', []],
  [' 12345678 ', ['12345678 android']],
])('registers the id "%s" as %o and forgets it at the end', async (id, registered) => {
  const preferences = new MemoryPreferences({ push_registration_id: id });
  const calls: string[] = [];
  const push = new PushClient(preferences, {
    async registerPush(id, platform) {
      calls.push(`${id} ${platform}`);
    },
    async unregisterPush() {
      throw new Error('offline');
    },
  });
  await push.init();
  await push.syncToServer();
  await push.unregisterFromServer();
  // The id is already forgotten, so this adds no second call.
  await push.syncToServer();
  expect(calls).toEqual(registered);
  expect(preferences.keys()).toEqual([]);
});
