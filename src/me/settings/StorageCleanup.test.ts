import { expect, it } from 'vitest';
import { settle } from '@/base/testing';
import { MemoryFileStore } from '@/platform/testing';
import { findLeftovers } from '@/session';
import { StorageCleanup, sizeText } from './StorageCleanup';

it.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1_048_575, '1024.0 KB'],
  [1_048_576, '1.0 MB'],
])('writes %d bytes as %s', (bytes, text) => {
  expect(sizeText(bytes)).toBe(text);
});

it('removes files that nobody needs, and leaves those of waiting messages and of other rooms', async () => {
  const files = new MemoryFileStore();
  const waiting = ['outbox/1/c_2/main', 'outbox/2/c_1/main', 'exports/1.pdf'];
  for (const key of ['outbox/1/c_1/main', 'outbox/1/c_1/thumb', ...waiting])
    await files.put(key, new Blob(['1234']));
  const toasts: string[] = [];
  const storage = new StorageCleanup({
    pictures: { storedBytes: async () => 100, clearStored: async () => {} },
    leftovers: {
      find: () => findLeftovers(files, async () => ['im_outbox_1_c_2', 'im_outbox_2_c_1', 'im_token']),
      sizeOf: async (key) => (await files.get(key))!.size,
      remove: (key) => files.remove(key),
    },
    toast: (message) => toasts.push(message),
  });
  storage.enter();
  await settle();
  expect(storage.state).toMatchObject({ cacheBytes: 108, temporaryBytes: 8, isLoading: false });
  await storage.clearTemporary();
  expect(toasts).toEqual(['已清理 2 个临时文件']);
  expect(await files.keys()).toEqual(waiting);
  expect(storage.state).toMatchObject({ cacheBytes: 100, temporaryBytes: 0, isBusy: false });
});
