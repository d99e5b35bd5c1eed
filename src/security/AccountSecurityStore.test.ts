import { expect, it, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { AccountSecurityStore } from './AccountSecurityStore';

function open() {
  const preferences = new MemoryPreferences();
  const clock = new FakeClock();
  const storeOf = (uid: number) => new AccountSecurityStore({ preferences, clock, viewerUid: () => uid });
  return { preferences, clock, storeOf, store: storeOf(1) };
}

it('blocks one account until its guardian turns the mode off, and never keeps the PIN', async () => {
  const { preferences, storeOf, store } = open();
  const tell = vi.fn();
  await store.guardWith('2580');
  expect(await storeOf(1).blockIfMinorMode(tell)).toBe(true);
  expect(await storeOf(2).blockIfMinorMode(tell)).toBe(false);
  expect(tell.mock.calls).toEqual([['未成年人模式下不可使用此功能']]);
  expect(preferences.getString('im_minor_mode_1')).not.toContain('2580');
  expect(await store.refusalOf('2581')).toBe('监护人密码错误');
  expect(await store.refusalOf('2580')).toBeUndefined();
  await store.turnOff();
  expect(await store.minorModeEnabled()).toBe(false);
});

it('makes whoever tries PINs wait, longer each time, also after a restart', async () => {
  const { clock, storeOf, store } = open();
  await store.guardWith('2580');
  for (let miss = 0; miss < 3; miss++) expect(await store.refusalOf('0000')).toBe('监护人密码错误');
  expect(await storeOf(1).refusalOf('2580')).toBe('错误次数过多，请 30 秒后再试');
  await clock.advance(30_000);
  expect(await store.refusalOf('0000')).toBe('监护人密码错误');
  expect(await store.refusalOf('2580')).toBe('错误次数过多，请 1 分钟后再试');
  await clock.advance(60_000);
  expect(await store.refusalOf('2580')).toBeUndefined();
  expect(await store.refusalOf('0000')).toBe('监护人密码错误');
});
