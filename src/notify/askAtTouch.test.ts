/*
 * Checks that `askAtTouch` requests permission at a click only once somebody is signed in, and not
 * again later. Plain event targets play the page.
 */
import { expect, test, vi } from 'vitest';
import { FakeNotifications, MemoryPreferences } from '@/platform/testing';
import { askAtTouch } from './askAtTouch';

test('asks at the first touch after sign-in, once on the device', () => {
  const notifications = new FakeNotifications();
  // With leave already given, no listener would be added at all.
  notifications.isAllowed = false;
  const ask = vi.spyOn(notifications, 'requestPermission');
  const preferences = new MemoryPreferences();
  const signedIn: { state: { session: unknown } } = { state: { session: null } };
  const touch = (page: EventTarget) => page.dispatchEvent(new Event('click'));

  const page = new EventTarget();
  askAtTouch(notifications, preferences, signedIn, page);
  touch(page);
  expect(ask).not.toHaveBeenCalled();
  // Changed in place: the listener reads the session at each click, not when it is added.
  signedIn.state.session = {};
  touch(page);
  touch(page);
  expect(ask).toHaveBeenCalledOnce();

  // A new target with the same preferences acts as the next start of the app.
  const nextStart = new EventTarget();
  askAtTouch(notifications, preferences, signedIn, nextStart);
  touch(nextStart);
  expect(ask).toHaveBeenCalledOnce();
});
