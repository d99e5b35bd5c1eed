/*
 * Checks the device's store of chat backgrounds and the naming of the built-in ones. The databases
 * live outside the cache, so a test can clear the cache's memory or put a second cache over the
 * same data to see what was really written.
 */
import { beforeEach, expect, test } from 'vitest';
import { MemoryDatabases } from '@/platform/testing';
import { ChatBackgroundCache } from './ChatBackgroundCache';
import { ChatBgPresets } from './ChatBgPresets';

let databases: MemoryDatabases;
let cache: ChatBackgroundCache;
beforeEach(() => {
  databases = new MemoryDatabases();
  cache = new ChatBackgroundCache(databases);
});

test('each user has backgrounds of their own, which outlive the session', async () => {
  await cache.set(7, 'p_7_8', ' asset:assets/chat_bg/bg_01.png ');
  await cache.set(7, 'p_7_9', 'uploads/a.jpg');
  // A blank value deletes the row written just before, so both stores below must find nothing.
  await cache.set(7, 'p_7_9', '  ');
  cache.clearMemory();
  const later = new ChatBackgroundCache(databases);
  for (const store of [cache, later]) {
    expect(await store.get(7, 'p_7_8')).toBe('asset:assets/chat_bg/bg_01.png');
    expect(await store.get(7, 'p_7_9')).toBe('');
    expect(await store.get(8, 'p_7_8')).toBe('');
    expect(await store.getGlobal(7)).toBe('');
  }
});

test('a background that is set while others are being read stays', async () => {
  await cache.set(7, 'p_7_8', 'old');
  cache.clearMemory();
  // All three wait for one shared read and go on in the order of their calls: the first sees the
  // row's old value, `set` then changes the map in memory, and the last sees the new one.
  const [before, , after] = await Promise.all([
    cache.get(7, 'p_7_8'),
    cache.set(7, 'p_7_8', 'new'),
    cache.get(7, 'p_7_8'),
  ]);
  expect([before, after, await cache.get(7, 'p_7_8')]).toEqual(['old', 'new', 'new']);
});

test('a device that could not read tries again', async () => {
  await cache.set(7, 'p_7_8', 'kept');
  cache.clearMemory();
  databases.failure = new Error('disk');
  await expect(new ChatBackgroundCache(databases).get(7, 'p_7_8')).rejects.toThrow('disk');
  // A failed read is not kept in memory, otherwise the call after the repair would get the same
  // error again.
  await expect(cache.get(7, 'p_7_8')).rejects.toThrow('disk');
  databases.failure = undefined;
  expect(await cache.get(7, 'p_7_8')).toBe('kept');
});

const preset = 'assets/chat_bg/bg_05.png';

// The mark alone makes a value count as a preset, even with an unknown name such as `other.png`,
// which then has no address.
test.each([
  [`asset:${preset}`, preset, true],
  [` ${preset} `, preset, true],
  [`https://cdn.test/x/${preset}?v=2#a`, preset, true],
  ['asset:other.png', 'other.png', true],
  ['/uploads/im/a.png', '/uploads/im/a.png', false],
  ['', '', false],
])('"%s" names the picture "%s"', (value, path, isPreset) => {
  expect(ChatBgPresets.decode(value)).toBe(path);
  expect(ChatBgPresets.isAssetBackground(value)).toBe(isPreset);
  expect(ChatBgPresets.addressOf(path) !== undefined).toBe(path === preset);
  const encoded = ChatBgPresets.encode(path);
  // Encoding twice must not put a second mark in front.
  expect(ChatBgPresets.encode(encoded)).toBe(encoded);
});

test('there are ten, in their order', () => {
  expect(ChatBgPresets.all).toHaveLength(10);
  // Names are sorted as text, so the two digits are what keeps 10 behind 09.
  expect(ChatBgPresets.all[9]).toBe('assets/chat_bg/bg_10.png');
});
