/*
 * Tries the built app with its service stopped, restarted or replaced, and checks what the service
 * worker keeps and shows. The tests compare the files in the browser's cache with those in the
 * build folder, and wait until they match before they take the service away. For updates, a
 * private copy of the build is served and its files are renamed, so that the entry script's path
 * tells which version a page runs. The last group blocks service workers, so there a script that
 * is gone from the server is really missing.
 */
import { cp, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';
import { expect, freePort, LocalService, me, signIn, test } from './app';
import { expectStored } from './waits';

/**
 * Another build can be tried through WEB_DIR; otherwise it is the `dist` folder beside `e2e`.
 */
const builtApp = process.env.WEB_DIR ?? fileURLToPath(new URL('../dist', import.meta.url));

test.use({ serviceWorkers: 'allow' });

// To keep some hundred files takes its time.
test.slow();
const patience = { timeout: 90_000 };

/** The scripts, styles and other built files that the device keeps. */
function keptFiles(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    // Opening a cache that isn't there creates it, so before the worker has stored anything this
    // gives an empty list and polling can go on.
    const keys = await (await caches.open('vemo-app')).keys();
    const paths = keys.map(({ url }) => new URL(url).pathname);
    return paths.filter((path) => path.startsWith('/assets/')).sort();
  });
}

/** All built files but the few large ones, which no device keeps unasked. */
async function builtFiles(folder: string): Promise<string[]> {
  const names = await readdir(join(folder, 'assets'));
  const sizes = await Promise.all(names.map(async (name) => (await stat(join(folder, 'assets', name))).size));
  // `Promise.all` keeps the order of the names, so the same index finds the size that belongs to a
  // name.
  return names
    .filter((_, index) => sizes[index]! <= 2_000_000)
    .map((name) => `/assets/${name}`)
    .sort();
}

/**
 * The folder is read once per call and only the cache is polled, so call this after the files were
 * renamed. Equality works both ways: a missing file fails, and so does one left over from an older
 * version.
 */
const keepsAll = async (page: Page, folder: string) =>
  expect.poll(() => keptFiles(page), patience).toEqual(await builtFiles(folder));

test('opens without the service, with the last lists and all its pages, and learns the rest later', async ({
  page,
  service,
}) => {
  const rows = page.getByTestId('home').locator('[data-conversation]');
  await signIn(page, service);
  await expect(rows.filter({ hasText: '陈屿' })).toBeVisible();
  await keepsAll(page, builtApp);
  // The list must be on disk before the service stops, as the reload has nowhere else to take it
  // from.
  await expectStored(page, 'im_home_snapshot_v1.db', 'p_1_2');
  await service.stop();
  await page.reload();
  await expect(rows.filter({ hasText: '陈屿' })).toBeVisible();
  const seen = await page.evaluate(async () => {
    // A reply of any status gives its number; only a request that got no reply at all gives
    // 'failed'.
    const ask = (path: string) =>
      fetch(path).then(
        ({ status }) => status,
        () => 'failed',
      );
    return [await ask('/sounds/message_tip.wav'), await ask('/api/user/info'), await ask('/__control/log')];
  });
  // The sound comes from what the device kept. The other two paths must fail like any request to a
  // stopped service, not be answered with something stored.
  expect(seen).toEqual([200, 'failed', 'failed']);
  await me(page).click();
  await service.start();
  await expect(page.getByRole('button', { name: '实名认证' })).toContainText('已认证', patience);
});

test('a notice comes through the service worker, and its tap opens the chat', async ({ page, service }) => {
  await page.context().grantPermissions(['notifications']);
  await signIn(page, service);
  // The controller is null until the worker has taken charge of this page.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  const [worker] = page.context().serviceWorkers();
  // The page of a test always counts as visible, so the browser's part is played here.
  const show = (value: string) =>
    page.evaluate((value) => {
      // An own property on the document hides the browser's getter. It has to be configurable, or
      // the second call, with 'visible', would throw.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, value);
  // The message is to come over the link, not with the first lists.
  await expect
    .poll(async () => {
      const { data } = await (await fetch(`${service.url}/__control/log`)).json();
      return data.some(({ name }: { name: string }) => name === 'chat.pull');
    })
    .toBe(true);
  await show('hidden');
  await service.say('demo2', 1, '<b>到了吗');
  // Runs inside the worker and lists the notices on display at that moment. Of the icon only the
  // first 15 characters are kept, exactly the length of 'data:image/jpeg'.
  const notices = () =>
    worker!.evaluate(async () => {
      const { registration } = self as unknown as ServiceWorkerGlobalScope;
      return (await registration.getNotifications()).map(({ body, data, icon }) => [
        body,
        data,
        icon.slice(0, 15),
      ]);
    });
  // The `<b>` has to arrive as plain characters, and the notice carries the conversation's key as
  // its data.
  await expect.poll(notices).toEqual([['[3条]陈屿 : <b>到了吗', 'p_1_2', 'data:image/jpeg']]);
  await show('visible');
  await worker!.evaluate(async () => {
    const { registration } = self as unknown as ServiceWorkerGlobalScope;
    const [notification] = await registration.getNotifications();
    // A test can't tap a notice of the system, so the worker gets the event such a tap would
    // cause, with the real notice in it.
    self.dispatchEvent(new NotificationEvent('notificationclick', { notification: notification! }));
  });
  await page.getByTestId('chat').waitFor();
  await expect.poll(notices).toEqual([]);

  // With no page open the worker opens one and leaves the conversation in its address.
  await page.goto(`${service.url}/?notice=p_1_2`);
  await page.getByTestId('chat').waitFor();
  // The query has to be gone from the address once the chat is open.
  expect(page.url()).toBe(`${service.url}/`);
});

/**
 * The entry script's path serves as the version: it begins with `/assets/next-` after one
 * `publishNext` and with `/assets/next-next-` after two.
 */
const version = (page: Page) => page.locator('script[type=module][src]').getAttribute('src');

/** A service whose app the test can replace by another version. */
async function withVersions(run: (service: LocalService, webDir: string) => Promise<void>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'vemo-versions-'));
  const webDir = join(folder, 'web');
  await cp(builtApp, webDir, { recursive: true });
  const service = new LocalService(await freePort(), join(folder, 'data'), webDir);
  // Starting is inside the `try`, so a failed start cleans up as well. The service stops before
  // the folder goes, since its data lies in there.
  try {
    await service.start();
    await run(service, webDir);
  } finally {
    await service.stop();
    await rm(folder, { recursive: true, force: true });
  }
}

test('a new version starts once it is whole, and the old one opens its chats until then', async ({
  page,
}) => {
  await withVersions(async (service, webDir) => {
    // Proves that the version now running is complete: the page and its chat must open with
    // nothing but kept files. The service is back afterwards, so the next step of an update can
    // load.
    const opensChatOffline = async () => {
      await service.stop();
      await page.reload();
      await page.locator('[data-conversation]').filter({ hasText: '陈屿' }).click();
      await expect(page.getByRole('textbox', { name: '输入消息' })).toBeVisible();
      await service.start();
    };
    await signIn(page, service);
    await keepsAll(page, webDir);
    // A cached response can't leave the page, only whether it exists, hence the `!!`.
    await expect.poll(() => page.evaluate(async () => !!(await caches.match('/whole'))), patience).toBe(true);
    // Must be read before the files are renamed, to have something to compare with.
    const first = await version(page);

    await publishNext(webDir);
    // The update breaks off in the middle.
    const names = await readdir(join(webDir, 'assets'));
    // The names are read after `publishNext`, so this is the new version's file. Under its `.late`
    // name every request for it misses, while the rest of the update can be fetched.
    const late = join(webDir, 'assets', names.find((name) => /chatRooms.*\.js$/.test(name))!);
    await rename(late, `${late}.late`);
    await page.reload();
    // Without this wait the check below could pass merely because the update had not begun.
    await expect
      .poll(() => keptFiles(page), patience)
      .toContainEqual(expect.stringContaining('/assets/next-'));
    await opensChatOffline();
    expect(await version(page)).toBe(first);

    await rename(`${late}.late`, late);
    await page.reload();
    // The stored start page decides which version opens next. It must name the new scripts only
    // now that the withheld file is back.
    const keptPage = () => page.evaluate(async () => (await caches.match('/'))?.text());
    await expect.poll(keptPage, patience).toContain('/assets/next-');
    await opensChatOffline();
    expect(await version(page)).toContain('/assets/next-');
    await page.reload();
    // By now the files of the first version must have left the cache, or the lists would differ.
    await keepsAll(page, webDir);
  });
});

test.describe('without a service worker', () => {
  test.use({ serviceWorkers: 'block' });

  test('an app left open during an update starts anew, and asks where something could be lost', async ({
    page,
  }) => {
    await withVersions(async (service, webDir) => {
      // What is fetched ahead of any tap comes too late for this version.
      let published = (): void => {};
      // The promise runs its function at once, so `published` is the real resolver before any
      // route can wait for it.
      const isPublished = new Promise<void>((resolve) => {
        published = resolve;
      });
      const late = ['ImagePreviewPage', 'calls', 'FriendsPage'].map((name) => `**/assets/${name}-*.js`);
      for (const script of late) {
        // Requests for these scripts are held back until the new version is out. They then go on
        // to the server, which no longer has files of those names.
        await page.route(script, async (route) => {
          await isPublished;
          await route.continue();
        });
      }
      await signIn(page, service);
      await page.locator('[data-conversation]').filter({ hasText: '陈屿' }).click();
      await page.getByRole('textbox', { name: '输入消息' }).fill('还没写完');
      await publishNext(webDir);
      // The waiting has to begin before the requests are let go, or a quick response would pass
      // unnoticed.
      const missing = Promise.all(late.map((script) => page.waitForResponse(script)));
      published();
      // That interrupts nobody who writes.
      await missing;
      await page.getByRole('button', { name: '聊天详情' }).click();
      // A draft stands in the input, so the app has to ask. 稍后 puts the restart off, 重试 meets the
      // missing file again, and only 重新打开 loads the new version.
      await page.getByRole('button', { name: '稍后' }).click();
      await page.getByRole('button', { name: '重试' }).click();
      await page.getByRole('button', { name: '重新打开' }).click();
      await expect.poll(() => version(page)).toContain('/assets/next-');

      await me(page).click();
      const settings = page.getByRole('button', { name: '设置', exact: true });
      await settings.waitFor();
      // This time nothing is being written, so the tap on the settings must restart the app
      // without a question. The names now carry the prefix twice.
      await publishNext(webDir);
      await settings.click();
      await expect.poll(() => version(page)).toContain('/assets/next-next-');
      await page.getByTestId('home').waitFor();
    });
  });
});

/** Gives every built file another name, as a build does whose files have all changed. */
async function publishNext(webDir: string): Promise<void> {
  const names = await readdir(join(webDir, 'assets'));
  // One pattern matches any of the old names, with their dots escaped so that they match only
  // dots.
  const anyName = new RegExp(names.map((name) => name.replaceAll('.', '\\.')).join('|'), 'g');
  const texts = names.filter((name) => /\.(js|css)$/.test(name)).map((name) => `assets/${name}`);
  // Only text files are rewritten; reading pictures or fonts as UTF-8 and writing them back would
  // spoil them.
  for (const file of ['index.html', 'serviceWorker.js', ...texts]) {
    const path = join(webDir, file);
    // `$&` stands for the name that was found, so a mention of `a-1.js` becomes `next-a-1.js`. All
    // mentions change together, which keeps the files pointing at each other once they are renamed
    // below.
    await writeFile(path, (await readFile(path, 'utf8')).replace(anyName, 'next-$&'));
  }
  for (const name of names)
    await rename(join(webDir, 'assets', name), join(webDir, 'assets', `next-${name}`));
}
