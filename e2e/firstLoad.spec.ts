import { expect, signIn, test } from './app';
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
  await page.unroute(isLater);
  await retry.click();
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible();
});
