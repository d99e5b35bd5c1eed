/*
 * Checks the ringer and the notice of a call against fakes, mostly for what happens when a stop or
 * cancel overtakes a start still in progress. Such tests begin the work without awaiting it, stop
 * it, then let it finish and look at what the fakes recorded.
 */
import { expect, it, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import {
  FakeHostBridge,
  FakeNotifications,
  FakeSoundPlayer,
  FakeVibration,
  MemoryPreferences,
} from '@/platform/testing';
import { NotificationPrefsStore } from '@/session';
import { CallNotifier } from './CallNotifier';
import { CallRinger } from './CallRinger';

/**
 * The default host has no handler for the native ring, so a foreground `ringIncoming` falls back
 * to the ringtone.
 */
function ringer(host = new FakeHostBridge(), isAway = false) {
  const sounds = new FakeSoundPlayer();
  const parts = { clock: new FakeClock(), host, sounds, vibration: new FakeVibration() };
  return { ringer: new CallRinger({ ...parts, isInBackground: () => isAway }), ...parts };
}

it.each(['ringIncoming', 'ringBack'] as const)(
  '%s stays silent once it was stopped, however late',
  async (ring) => {
    const { ringer: calls, sounds, clock } = ringer();
    const ringing = calls[ring]();
    calls.stop();
    await ringing;
    // For `ringIncoming` the list is empty here, as the outdated round prevents the fallback;
    // `ringBack` has already asked for its tone, which is stopped on arrival.
    expect(sounds.played.every(({ isStopped }) => isStopped)).toBe(true);

    await calls[ring]();
    expect(sounds.played.at(-1)).toMatchObject({ isStopped: false, options: { isLooping: true } });
    calls.stop();
    expect(sounds.played.every(({ isStopped }) => isStopped)).toBe(true);
    expect(clock.pendingTimers).toBe(0);
  },
);

it('leaves the ringing to a native shell, and stops one that began too late', async () => {
  let begin = () => {};
  // Keeps the host's answer pending until the test calls `begin`.
  const playIncomingRing = () => new Promise<void>((resolve) => (begin = resolve));
  const host = new FakeHostBridge({ 'brento/call': { playIncomingRing, stopIncomingRing: () => {} } });
  const { ringer: calls, sounds, clock } = ringer(host);
  const ringing = calls.ringIncoming();
  calls.stop();
  begin();
  await ringing;
  // `ringIncoming` held round 1 and `stop` made it 2, so the late start is answered with another
  // stop.
  expect(host.calls.at(-1)?.method).toBe('stopIncomingRing');
  expect(sounds.played).toEqual([]);
  expect(clock.pendingTimers).toBe(0);
});

/**
 * The app counts as in the background, hence `isSilent: false` in the expected notices.
 */
async function notifier(stored: Record<string, string | boolean> = {}) {
  const notifications = new FakeNotifications();
  const preferences = new MemoryPreferences();
  await preferences.write(stored);
  const prefs = new NotificationPrefsStore(preferences);
  const host = new FakeHostBridge();
  return {
    notifications,
    notices: new CallNotifier({ notifications, host, prefs, isInBackground: () => true }),
  };
}

// Each row pairs stored settings with the expected notice; undefined means that none may appear.
it.each([
  [{}, { sound: 'incoming_call', isSoundOff: false }],
  [{ notify_call_ring: 'system' }, { sound: undefined, isSoundOff: false }],
  [{ notify_call_ring: 'none' }, { isSoundOff: true }],
  [{ notify_call: false }, undefined],
])('with %j the notice of a call is %j', async (stored, expected) => {
  const { notifications, notices } = await notifier(stored);
  await notices.showIncoming(true, '陈屿');
  const shown = { title: '视频通话', body: '陈屿 邀请你视频通话', isSilent: false, ...expected };
  expect(notifications.shown).toMatchObject(expected ? [shown] : []);
});

it('answers by the buttons of the notice, which goes with the call', async () => {
  const { notifications, notices } = await notifier();
  const [accept, reject] = [vi.fn(), vi.fn()];
  Object.assign(notices, { onAccept: accept, onReject: reject });
  const showing = notices.showIncoming(false, '陈屿');
  // Runs while `showIncoming` waits for the settings, so the notice is never shown.
  void notices.cancel();
  await showing;
  expect(notifications.shown).toEqual([]);

  await notices.showIncoming(false, '陈屿');
  const { payload, actions = [] } = notifications.shown[0]!;
  // This payload passes the prefix test but equals neither button's, so no callback runs.
  notifications.tap(payload);
  expect([accept.mock.calls.length, reject.mock.calls.length]).toEqual([0, 0]);
  for (const action of actions) notifications.tap(action.payload);
  await settle();
  expect([accept.mock.calls.length, reject.mock.calls.length]).toEqual([1, 1]);
});
