import { gzipSync } from 'node:zlib';
import { expect, signIn, test } from './app';

const limitBytes = 150_000;

test('the home needs few scripts, and a tab that could not be loaded can be tried again', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await expect(page.locator('[data-conversation]').first()).toBeVisible();
  const html = await (await fetch(service.url)).text();
  const scripts = [...html.matchAll(/(?:src|href)="(\/assets\/[^"]+\.js)"/g)].map(([, path]) => path!);
  const isFirst = (url: URL) => scripts.includes(url.pathname);
  const isLater = (url: URL) =>
    url.pathname.endsWith('.js') && !isFirst(url) && !/worker|sqlite/i.test(url.pathname);
  await page.route(isLater, (route) => route.abort());
  await page.reload();
  // So whatever it needs is among the scripts that the page names.
  await expect(page.locator('[data-conversation]').first()).toBeVisible();
  const sizes = scripts.map(async (path) =>
    gzipSync(Buffer.from(await (await fetch(service.url + path)).arrayBuffer())),
  );
  const sum = (await Promise.all(sizes)).reduce((total, { length }) => total + length, 0);
  console.log(`first load: ${Math.round(sum / 1000)} kB of scripts`);
  expect(sum).toBeLessThan(limitBytes);

  await page.getByRole('navigation').getByRole('button', { name: '我', exact: true }).click();
  const retry = page.getByRole('button', { name: '重试' }).last();
  await expect(retry).toBeVisible();
  await page.unroute(isLater);
  await retry.click();
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible();
});
