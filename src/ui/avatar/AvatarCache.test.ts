/*
 * Runs AvatarCache against a store that only notes what it is asked for, and a decoder that never
 * finishes.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { AvatarCache } from './AvatarCache';

test('avatars are warmed once each, eight at a time, placeholders left out', async () => {
  const clock = new FakeClock();
  const asked: string[] = [];
  const store = {
    peek: () => undefined,
    load: ({ cacheKey }: { cacheKey: string }) => {
      asked.push(cacheKey);
      // One hangs for good and may hold up its own batch only for a while.
      return cacheKey.endsWith('/0.png') ? Promise.resolve('hangs') : Promise.resolve(undefined);
    },
  };
  const cache = new AvatarCache(store, clock, () => new Promise(() => {}));
  const avatars = Array.from({ length: 10 }, (_, index) => `${index}.png`);
  // The last entry has the same cache key as "0.png", so it is dropped in the second batch
  // although its text differs.
  cache.warmAll(['/static/Default_Avatar.png', ' ', ...avatars, '/uploads/0.png']);
  cache.warmAll(avatars);
  await clock.advance(100);
  expect(asked).toEqual(avatars.slice(0, 8).map((name) => `/api/uploads/${name}`));
  // The time limit gives up on the hanging picture, which lets the remaining two follow.
  await clock.advance(4000);
  expect(asked).toHaveLength(10);
});
