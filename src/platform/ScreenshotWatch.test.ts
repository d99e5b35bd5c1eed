/*
 * Plays screenshots through a fake host and moves a fake clock between them, to check who is told,
 * how often, and that listening starts again after the last listener has gone.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { FakeHostBridge } from './fakes/FakeHostBridge';
import { ScreenshotWatch } from './ScreenshotWatch';

test('every listener hears of a screenshot, once in two seconds', async () => {
  const clock = new FakeClock();
  const host = new FakeHostBridge({}, ['ostrel/screenshot']);
  const watch = new ScreenshotWatch(host, clock);
  const log: string[] = [];
  const broken = () => {
    throw new Error('broken');
  };
  const listener = () => {
    log.push('heard');
    watch.removeListener(listener);
  };
  watch.addListener(broken);
  watch.addListener(listener);
  watch.addListener(listener);
  const shots: number[] = [];
  // The shots come at 0, 1500, 2500 and 5000 ms. The first reaches `listener` twice, although it
  // removes itself while being told; afterwards only `broken` is left.
  for (const pauseMs of [0, 1500, 1000, 2500]) {
    await clock.advance(pauseMs);
    host.emit('ostrel/screenshot', null);
    shots.push(log.length);
  }
  expect(shots).toEqual([2, 2, 2, 2]);
  watch.removeListener(broken);
  watch.addListener(listener);
  // Exactly 2000 ms after the last notice is late enough.
  await clock.advance(2000);
  host.emit('ostrel/screenshot', null);
  expect(log).toHaveLength(3);
});
