/*
 * Runs `ImageStore` against a map that plays the browser's cache and against stubbed fetches. Each
 * test starts with an empty cache, while a second `ImageStore` within a test plays a restart: its
 * memory is empty, but the stored pictures are still there. `fetch` is looked up at each request,
 * so a test can change the network under a living store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ImageStore } from './ImageStore';

const source = { url: 'https://service.test/api/uploads/a.png', cacheKey: '/api/uploads/a.png' };
const picture = (size = 3) =>
  new Response(new Uint8Array(size), { headers: { 'content-type': 'image/png' } });

let cache: Pick<Cache, 'match' | 'put' | 'delete'> & { keys: () => Promise<Request[]> };

beforeEach(() => {
  // Keeps the key's whole request and not just its address, because the store writes a picture's
  // size into the headers of the key.
  const stored = new Map<string, { key: Request; reply: Response }>();
  const addressOf = (key: RequestInfo) => new Request(key).url;
  // A reply's body can be read only once, so each match hands out a copy.
  cache = {
    match: vi.fn(async (key: RequestInfo) => stored.get(addressOf(key))?.reply.clone()),
    put: async (key: RequestInfo, reply: Response) =>
      void stored.set(addressOf(key), { key: new Request(key), reply }),
    keys: async () => [...stored.values()].map(({ key }) => key),
    delete: async (key: RequestInfo) => stored.delete(addressOf(key)),
  };
  vi.stubGlobal('caches', { open: async () => cache });
});
afterEach(() => vi.unstubAllGlobals());

test('a picture seen once shows again offline, after a restart', async () => {
  const fetch = vi.fn(async () => picture());
  vi.stubGlobal('fetch', fetch);
  const store = new ImageStore();
  // The second call comes while the first is still loading and joins its promise, hence one fetch
  // and one address.
  const [first, second] = await Promise.all([store.load(source), store.load(source)]);
  expect(first).toMatch(/^blob:/);
  expect(second).toBe(first);
  expect(fetch).toHaveBeenCalledOnce();

  vi.stubGlobal('fetch', vi.fn().mockRejectedValue(new TypeError('offline')));
  const restarted = new ImageStore();
  expect(await restarted.load(source)).toMatch(/^blob:/);
  expect((await restarted.file(source))?.size).toBe(3);
});

// Neither answer is stored or remembered: the entry for the running load goes away when it
// settles, so the next load fetches again.
test.each([
  ['a missing file', () => new Response('', { status: 404 })],
  ['a page in place of the file', () => new Response('<html>', { headers: { 'content-type': 'text/html' } })],
])('%s is no picture, and is asked for again next time', async (_, reply) => {
  vi.stubGlobal('fetch', async () => reply());
  const store = new ImageStore();
  expect(await store.load(source)).toBeUndefined();
  vi.stubGlobal('fetch', async () => picture());
  expect(await store.load(source)).toMatch(/^blob:/);
});

// A failed fetch, unlike a reply that is no picture, gives back the plain address.
test('pictures that another host lets nobody read are left to the element', async () => {
  vi.stubGlobal('fetch', vi.fn().mockRejectedValue(new TypeError('refused')));
  expect(await new ImageStore().load(source)).toBe(source.url);
});

test('memory holds the 280 pictures that were used last', async () => {
  vi.stubGlobal('fetch', async () => picture());
  const store = new ImageStore();
  const at = (index: number) => ({ url: source.url, cacheKey: `/${index}` });
  // One after the other, so that the order of use is known. At 3 bytes each, only the count can
  // reach its limit.
  for (let index = 0; index < 280; index++) await store.load(at(index));
  // Peeking moves picture 0 to the newest end, so the 281st picture pushes out picture 1 instead.
  store.peek(at(0));
  await store.load(at(280));
  expect([0, 1, 2].map((index) => store.peek(at(index)) !== undefined)).toEqual([true, false, true]);
});

test('the stored pictures are counted by their keys, and only those of earlier versions by a look at them', async () => {
  vi.stubGlobal('fetch', async () => picture(7));
  const store = new ImageStore();
  await store.load(source);
  store.keep({ url: source.url, cacheKey: '/kept' }, new Blob(['12345']));
  // Storing goes on after `load` and `keep` have returned, so both entries must be waited for.
  await vi.waitFor(async () => expect(await cache.keys()).toHaveLength(2));
  // Loading has itself looked into the cache; only the calls made by counting matter from here on.
  vi.mocked(cache.match).mockClear();
  expect(await store.storedBytes()).toBe(12);
  expect(cache.match).not.toHaveBeenCalled();
  // These two keys carry no size. The first is measured by its 100 bytes, the second believed by
  // its header though its body is empty: 12 + 100 + 1000 = 1112.
  await cache.put('https://images.invalid/old', picture(100));
  await cache.put(
    'https://images.invalid/older',
    new Response('', { headers: { 'content-length': '1000' } }),
  );
  expect(await store.storedBytes()).toBe(1112);
});

test('cleared pictures leave the device, and are fetched anew after a restart', async () => {
  const fetch = vi.fn(async () => picture(7));
  vi.stubGlobal('fetch', fetch);
  const store = new ImageStore();
  await store.load(source);
  // Clearing before the picture has been stored would find nothing to delete.
  await vi.waitFor(async () => expect(await store.storedBytes()).toBe(7));
  await store.clearStored();
  expect(await store.storedBytes()).toBe(0);
  expect(store.peek(source)).toMatch(/^blob:/);
  await new ImageStore().load(source);
  expect(fetch).toHaveBeenCalledTimes(2);
});
