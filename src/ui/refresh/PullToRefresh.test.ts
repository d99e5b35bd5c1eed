/*
 * Drives PullToRefresh without a page: drag gives it distances, release ends the pull, and a mock
 * takes the place of the refresh.
 */
import { expect, test, vi } from 'vitest';
import { PullToRefresh } from './PullToRefresh';

// The pull is 0.55 of the travel, held within 0 and 96: 116 gives 63.8, just short of the trigger
// at 64, while 118 gives 64.9; 400 would give 220.
test.each([
  [100, 55, false],
  [116, 63.8, false],
  [118, 64.9, true],
  [400, 96, true],
  [-50, 0, false],
])('a finger %i px down pulls %f px; letting go refreshes: %s', async (travel, pull, refreshes) => {
  const refresh = vi.fn(async () => {});
  const list = new PullToRefresh(refresh);
  list.drag(travel);
  expect(list.state.pull).toBeCloseTo(pull);
  await list.release();
  expect(refresh).toHaveBeenCalledTimes(refreshes ? 1 : 0);
});

test('pulls during a refresh change nothing, and a failed refresh ends like any other', async () => {
  let fail = (_: Error) => {};
  const refresh = vi.fn(() => new Promise((_, reject) => (fail = reject)));
  const list = new PullToRefresh(refresh);
  list.drag(200);
  // Release runs up to its await at once, so fail is already set when it returns.
  const refreshing = list.release();
  list.drag(200);
  await list.release();
  expect(list.state).toEqual({ pull: 0, isRefreshing: true });
  fail(new Error('offline'));
  await expect(refreshing).rejects.toThrow('offline');
  expect(list.state.isRefreshing).toBe(false);
  expect(refresh).toHaveBeenCalledOnce();
});
