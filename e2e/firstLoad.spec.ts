/*
 * Holds the first load to a limit on compressed scripts and checks what shows while scripts are
 * missing. Requests are blocked by routes after signing in, and a reload then shows what the page
 * manages without them.
 */
import { expect, openSettings, signIn, test } from './app';
import { firstScriptsOf } from './firstScripts';

const limitBytes = 150_000;

test('the home needs few scripts, and a tab that could not be loaded can be tried again', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await expect(page.locator('[data-conversation]').first()).toBeVisible();
  const { paths, gzipBytes } = await firstScriptsOf(service.url);
  const isFirst = (url: URL) => paths.includes(url.pathname);
  // Workers and the database's files are let through, though the page does not name them. Every
  // other later script is blocked, so the list of chats has to show without it.
  const isLater = (url: URL) =>
    url.pathname.endsWith('.js') && !isFirst(url) && !/worker|sqlite/i.test(url.pathname);
  await page.route(isLater, (route) => route.abort());
  await page.reload();
  // So whatever it needs is among the scripts that the page names.
  await expect(page.locator('[data-conversation]').first()).toBeVisible();
  console.log(`first load: ${Math.round(gzipBytes / 1000)} kB of scripts`);
  expect(gzipBytes).toBeLessThan(limitBytes);

  await page.getByRole('navigation').getByRole('button', { name: '我', exact: true }).click();
  const retry = page.getByRole('button', { name: '重试' }).last();
  await expect(retry).toBeVisible();
  // The route is found again by the same function, so isLater must not be written out anew here.
  await page.unroute(isLater);
  await retry.click();
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible();
});

test('whoever has chosen the dark theme sees no light before it', async ({ page, service }) => {
  await signIn(page, service);
  await openSettings(page);
  await page.getByRole('button', { name: '界面与显示' }).click();
  await page.getByRole('switch', { name: '深色模式' }).click();
  const isDark = () => page.evaluate(() => getComputedStyle(document.documentElement).colorScheme === 'dark');
  await expect.poll(isDark).toBe(true);
  // What is painted while the scripts are still on their way.
  await page.route('**/*.js', (route) => route.abort());
  await page.reload();
  // Read once, without polling: with the scripts blocked, the dark theme has to be there from the
  // start.
  expect(await isDark()).toBe(true);
});
