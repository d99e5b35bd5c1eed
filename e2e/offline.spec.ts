import { cp, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';
import { expect, freePort, LocalService, signIn, test } from './app';
import { expectStored } from './waits';

const builtApp = process.env.WEB_DIR ?? fileURLToPath(new URL('../dist', import.meta.url));

test.use({ serviceWorkers: 'allow' });

/** The scripts, styles and other built files that the device keeps. */
function keptFiles(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const keys = await (await caches.open('vemo-app')).keys();
    const paths = keys.map(({ url }) => new URL(url).pathname);
    return paths.filter((path) => path.startsWith('/assets/')).sort();
  });
}

/** All built files but the few large ones, which no device keeps unasked. */
async function builtFiles(folder: string): Promise<string[]> {
  const names = await readdir(join(folder, 'assets'));
  const sizes = await Promise.all(names.map(async (name) => (await stat(join(folder, 'assets', name))).size));
  return names
    .filter((_, index) => sizes[index]! <= 2_000_000)
    .map((name) => `/assets/${name}`)
    .sort();
}

const keepsAll = async (page: Page, folder: string) =>
  expect.poll(() => keptFiles(page)).toEqual(await builtFiles(folder));

test('opens without the service, with the last lists and all its pages', async ({ page, service }) => {
  const rows = page.getByTestId('home').locator('[data-conversation]');
  await signIn(page, service);
  await expect(rows.filter({ hasText: '陈屿' })).toBeVisible();
  await keepsAll(page, builtApp);
  await expectStored(page, 'im_home_snapshot_v1.db', 'p_1_2');
  await service.stop();
  await page.reload();
  await expect(rows.filter({ hasText: '陈屿' })).toBeVisible();
  const seen = await page.evaluate(async () => {
    const ask = (path: string) =>
      fetch(path).then(
        ({ status }) => status,
        () => 'failed',
      );
    return [await ask('/sounds/message_tip.wav'), await ask('/api/user/info'), await ask('/__control/log')];
  });
  expect(seen).toEqual([200, 'failed', 'failed']);
});

test('a notice comes through the service worker, and its tap opens the chat', async ({ page, service }) => {
  await page.context().grantPermissions(['notifications']);
  await signIn(page, service);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  const [worker] = page.context().serviceWorkers();
  // The page of a test always counts as visible, so the browser's part is played here.
  const show = (value: string) =>
    page.evaluate((value) => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, value);
  await show('hidden');
  await service.say('demo2', 1, '<b>到了吗');
  const notices = () =>
    worker!.evaluate(async () => {
      const { registration } = self as unknown as ServiceWorkerGlobalScope;
      return (await registration.getNotifications()).map(({ body, data, icon }) => [
        body,
        data,
        icon.slice(0, 15),
      ]);
    });
  await expect.poll(notices).toEqual([['[3条]陈屿 : <b>到了吗', 'p_1_2', 'data:image/jpeg']]);
  await show('visible');
  await worker!.evaluate(async () => {
    const { registration } = self as unknown as ServiceWorkerGlobalScope;
    const [notification] = await registration.getNotifications();
    self.dispatchEvent(new NotificationEvent('notificationclick', { notification: notification! }));
  });
  await page.getByTestId('chat').waitFor();
  await expect.poll(notices).toEqual([]);

  // With no page open the worker opens one and leaves the conversation in its address.
  await page.goto(`${service.url}/?notice=p_1_2`);
  await page.getByTestId('chat').waitFor();
  expect(page.url()).toBe(`${service.url}/`);
});

test('a new version starts whole at the next start', async ({ page }) => {
  test.slow();
  const folder = await mkdtemp(join(tmpdir(), 'vemo-versions-'));
  const webDir = join(folder, 'web');
  await cp(builtApp, webDir, { recursive: true });
  const service = new LocalService(await freePort(), join(folder, 'data'), webDir);
  const version = () => page.locator('script[type=module][src]').getAttribute('src');
  try {
    await service.start();
    await page.goto(service.url);
    await keepsAll(page, webDir);
    const first = await version();

    await publishNext(webDir);
    await page.reload();
    expect(await version()).toBe(first);
    const keptPage = () => page.evaluate(async () => (await caches.match('/'))?.text());
    await expect.poll(keptPage).toContain('/assets/next-');

    await page.reload();
    expect(await version()).toContain('/assets/next-');
    await page.getByRole('button', { name: '已有账号登录' }).waitFor();
    await keepsAll(page, webDir);
    await service.stop();
    await page.reload();
    await page.getByRole('button', { name: '已有账号登录' }).waitFor();
  } finally {
    await service.stop();
    await rm(folder, { recursive: true, force: true });
  }
});

/** Gives every built file another name, as a build does whose files have all changed. */
async function publishNext(webDir: string): Promise<void> {
  const names = await readdir(join(webDir, 'assets'));
  const anyName = new RegExp(names.map((name) => name.replaceAll('.', '\\.')).join('|'), 'g');
  const texts = names.filter((name) => /\.(js|css)$/.test(name)).map((name) => `assets/${name}`);
  for (const file of ['index.html', 'serviceWorker.js', ...texts]) {
    const path = join(webDir, file);
    await writeFile(path, (await readFile(path, 'utf8')).replace(anyName, 'next-$&'));
  }
  for (const name of names)
    await rename(join(webDir, 'assets', name), join(webDir, 'assets', `next-${name}`));
}
