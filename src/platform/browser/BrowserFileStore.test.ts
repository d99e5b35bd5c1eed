/*
 * Checks against an in-memory IndexedDB that a failed opening isn't remembered.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { expect, test, vi } from 'vitest';
import { BrowserFileStore } from './BrowserFileStore';

test('storage that fails once is there again for the next caller', async () => {
  const device = new IDBFactory();
  vi.stubGlobal('indexedDB', device);
  await new BrowserFileStore().put('photo', new Blob(['before']));

  const store = new BrowserFileStore();
  // Only the first opening throws, so the second `find` on the same store must open anew.
  vi.spyOn(device, 'open').mockImplementationOnce(() => {
    throw new DOMException('connection lost', 'UnknownError');
  });
  await expect(store.find('photo')).rejects.toThrow();
  expect(await store.find('photo')).toBeDefined();
  await store.put('next', new Blob(['after']));
  // A new store holds nothing in memory, so these keys come from the database, in its ascending
  // order.
  expect(await new BrowserFileStore().keys()).toEqual(['next', 'photo']);
});
