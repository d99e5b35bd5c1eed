/*
 * Runs the sticker store against preferences in memory and a fake clock. The tests compare two
 * sides, the list on show in `state` and the JSON under the account's key, because a change has to
 * reach both or neither. Several start calls without awaiting them, to pin down how loads and
 * changes that overlap are ordered.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { CustomStickerStore } from './CustomStickerStore';

const key = 'custom_stickers_v1_7';

/**
 * Without `stored` the key is absent, as on a device that never kept a sticker.
 */
function setUp(stored?: string) {
  const preferences = new MemoryPreferences(stored === undefined ? {} : { [key]: stored });
  const store = new CustomStickerStore(preferences, new FakeClock());
  const urls = () => store.state.items.map(({ url }) => url);
  return { preferences, store, urls, stored: () => JSON.parse(preferences.getString(key) ?? '[]') };
}

test('what is stored has every key, and is read tolerantly', async () => {
  // Entries without a url and values that aren't objects are dropped. A size may be a numeric text
  // but not a fraction, and a `createdAt` that isn't an integer becomes 0.
  const { store, stored } = setUp(
    '[{"id":5,"url":"a","size":"2048","createdAt":"1"},{"id":"x"},{"url":"b","size":12.5},7]',
  );
  await store.add(7, { url: ' c ', path: ' ' });
  expect(stored()).toEqual([
    {
      id: expect.stringMatching(/^s_\d+$/),
      url: 'c',
      path: null,
      name: null,
      size: null,
      createdAt: expect.any(Number),
    },
    { id: '5', url: 'a', path: null, name: null, size: 2048, createdAt: 0 },
    { id: '', url: 'b', path: null, name: null, size: null, createdAt: 0 },
  ]);
});

test('the same picture is added once, by its path or else its address', async () => {
  const { store, urls } = setUp();
  expect(await store.add(7, { url: 'a', path: 'p' })).toBe(true);
  // The trimmed path decides, so the different url doesn't make this a new picture.
  expect(await store.add(7, { url: 'b', path: ' p ' })).toBe(false);
  expect(await store.add(7, { url: 'c' })).toBe(true);
  expect(await store.add(7, { url: ' c ' })).toBe(false);
  expect(await store.add(7, { url: ' ' })).toBe(false);
  expect(await store.add(0, { url: 'd' })).toBe(false);
  expect(urls()).toEqual(['c', 'a']);
});

test('changes made at once all stay, with ids of their own and at most 300', async () => {
  const { store, urls, stored } = setUp();
  // All 301 wait for one load and then change the list in turn. Each id is at least one above the
  // last, even at the same clock reading.
  await Promise.all(Array.from({ length: 301 }, (_, at) => store.add(7, { url: `${at}` })));
  expect(new Set(store.state.items.map(({ id }) => id)).size).toBe(300);
  // The newest stands first, so "0", the first one added, is what the limit pushes out.
  expect([urls()[0], urls().at(-1), stored().length]).toEqual(['300', '1', 300]);
  // Each change reads what the one before has written, so the removal of "300" and the new "x"
  // both survive the reload.
  await Promise.all([store.remove(7, store.state.items[0]!.id), store.reload(7), store.add(7, { url: 'x' })]);
  expect(urls().slice(0, 2)).toEqual(['x', '299']);
});

test('a slow load of the account before shows nothing', async () => {
  const { preferences, store, urls } = setUp('[{"id":"1","url":"a"}]');
  await preferences.set('custom_stickers_v1_8', '[{"id":"2","url":"b"}]');
  const loads: (() => void)[] = [];
  // Each load now hangs until the test calls its `resolve`, which lets it choose the order in
  // which they finish.
  vi.spyOn(preferences, 'load').mockImplementation(() => new Promise((resolve) => loads.push(resolve)));
  const [first, again, second] = [store.ensureLoaded(7), store.ensureLoaded(7), store.ensureLoaded(8)];
  // The second call for account 7 joins the load under way; only account 8 starts another.
  expect(loads).toHaveLength(2);
  loads[0]!();
  await Promise.all([first, again]);
  // The end of the old load must neither show its items nor clear `loading`, which by now belongs
  // to account 8.
  expect(store.state).toMatchObject({ owner: 8, items: [], loading: true });
  loads[1]!();
  await second;
  expect(urls()).toEqual(['b']);

  const late = store.reload(8);
  store.resetSession();
  // This load ends after the session did, so it has no owner left to show its list to.
  loads[2]!();
  await late;
  expect(store.state).toEqual({ owner: null, items: [], loading: false });
});

// One text is valid JSON but no list, the other doesn't parse; both take the same way out.
test.each(['{"a":1}', '[{'])('the unreadable list %s fails once and is kept aside', async (text) => {
  const { preferences, store, urls } = setUp(text);
  await expect(store.ensureLoaded(7)).rejects.toThrow('表情列表已损坏');
  expect(store.state).toEqual({ owner: 7, items: [], loading: false });
  // The unreadable text has been moved to another key by now, so this starts from an empty list.
  expect(await store.add(7, { url: 'a' })).toBe(true);
  expect(urls()).toEqual(['a']);
  expect(preferences.getString(`${key}_unreadable`)).toBe(text);
});

test('a change that the device refuses leaves the list as it was, here and there', async () => {
  const { preferences, store, urls, stored } = setUp('[{"id":"1","url":"a"}]');
  // Bound before the spy takes its place, or the mock would call itself.
  const write = preferences.write.bind(preferences);
  vi.spyOn(preferences, 'write').mockImplementation(async (changes) => {
    // The value lands in memory before the failure, so the store has to write the old list back to
    // undo it.
    await write(changes);
    throw new Error('full');
  });
  await expect(store.add(7, { url: 'b' })).rejects.toThrow('full');
  await expect(store.remove(7, '1')).rejects.toThrow('full');
  expect(urls()).toEqual(['a']);
  expect(stored()).toHaveLength(1);
});
