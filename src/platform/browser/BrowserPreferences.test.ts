import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeHostBridge } from '../fakes/FakeHostBridge';
import { BrowserPreferences } from './BrowserPreferences';
import { PreferenceFile } from './PreferenceFile';

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory());
});

async function opened(host = new FakeHostBridge()) {
  const preferences = new BrowserPreferences(['token'], host);
  await preferences.load();
  return preferences;
}

const storedValues = async () => Object.fromEntries(await (await PreferenceFile.open()).readAll());

test('values of every type outlive the page, and null removes', async () => {
  const first = await opened();
  const writing = first.write({ text: 'a', number: 1.5, flag: false, list: ['x', 'y'], gone: 'b' });
  expect(first.getNumber('number')).toBe(1.5);
  await writing;
  await first.write({ gone: null });
  const second = await opened();
  expect(second.getString('text')).toBe('a');
  expect(second.getNumber('number')).toBe(1.5);
  expect(second.getBoolean('flag')).toBe(false);
  expect(second.getStringList('list')).toEqual(['x', 'y']);
  expect(second.keys()).not.toContain('gone');
});

test('the last of overlapping writes stays', async () => {
  const first = await opened();
  // The first value takes longer to seal than the second one to remove.
  await Promise.all([first.set('token', 'x'.repeat(1e6)), first.remove('token'), first.set('token', 'last')]);
  expect((await opened()).getString('token')).toBe('last');
});

test('a secret is read back, but never stands in the clear', async () => {
  await (await opened()).set('token', 'secret');
  expect(await storedValues()).toEqual({ token: expect.objectContaining({ by: 'key' }) });
  expect((await opened()).getString('token')).toBe('secret');
});

test('a clear secret of an older version is read and sealed', async () => {
  await (await PreferenceFile.open()).write([['token', 'old']]);
  const preferences = await opened();
  expect(preferences.getString('token')).toBe('old');
  await preferences.set('other', 1);
  expect(await storedValues()).toMatchObject({ token: { by: 'key' } });
});

test("the host's keystore seals where there is one", async () => {
  const reverse = (text: string) => [...text].reverse().join('');
  const host = () =>
    new FakeHostBridge({
      'host/secrets': { seal: ({ text }) => reverse(text), open: ({ sealed }) => reverse(sealed) },
    });
  await (await opened(host())).set('token', 'secret');
  expect(await storedValues()).toEqual({ token: { by: 'host', text: 'terces' } });
  expect((await opened(host())).getString('token')).toBe('secret');
});

test('without cryptography a secret ends with the page, and an older one leaves the store', async () => {
  await (await opened()).set('token', 'older');
  vi.stubGlobal('crypto', {});
  const preferences = await opened();
  await preferences.set('token', 'secret');
  expect(preferences.getString('token')).toBe('secret');
  expect(await storedValues()).toEqual({});
});

test('a store that cannot open works from memory', async () => {
  vi.stubGlobal('indexedDB', undefined);
  const preferences = await opened();
  await preferences.set('text', 'a');
  expect(preferences.getString('text')).toBe('a');
});

test('a tab that another one has overtaken stores nothing any more', async () => {
  const [first, second] = [await opened(), await opened()];
  const overtaken = [vi.fn(), vi.fn()];
  first.watchOtherTabs('token', overtaken[0]!);
  second.watchOtherTabs('token', overtaken[1]!);
  await first.write({ other: 1 });
  await first.set('token', 'new');
  await vi.waitFor(() => expect(overtaken[1]).toHaveBeenCalledOnce());
  await second.remove('token');
  expect((await opened()).getString('token')).toBe('new');
  expect(overtaken[0]).not.toHaveBeenCalled();
});
