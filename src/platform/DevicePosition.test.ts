/*
 * Checks how `DevicePosition` turns the answers of a shell or a browser into a position, a reason
 * for refusal or undefined. The browser's globals are stubbed for each case and restored
 * afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DevicePosition } from './DevicePosition';
import { FakeHostBridge } from './fakes/FakeHostBridge';

afterEach(() => vi.unstubAllGlobals());

/**
 * Stands in for the browser's class, because the code under test checks errors with `instanceof`
 * and reads `PERMISSION_DENIED` from the error itself.
 */
class PositionError {
  readonly PERMISSION_DENIED = 1;
  constructor(readonly code: number) {}
}

const here = { lat: 30, lng: 120 };
const found = { coords: { latitude: 30, longitude: 120 } };

test.each([
  ['the position', found, 'granted', here],
  ['the last one known', 3, 'granted', here],
  ['that the device tells nobody', 1, 'granted', 'off'],
  ['that the user said no', 1, 'prompt', 'denied'],
  ['that the user said never', 1, 'denied', 'blocked'],
] as const)('a browser tells %s', async (_, answer, state, expected) => {
  vi.stubGlobal('GeolocationPositionError', PositionError);
  vi.stubGlobal('navigator', {
    permissions: { query: async () => ({ state }) },
    geolocation: {
      getCurrentPosition(take: (position: object) => void, fail: (error: object) => void, options: object) {
        // A numbered answer fails only the first request. The second try carries `maximumAge` and
        // succeeds, so code 3 ends in the last known position, while code 1 leads to the
        // permission's state.
        if (typeof answer === 'number' && !('maximumAge' in options)) fail(new PositionError(answer));
        else take(found);
      },
    },
  });
  expect(await new DevicePosition(new FakeHostBridge()).locate()).toEqual(expected);
});

test('a shell is asked before the browser, and nothing is known where neither can tell', async () => {
  const shell = new FakeHostBridge({ 'host/position': { locate: () => here } });
  expect(await new DevicePosition(shell).locate()).toEqual(here);
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('GeolocationPositionError', PositionError);
  expect(await new DevicePosition(new FakeHostBridge()).locate()).toBeUndefined();
});
