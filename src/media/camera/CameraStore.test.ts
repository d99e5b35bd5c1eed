/*
 * Tests how CameraStore takes photos and clips and when it holds the camera. Time, camera and app
 * state are fakes that the tests move by hand, and `open` gives a store that has booted. The fake
 * camera's `inUse` and `recording` show whether anything was left open or running.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { FakeLifecycle } from '@/platform/testing';
import { CameraStore } from './CameraStore';
import { FakeCamera } from './FakeCamera';

let clock: FakeClock;
let camera: FakeCamera;
let lifecycle: FakeLifecycle;
let toasts: string[];
let length: number;

beforeEach(() => {
  clock = new FakeClock();
  camera = new FakeCamera();
  lifecycle = new FakeLifecycle();
  toasts = [];
  length = 0;
});

async function open(): Promise<CameraStore> {
  const store = new CameraStore({
    clock,
    camera,
    lifecycle,
    // Read when the store asks, so a test can set the measured length after the store was built.
    lengthOf: async () => length,
    toast: (text) => toasts.push(text),
  });
  await store.boot();
  return store;
}

test.each([
  ['需要相机权限才能拍摄', { allows: { camera: false, microphone: true } }],
  ['拍视频需要麦克风权限', { allows: { camera: true, microphone: false } }],
  ['未找到可用相机', { cameras: [] }],
])('says "%s"', async (error, device) => {
  // Changes the device before `open`, because the permissions and the list of cameras matter
  // during boot.
  Object.assign(camera, device);
  expect((await open()).state).toMatchObject({ error, camera: null });
});

test('starts with the camera that looks away, and has one open at a time', async () => {
  const store = await open();
  expect(camera.inUse).toEqual(['back']);
  // Two switches at once must not leave both cameras open.
  await Promise.all([store.switchCamera(), store.switchCamera()]);
  expect(camera.inUse).toHaveLength(1);
  store.close();
  expect(camera.inUse).toEqual([]);
});

// Below 800 ms a clip is too short. A measured length wins over the time held: 2500 ms with 2
// measured gives 2, but with 0 measured it gives 3. However long the finger stays, 15 is the most.
test.each([
  [790, 0, undefined],
  [800, 0, 1],
  [2500, 0, 3],
  [2500, 2, 2],
  [20_000, 0, 15],
])('a finger down for %i ms gives a clip of %s s measured, %s s told', async (ms, measured, seconds) => {
  length = measured;
  const store = await open();
  await store.startVideo();
  await clock.advance(ms);
  await store.stopVideo();
  expect([store.state.pending?.seconds, toasts, store.state.isBusy, camera.recording]).toEqual([
    seconds,
    seconds ? [] : ['录制时间太短'],
    false,
    0,
  ]);
});

test('a finger that leaves before the recording runs leaves nothing running', async () => {
  const store = await open();
  let begin = () => {};
  // Holds back the start of the recording until `begin` is called.
  camera.startDelay = new Promise((resolve) => {
    begin = resolve;
  });
  const starting = store.startVideo();
  // Comes while the start is still pending, so the store has to remember it and end the recording
  // once it runs.
  await store.stopVideo();
  begin();
  await starting;
  expect([camera.recording, toasts, store.state.isBusy]).toEqual([0, ['录制时间太短'], false]);
});

test('a call over the page has the camera for itself, also when the app is left and comes back meanwhile', async () => {
  const store = await open();
  store.setCovered(true);
  lifecycle.setForeground(false);
  // Coming back to the foreground alone must not reopen the camera while the page is covered.
  lifecycle.setForeground(true);
  // Moves no time, but lets the pending asynchronous work finish.
  await clock.advance(0);
  expect(camera.inUse).toEqual([]);
  store.setCovered(false);
  await clock.advance(0);
  expect(camera.inUse).toEqual(['back']);
  await store.takePhoto();
  store.setCovered(true);
  expect(camera.inUse).toEqual([]);
});

test('in the background a clip is dropped without a word, and a photo waits', async () => {
  const store = await open();
  await store.startVideo();
  await clock.advance(3000);
  lifecycle.setForeground(false);
  await clock.advance(0);
  // No toast here, unlike a clip that is too short, and nothing is left to send.
  expect([camera.inUse, camera.recording, store.state.pending, toasts]).toEqual([[], 0, null, []]);
  lifecycle.setForeground(true);
  await clock.advance(0);
  expect(camera.inUse).toEqual(['back']);
  await store.takePhoto();
  lifecycle.setForeground(false);
  lifecycle.setForeground(true);
  // The photo outlives a trip to the background, and only `retake` drops it and has the camera
  // open again.
  expect(store.state.pending).toMatchObject({ isVideo: false, seconds: 0 });
  await store.retake();
  expect([store.state.pending, camera.inUse]).toEqual([null, ['back']]);
});
