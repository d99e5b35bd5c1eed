/*
 * Runs tables of addresses through `OtherApps`, mostly with a host that offers 'host/apps'. The
 * last test has no such host and fakes `navigator`, `window` and `document` instead, so that the
 * payment goes through a browser tab. Beside each result, the tests check whether anything was
 * opened at all.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { FakeHostBridge } from './fakes/FakeHostBridge';
import { OtherApps } from './OtherApps';

// The last test replaces globals and timers; left in place, they would reach into whatever test
// runs next.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each([
  ['https://a.cn/b.pdf', true],
  ['javascript:alert(1)', false],
  ['intent://a#Intent;end', false],
  ['/b.pdf', false],
])('%s reaches other apps: %s', async (url, isOpened) => {
  const host = new FakeHostBridge({ 'host/apps': { open: () => {} } });
  const opening = new OtherApps(host).open(url);
  await (isOpened ? expect(opening).resolves.toBeUndefined() : expect(opening).rejects.toThrow());
  // `open` doesn't ask `canOpen` first, so an accepted address makes exactly one call. A refused
  // one makes none, because its protocol is checked before the host is used.
  expect(host.calls).toHaveLength(isOpened ? 1 : 0);
});

test.each([
  ['geo:30.0,120.0', true, true],
  ['iosamap://viewMap', false, false],
])('%s opens in a maps app that is there: %s', async (url, isThere, isOpen) => {
  const open = vi.fn();
  const apps = new OtherApps(new FakeHostBridge({ 'host/apps': { canOpen: () => isThere, open } }));
  expect(await apps.openMaps(url)).toBe(isOpen);
  expect(open).toHaveBeenCalledTimes(isOpen ? 1 : 0);
  // A wrong kind of address is an error even where the app is there, while a missing app only
  // gives false.
  await expect(apps.openMaps('tel:110')).rejects.toThrow();
});

test.each([
  ['alipays://pay?qrcode=1', true, true],
  ['https://pay.cn/1', true, true],
  ['alipays://pay?qrcode=1', false, false],
  ['javascript:alert(1)', true, false],
  ['intent://pay#Intent;end', true, false],
  ['pay', true, false],
])('%s takes a payment: %s', async (url, isThere, isOpen) => {
  const open = vi.fn();
  const apps = new OtherApps(new FakeHostBridge({ 'host/apps': { canOpen: () => isThere, open } }));
  expect(await apps.openPayment(url)).toBe(isOpen);
  expect(open).toHaveBeenCalledTimes(isOpen ? 1 : 0);
});

test.each([
  ['the app covers the browser', { closed: true }, true, true],
  ['the app is missing, and the user is back', { closed: true }, false, false],
  ['the browser asks the user first', { closed: false }, true, false],
  ['no tab may be opened', null, false, false],
])('in a phone’s browser a payment is handed over beside the page: %s', async (_, state, hidden, isOpen) => {
  // On Android the answer comes only after a wait of 1500 ms, which fake timers skip.
  vi.useFakeTimers();
  // Null stays null, as `window.open` gives for a blocked tab. Any other tab needs a document that
  // takes listeners, since the code waits there for 'visibilitychange'.
  const tab = state && { ...state, document: new EventTarget() };
  const open = vi.fn(() => tab);
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/126.0 Mobile' });
  vi.stubGlobal('window', { open });
  vi.stubGlobal('document', { hidden });
  const apps = new OtherApps(new FakeHostBridge({}));
  expect(await apps.openPayment('intent://pay#Intent;end')).toBe(false);
  expect(open).not.toHaveBeenCalled();
  // Not awaited yet: the promise settles only once the timers below have run.
  const opening = apps.openPayment('alipays://pay?qrcode=1');
  await vi.runAllTimersAsync();
  // Both signs are needed: a closed tab with `hidden` false means that the user is back on the
  // page, so the result is false.
  expect(await opening).toBe(isOpen);
  expect(open).toHaveBeenCalledWith('alipays://pay?qrcode=1', '_blank');
});
