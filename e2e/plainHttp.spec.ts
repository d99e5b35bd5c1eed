/*
 * Opens the app under a made-up host name over plain http, where the browser withholds what needs
 * a secure context. Sending a file must still work there, and is checked from the receiver's side.
 * The location and camera tools must instead give the reason they can't run.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/browser.mjs';
import { expect, logIn, test } from './app';

// As a phone in the home network sees the service: browsers trust plain http on the machine's own address alone.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--host-resolver-rules=MAP phone.test 127.0.0.1', '--no-proxy-server'],
  },
});

/**
 * Takes the last match, as a page lying on top of another can bring a button of the same name.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();

test('over plain http a file goes out, and what needs https says so', async ({ page, service }) => {
  await page.goto(`http://phone.test:${service.port}`);
  // If the browser counted this address as secure, the rest of the test would prove nothing.
  expect(await page.evaluate(() => isSecureContext)).toBe(false);
  await logIn(page, 'demo1');
  await page.getByTestId('home').getByText('陈屿').first().click();
  await button(page, '更多').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, '文件').click();
  await (await chooser).setFiles({
    name: '菜单.pdf',
    mimeType: 'application/pdf',
    buffer: Buffer.from('%PDF-'),
  });
  const friend = await service.tokenOf('demo2');
  const history = () => service.call(friend, '/api/im/message/history?peer_uid=1');
  await expect.poll(async () => JSON.stringify(await history())).toContain('菜单.pdf');

  await button(page, '更多').click();
  for (const tool of ['位置', '拍摄']) {
    await button(page, tool).click();
    const reason = page.getByText('当前网址不安全，请通过 https 打开后再试');
    await expect(reason).toBeVisible();
    await page.goBack();
    // The message has to be gone before the next tool is tried, or the second round could find the
    // first one's.
    await expect(reason).toHaveCount(0);
  }
});
