/*
 * Checks the patience of loadPictures() with fake timers and a fetch whose answers arrive in slow
 * pieces or not at all. The `aborted` list shows which requests were given up.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { loadPictures } from './loadPictures';

const addressOf = (name: string) => `https://service.test/${name}.png`;
let aborted: string[];

/** Each picture comes in as many pieces as its name says, one in 15 s; one without a number never comes. */
beforeEach(() => {
  aborted = [];
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async (address: string, { signal }: RequestInit) => {
    signal?.addEventListener('abort', () => aborted.push(address));
    let left = Number(/(\d*)\.png/.exec(address)![1]);
    // A name without a number gives an empty match, which counts as 0.
    if (!left) return new Promise(() => {});
    const body = new ReadableStream({
      async pull(pieces) {
        await new Promise((resolve) => setTimeout(resolve, 15_000));
        pieces.enqueue(new Uint8Array(10));
        if (--left === 0) pieces.close();
      },
    });
    return new Response(body, { headers: { 'content-type': 'image/png' } });
  });
  // Vitest runs the returned function after each test.
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

async function sizesOf(...names: string[]) {
  const loading = loadPictures(names.map(addressOf));
  // Long enough for 'a4', which takes 4 × 15 = 60 s, and for 20 s of silence followed by another
  // picture.
  await vi.advanceTimersByTimeAsync(200_000);
  return [...(await loading)].map(([address, { size }]) => [address, size]);
}

it('waits for a picture that keeps arriving, however slowly', async () => {
  expect(await sizesOf('a4')).toEqual([[addressOf('a4'), 40]]);
  expect(aborted).toEqual([]);
});

it('gives silent ones up, and goes on to the next', async () => {
  // Six silent pictures take up all six places, so 'g1' can only start once one is given up.
  const silent = ['a', 'b', 'c', 'd', 'e', 'f'];
  expect(await sizesOf(...silent, 'g1')).toEqual([[addressOf('g1'), 10]]);
  expect(aborted).toEqual(silent.map(addressOf));
});
