/*
 * Feeds inline maps and zip archives built in memory to a hot update that works on a real
 * `HotPatchStore`, with preferences and files in memory. The tests look at two ends: `shown`
 * collects what reaches the feature flags, and the store's patch code tells whether a reply was
 * taken over. A reply that fails must leave the code alone, since that is what allows the same
 * code to be tried again.
 */
import { strToU8, zipSync } from 'fflate';
import { expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { MemoryFileStore, MemoryPreferences } from '@/platform/testing';
import { HotPatchStore } from '@/session';
import { HotUpdate } from './HotUpdate';
import { md5Of } from './md5Of';

const json = (value: unknown) => strToU8(JSON.stringify(value));
const a = { a: { status: 'on' } };
const b = { b: { status: 'hidden' } };
const url = 'https://files.test/patch.zip';
const broken = strToU8('no archive');

function createUpdate() {
  const hotPatch = new HotPatchStore(new MemoryPreferences());
  const files = new MemoryFileStore();
  const shown: JsonMap[] = [];
  let served: Uint8Array = broken;
  const update = new HotUpdate({
    download: async () => Uint8Array.from(served),
    files,
    hotPatch,
    features: { applyHotFeatures: (features) => void shown.push(features) },
  });
  const apply = (reply: JsonMap, content?: Uint8Array) => {
    served = content ?? broken;
    // Code 1 is just above the 0 of a fresh store, so a reply counts unless the test gives a code
    // of its own, which the spread lets win.
    return update.apply({ version_code: 1, ...reply });
  };
  return { apply, hotPatch, files, shown };
}

it('takes the reply’s own maps over, each code once', async () => {
  const { apply, hotPatch, shown } = createUpdate();
  await apply({ inline_payload: { features: a, config: { limit: 1 } } });
  // Repeats code 1, so it is turned away before its features are read.
  await apply({ inline_payload: { features: b } });
  expect(shown).toEqual([a]);
  await apply({ version_code: '2', inline_payload: { config: { limit: 2 } } });
  // The second reply has settings only: the flags are not called again, and the store keeps the
  // features of code 1 beside the new limit.
  expect(shown).toEqual([a]);
  expect(hotPatch.state).toEqual({ hotPatchCode: 2, hotFeatures: a, hotConfig: { limit: 2 } });
});

it.each<[string, Record<string, Uint8Array>, JsonMap, JsonMap]>([
  [
    'its own file before the manifest',
    { 'features.json': json(a), 'manifest.json': json({ features: b }) },
    {},
    a,
  ],
  ['the manifest when there is no file', { 'manifest.json': json({ features: b }) }, {}, b],
  ['the reply before the manifest', { 'manifest.json': json({ features: b }) }, { features: a }, a],
  ['the reply when a file is broken', { 'features.json': strToU8('{') }, { features: a }, a],
  [
    'nothing from outside its folder',
    { '../features.json': json(b), '/features.json': json(b) },
    { features: a },
    a,
  ],
])('reads %s', async (_, entries, inline, expected) => {
  const { apply, shown } = createUpdate();
  const zip = zipSync(entries);
  // The digest is that of the archive itself, so the package is accepted in each case and only the
  // choice between the sources is tested.
  await apply({ package_url: url, package_md5: md5Of(zip), inline_payload: inline }, zip);
  expect(shown).toEqual([expected]);
});

it('keeps the former package when the next one is broken, and tries again', async () => {
  const { apply, hotPatch, files } = createUpdate();
  await apply({ package_url: url }, zipSync({ 'features.json': json(a) }));
  const kept = await files.get('hot_patch/current.zip');
  // Code 2 fails twice, first with bytes that are no archive, then with a good archive under
  // another digest. The stored code stays 1, so the third try with code 2 is still new.
  await apply({ version_code: 2, package_url: url }, broken);
  const other = zipSync({ 'features.json': json(b) });
  await apply({ version_code: 2, package_url: url, package_md5: '0'.repeat(32) }, other);
  expect(hotPatch.state.hotPatchCode).toBe(1);
  // `toBe` compares identity, so writing an equal package anew would fail here too.
  expect(await files.get('hot_patch/current.zip')).toBe(kept);
  await apply({ version_code: 2, package_url: url, package_md5: md5Of(other) }, other);
  expect(hotPatch.state).toMatchObject({ hotPatchCode: 2, hotFeatures: b });
});

it('refuses a package that would unpack without end', async () => {
  const { apply, hotPatch } = createUpdate();
  // 3 MiB of zeros pack into very little, but the size when unpacked is over the 2 MiB that
  // `readPatch` allows for a file. There are no inline maps to fall back on, so the code stays 0.
  await apply({ package_url: url }, zipSync({ 'features.json': new Uint8Array(3 * 1024 * 1024) }));
  expect(hotPatch.state.hotPatchCode).toBe(0);
});
