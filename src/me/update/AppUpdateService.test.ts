/*
 * Runs the update service against a fake clock, a fake lifecycle and an in-memory shell, and
 * judges it mostly by a log of downloads, installs and hot updates. The shell and the API read the
 * variables below at each call, so a test sets the reply, the served content or the installed code
 * and then lets the service act. A package is just a name with a digest: `download` stores
 * `served` under the name and `md5` reads it back. Where a test creates a second service over the
 * same preferences and packages, it acts out a restart of the app.
 */
import { beforeEach, expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { FakeHostBridge, FakeLifecycle, MemoryPreferences } from '@/platform/testing';
import { AppUpdateService } from './AppUpdateService';

/**
 * Passes the service's pattern of 32 hexadecimal digits. `full` carries it in capitals, so a match
 * depends on the service lowering the digest.
 */
const good = 'a'.repeat(32);
const full = {
  has_update: true,
  version_code: 12,
  package_url: 'https://files.test/app.apk',
  package_md5: good.toUpperCase(),
};

let clock: FakeClock;
let lifecycle: FakeLifecycle;
let preferences: MemoryPreferences;
let answer: JsonMap;
/** Contents by name, as their digests. */
let packages: Map<string, string>;
let served: string;
let installed: number;
let log: string[];
let checks: number;

beforeEach(() => {
  clock = new FakeClock();
  lifecycle = new FakeLifecycle();
  preferences = new MemoryPreferences();
  packages = new Map();
  served = good;
  installed = 11;
  log = [];
  checks = 0;
  answer = full;
});

function createService(host = true): AppUpdateService {
  const shell = {
    version: () => ({ code: installed, name: '1.1' }),
    packages: () => [...packages.keys()],
    md5: ({ name }: { name: string }) => packages.get(name) ?? null,
    download: ({ name }: { name: string }) => {
      log.push('download');
      packages.set(name, served);
    },
    rename: ({ from, to }: { from: string; to: string }) => {
      packages.set(to, packages.get(from)!);
      packages.delete(from);
    },
    remove: ({ name }: { name: string }) => void packages.delete(name),
    requestInstallPermission: () => true,
    install: ({ name }: { name: string }) => {
      log.push(`install ${name}`);
      return 'done';
    },
  };
  return new AppUpdateService({
    clock,
    lifecycle,
    preferences,
    host: new FakeHostBridge(host ? { 'host/app': shell } : {}),
    api: {
      // Hands `answer` to the caller's own `parse`, so replies go through the service's map check,
      // and counts the requests.
      get: async (_path: string, _query: object, parse: (data: unknown) => unknown) => {
        checks++;
        return parse(answer);
      },
    } as never,
    hotPatch: { init: async () => {}, state: { hotPatchCode: 3, hotFeatures: {}, hotConfig: {} } },
    hotUpdate: { apply: async () => void log.push('hot') },
    webVersion: { code: 0, name: '' },
  });
}

it.each<[string, JsonMap, string[]]>([
  ['a newer version', full, ['download']],
  ['the same version', { ...full, version_code: '11' }, []],
  ['no update', { ...full, has_update: 1 }, []],
  ['new settings', { ...full, update_type: ' HOT ' }, ['hot']],
  ['a package without a digest', { ...full, package_md5: '' }, []],
  ['a package with half a digest', { ...full, package_md5: 'abc' }, []],
  ['a package that anybody could change on its way', { ...full, package_url: 'http://files.test/a.apk' }, []],
  ['an update that the service insists on', { ...full, force: 1 }, ['download', 'install ostrel_12.apk']],
])('answers %s', async (_, reply, expected) => {
  answer = reply;
  // Not awaited: a reply with `force` sleeps 800 ms on the fake clock, which moves only in the
  // next line, so awaiting here would hang.
  void createService().checkQuietly();
  await clock.advance(800);
  expect(log).toEqual(expected);
});

it('keeps nothing of a download that isn’t what the service means', async () => {
  // The digest differs from the one in `full`, so the partial file has to go and no pending
  // package may be stored.
  served = 'b'.repeat(32);
  await createService().checkQuietly();
  expect([...packages.keys(), ...preferences.keys()]).toEqual([]);
});

it('uses a package that is there already, and replaces a broken one and older ones', async () => {
  packages = new Map([['ostrel_12.apk', good]]);
  await createService().checkQuietly();
  expect(log).toEqual([]);
  // The wrong digest under the right name forces a new download, and version 10 goes because it is
  // another `.apk`.
  packages = new Map([
    ['ostrel_10.apk', good],
    ['ostrel_12.apk', 'broken'],
  ]);
  await createService().checkQuietly();
  expect([...packages]).toEqual([['ostrel_12.apk', good]]);
});

it('offers a version once, and again at the next start', async () => {
  const service = createService();
  await service.start();
  // Nothing is pending when the start timer fires, so this only downloads. The move to the
  // background below then installs.
  await clock.advance(1000);
  lifecycle.setForeground(false);
  await settle();
  lifecycle.setForeground(true);
  // The check due 8000 ms after the return falls into the 15 minute pause and becomes an install
  // attempt, which stops because version 12 was offered already.
  await clock.advance(8000);
  lifecycle.setForeground(false);
  await settle();
  expect(log).toEqual(['download', 'install ostrel_12.apk']);

  // A cold start may offer version 12 again, and its check finds the package in place, so no
  // second download is logged.
  void createService().start();
  await clock.advance(1000);
  expect(log).toEqual(['download', 'install ostrel_12.apk', 'install ostrel_12.apk']);
});

it('asks once for returns that follow each other, and again after a quarter of an hour', async () => {
  answer = {};
  const service = createService();
  await service.start();
  await clock.advance(1000);
  // Counted from `start`, the check runs at 1000 ms. The first return's timer is cancelled after
  // 3000 ms by the second return, whose timer fires at 12,000, and the third one's fires at
  // 21,000, both within the pause. The return after the loop fires at 921,000, which is 920,000 ms
  // after the check and past the 900,000 of the pause.
  for (const waitMs of [3000, 9000, 15 * 60_000]) {
    lifecycle.setForeground(false);
    lifecycle.setForeground(true);
    await clock.advance(waitMs);
  }
  expect(checks).toBe(1);
  lifecycle.setForeground(false);
  lifecycle.setForeground(true);
  await clock.advance(8000);
  expect(checks).toBe(2);
});

it('throws the package away once it is installed', async () => {
  await createService().checkQuietly();
  // The empty reply counts as no update, which is where the service compares the stored code 12
  // with the installed one and clears up.
  installed = 12;
  answer = {};
  await createService().checkQuietly();
  expect([...packages.keys()]).toEqual([]);
  expect(preferences.getNumber('app_update_pending_code')).toBeUndefined();
});

it('leaves packages alone in a browser', async () => {
  await createService(false).checkQuietly();
  expect([log, preferences.keys()]).toEqual([[], []]);
});
