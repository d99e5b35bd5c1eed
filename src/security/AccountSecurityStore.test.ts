/*
 * Runs several stores against one fake service, to show what is shared between an account's
 * devices and what each device remembers by itself. Calling open gives a fresh service; deviceOf
 * then makes a store for a user, and passing the same preferences twice stands for restarting the
 * same device. setOffline makes the service's calls fail, so that a test can tell remembered
 * answers from fetched ones.
 */
import { expect, it, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { ApiException } from '@/service';
import { AccountSecurityStore } from './AccountSecurityStore';

/** One service with the devices of its users. */
function open() {
  // Keyed by user and shared by every store of one open call, so a change on one device reaches
  // the others.
  const guards = new Map<number, { salt: string; secret: string }>();
  const clock = new FakeClock();
  let isOffline = false;
  const deviceOf = (uid: number, preferences = new MemoryPreferences()) => {
    // Throws while offline, and the async methods around it turn that into a rejected promise.
    const answer = () => {
      if (isOffline) throw new ApiException(-1, '无法连接', true);
      return { isOn: guards.has(uid), salt: guards.get(uid)?.salt ?? '' };
    };
    const check = async (secret: string) => {
      answer();
      if (guards.get(uid)?.secret !== secret) throw new ApiException(400, '监护人密码错误');
    };
    const api = {
      state: async () => answer(),
      check,
      turnOn: async (salt: string, secret: string, current?: string) => {
        // The current secret is checked only when one is given: a first turn-on has none, a change
        // of PIN does.
        if (current) await check(current);
        answer();
        guards.set(uid, { salt, secret });
        return answer();
      },
      turnOff: async (secret: string) => {
        await check(secret);
        guards.delete(uid);
        return answer();
      },
    };
    return new AccountSecurityStore({ preferences, clock, api, viewerUid: () => uid });
  };
  return { deviceOf, guards, setOffline: (value: boolean) => (isOffline = value) };
}

it('blocks one account on all its devices until its guardian turns the mode off, and never keeps the PIN', async () => {
  const { deviceOf, guards, setOffline } = open();
  const preferences = new MemoryPreferences();
  const tell = vi.fn();
  const store = deviceOf(1, preferences);
  await store.guardWith('2580');
  setOffline(true);
  // A new store over the same preferences, while offline: the answer can come only from what the
  // device kept.
  expect(await deviceOf(1, preferences).blockIfMinorMode(tell)).toBe(true);
  setOffline(false);
  expect(await deviceOf(2).blockIfMinorMode(tell)).toBe(false);
  // This device has empty preferences, so it has to learn of the mode from the service.
  const tablet = deviceOf(1);
  expect(await tablet.blockIfMinorMode(tell)).toBe(true);
  // Two messages from three calls, because user 2 has no guard and is told nothing.
  expect(tell.mock.calls).toEqual([['未成年人模式下不可使用此功能'], ['未成年人模式下不可使用此功能']]);
  expect(preferences.getString('im_minor_mode_1')).not.toContain('2580');
  expect(JSON.stringify([...guards])).not.toContain('2580');

  expect(await tablet.refusalOf('2581')).toBe('监护人密码错误');
  expect(await tablet.refusalOf('2580')).toBeUndefined();
  await tablet.guardWith('1470', '2580');
  // The change also brought a new salt, so the old PIN no longer gives a secret that the service
  // accepts.
  await expect(tablet.turnOff('2580')).rejects.toThrow('监护人密码错误');
  await tablet.turnOff('1470');
  expect(await tablet.minorModeEnabled()).toBe(false);
  // The first device still remembers the mode until it asks. It kept a salt but no hash, so
  // refresh takes over the service's answer and does not turn the mode on again.
  expect(await store.refresh()).toBe(false);
}, 60_000);

it('tells the service of a mode that only this device knew', async () => {
  const { deviceOf, guards } = open();
  // A guard that still has its hash, for a user whom the service does not know as guarded. After
  // refresh only the salt stays on the device.
  const preferences = new MemoryPreferences({
    im_minor_mode_1: JSON.stringify({ salt: 's', hash: 'h', misses: 0, lockedUntil: 0 }),
  });
  expect(await deviceOf(1, preferences).refresh()).toBe(true);
  expect(guards.get(1)).toEqual({ salt: 's', secret: 'h' });
  expect(JSON.parse(preferences.getString('im_minor_mode_1')!)).toEqual({ salt: 's' });
});

it('asks the service when what the device kept is damaged, and blocks until it answers', async () => {
  const { deviceOf, setOffline } = open();
  // The JSON is cut off, so no salt can be read, yet a text that is not empty still counts as the
  // mode being on. The service's answer then replaces it.
  const store = deviceOf(1, new MemoryPreferences({ im_minor_mode_1: '{"salt":"s' }));
  setOffline(true);
  expect(await store.refresh()).toBe(true);
  setOffline(false);
  expect(await store.refresh()).toBe(false);
});
