/*
 * Checks how VideoCover rounds lengths, what it keeps and when it reads a video again. The reader
 * is a mock, so the number of its calls tells whether an answer came from memory.
 */
import { expect, test, vi } from 'vitest';
import { VideoCover } from './VideoCover';

const frame = new Blob(['jpeg']);
const coverOf = (durationMs: number) => {
  const read = vi.fn(async () => ({ width: 4, height: 3, durationMs, frame }));
  return { read, cover: new VideoCover({ read }) };
};

// Rounded to the nearest second, except that 400 ms count as 1 and not 0.
test.each([
  [0, 0],
  [400, 1],
  [1499, 1],
  [1500, 2],
  [2490, 2],
])('%i ms are %i s', async (ms, seconds) => {
  expect(await coverOf(ms).cover.durationSec('a')).toBe(seconds);
});

test('a video is read once, an unreadable one anew each time, and an empty address never', async () => {
  const { cover, read } = coverOf(3000);
  expect(await cover.bytesFromVideo('  ')).toBeUndefined();
  read.mockRejectedValueOnce(new Error('offline'));
  expect(await cover.bytesFromVideo('a')).toBeUndefined();
  // The failure was not kept, so this reads again; ' a ' is trimmed and finds the same entry.
  expect([await cover.bytesFromVideo('a'), await cover.bytesFromVideo(' a ')]).toEqual([frame, frame]);
  expect(read).toHaveBeenCalledTimes(2);
});

test('81 lengths stay in memory, and the oldest one goes first', async () => {
  const { cover, read } = coverOf(3000);
  for (let index = 0; index < 81; index++) await cover.durationSec(`${index}`);
  await cover.durationSec('0');
  expect(read).toHaveBeenCalledTimes(81);
  // One length more pushes out '0', though it was just asked for: age counts from storing, not
  // from use. '1' is still there.
  await cover.durationSec('81');
  await cover.durationSec('1');
  expect(read).toHaveBeenCalledTimes(82);
  await cover.durationSec('0');
  expect(read).toHaveBeenCalledTimes(83);
});
