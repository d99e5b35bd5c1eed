/*
 * Drives ScanPageState with a fake clock and camera, so that each round of its reading loop
 * happens when a test advances the time. The tests check that a code is not handed on twice at
 * once, that the camera rests meanwhile, and that scanning goes on after a failure.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { localFile } from '@/platform';
import { FakeLifecycle, FakeVibration } from '@/platform/testing';
import { ScanPageState } from './ScanPageState';

async function openScanner() {
  const clock = new FakeClock();
  const lifecycle = new FakeLifecycle();
  const seen: string[] = [];
  let isRunning = false;
  const camera = {
    start: vi.fn(async () => {
      isRunning = true;
      return true;
    }),
    stop: () => {
      isRunning = false;
    },
    setTorch: async () => false,
    // Yields codes only while running, like a real camera; tests put a code before it by pushing
    // to seen.
    read: async () => (isRunning ? seen : []),
  };
  const openFromScan = vi.fn(async (_text: string) => false);
  const close = vi.fn();
  const toasts: string[] = [];
  const scanner = new ScanPageState({
    clock,
    camera,
    lifecycle,
    vibration: new FakeVibration(),
    codes: { openFromScan },
    pickPicture: async () => localFile(new Blob(['x']), 'x.png'),
    readPicture: async () => seen,
    toast: (message) => toasts.push(message),
    close,
  });
  scanner.enter();
  // Lets the camera's asynchronous start settle before the test goes on.
  await clock.advance(0);
  return { clock, lifecycle, seen, scanner, openFromScan, close, toasts, isRunning: () => isRunning };
}

test('a code is handed on once while it is handled, and again when nothing came of it', async () => {
  const { clock, lifecycle, seen, scanner, openFromScan, close, toasts, isRunning } = await openScanner();
  // Replaced on each call, so the test decides when and how the latest handling ends.
  let answer = (_isHandled: boolean) => {};
  openFromScan.mockImplementation(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  seen.push('a');
  await clock.advance(1000);
  // Neither this nor the return to the foreground may have an effect while the code is handled:
  // the page stays open and the camera off.
  scanner.openMyQr();
  lifecycle.setForeground(false);
  lifecycle.setForeground(true);
  await clock.advance(1000);
  expect([openFromScan.mock.calls, isRunning(), close.mock.calls]).toEqual([[['a']], false, []]);

  openFromScan.mockRejectedValueOnce(new Error('坏了'));
  // Ends the first handling with nothing done. The camera restarts and sees 'a' again; the second
  // call fails with a toast, and the third is left waiting, which makes three.
  answer(false);
  await clock.advance(1000);
  expect([openFromScan.mock.calls.length, toasts]).toEqual([3, ['坏了']]);
  answer(true);
  await clock.advance(1000);
  // Success closes the page once, without a result, and the camera is not started again.
  expect([openFromScan.mock.calls.length, close.mock.calls, isRunning()]).toEqual([3, [[]], false]);
});

test('a picture without a code leads back to scanning', async () => {
  const { clock, scanner, openFromScan, toasts, seen } = await openScanner();
  await scanner.pickAlbum();
  expect([toasts, scanner.state.isBusy]).toEqual([['未识别到二维码'], false]);
  seen.push('a');
  // Two pauses of 100 ms, enough for the loop to read the camera again after the album.
  await clock.advance(200);
  expect(openFromScan).toHaveBeenCalledWith('a');
});
