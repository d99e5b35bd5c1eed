/*
 * Tries the code scanner with a camera and with a picture from the album. In the first test the
 * owner's group code is photographed and made into a film, and a third browser is launched with
 * that film as its camera, so the card has to be on the screen before that launch. The second test
 * draws a code itself and takes away in turn the two files that reading needs, then checks that
 * the same scanner recovers.
 */
import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { encode } from 'uqr';
import { findChromium } from '../scripts/browser.mjs';
import { expect, signIn, test } from './app';

/** A film of one picture: what a camera sees when it is held over it. */
async function film(page: Page, picture: Buffer, path: string): Promise<void> {
  const frame = await page.evaluate(
    async (address) => {
      const image = Object.assign(new Image(), { src: address });
      // Size and pixels are known only after decoding, and the drawing below needs both.
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
      const context = canvas.getContext('2d')!;
      context.fillStyle = '#977c5f';
      context.fillRect(0, 0, 1280, 720);
      // The height is fixed at 680, which leaves 20 px above and below, and the width follows the
      // picture's shape. A card of 340 by 400 becomes 578 wide and runs from 351 to 929, centred
      // on 640.
      const width = (image.width / image.height) * 680;
      context.drawImage(image, 640 - width / 2, 20, width, 680);
      // Only the base64 after the comma is wanted, without the head of the data URL.
      return canvas.toDataURL('image/jpeg', 0.9).split(',')[1]!;
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  );
  // A single JPEG is already a complete MJPEG film, and Chromium starts the file again at its end,
  // so the camera sees a still picture.
  await writeFile(path, Buffer.from(frame, 'base64'));
}

const homeOf = (page: Page) => page.getByTestId('home');

async function openPlusMenu(page: Page, entry: string): Promise<void> {
  await homeOf(page).getByRole('button', { name: '添加', exact: true }).tap();
  await page.getByText(entry, { exact: true }).tap();
}

test('a group is created, its code scanned by a stranger, and the owner lets them in', async ({
  page,
  secondPhone,
  service,
  playwright,
  contextOptions,
}, info) => {
  await signIn(page, service, 'demo1');
  await signIn(secondPhone, service, 'demo2');
  await openPlusMenu(page, '发起群聊');
  await page.getByRole('button', { name: '立即创建' }).tap();
  await page.getByRole('button', { name: '陈屿' }).tap();
  await page.getByRole('button', { name: '完成(1)' }).tap();
  await expect(page.getByText('群聊已创建，快来打个招呼吧')).toBeVisible();
  // No name was typed, so the group is expected under those of the owner and the one member
  // picked.
  const name = '林小满、陈屿';
  await expect(homeOf(secondPhone).getByText(name)).toBeVisible();

  // It lies where "完成" was, and a finger that comes again so soon isn't heard there.
  await page.getByRole('button', { name: '群设置' }).click();
  await page.getByRole('button', { name: '群管理', exact: true }).tap();
  // With this on, the scan must end in a request to join. The same code offers entry at once after
  // the owner has agreed.
  await page.getByRole('switch', { name: '开启进群确认' }).tap();
  await page.goBack();
  await page.getByRole('button', { name: '群二维码' }).tap();
  const card = page.getByTestId('qr-card');
  await expect(card.getByRole('img', { name: '二维码' })).toBeVisible();
  const path = info.outputPath('code.mjpeg');
  await film(page, await card.screenshot(), path);

  // The camera's film is a launch argument, so the stranger needs a browser of their own, started
  // after the film is written.
  const browser = await playwright.chromium.launch({
    executablePath: findChromium(),
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${path}`,
    ],
  });
  const stranger = await (await browser.newContext(contextOptions)).newPage();
  await signIn(stranger, service, 'demo16');
  await openPlusMenu(stranger, '扫一扫');
  await stranger.getByRole('button', { name: '申请加入群聊' }).tap();
  await expect(stranger.getByText('已发送进群申请，请等待管理员确认')).toBeVisible();
  await expect(stranger.getByTestId('scanner')).toHaveCount(0);

  await page.getByRole('button', { name: '去处理' }).tap();
  await page.getByRole('button', { name: '同意' }).tap();
  await expect(homeOf(stranger).getByText(name)).toBeVisible();

  await openPlusMenu(stranger, '扫一扫');
  await stranger.getByRole('button', { name: '进入群聊' }).tap();
  await stranger.getByRole('textbox', { name: '输入消息' }).fill('大家好');
  await stranger.getByRole('button', { name: '发送', exact: true }).tap();
  await expect(homeOf(secondPhone).getByText(/大家好/)).toBeVisible();
  await stranger.goBack();
  await expect(homeOf(stranger).getByText(name)).toBeInViewport();
  // Going back from the chat must lead to the list and not to the scanner it was opened from.
  await expect(stranger.getByTestId('scanner')).toHaveCount(0);
  // The test launched this browser itself, so no fixture closes it.
  await browser.close();
});

test('what reads codes is asked for again when the network has lost it', async ({ page, service }) => {
  await signIn(page, service);
  const picture = await page.evaluate((rows) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 400 });
    const context = canvas.getContext('2d')!;
    rows.forEach((row, y) => {
      row.forEach((isDark, x) => {
        // Each dark module becomes a square of 8 px after a margin of 40, so column 3 of row 2
        // starts at 64, 56. The canvas has room for 45 modules from there.
        if (isDark) context.fillRect(40 + x * 8, 40 + y * 8, 8, 8);
      });
    });
    return canvas.toDataURL().split(',')[1]!;
  }, encode('凭此码取伞').data);
  const buffer = Buffer.from(picture, 'base64');
  const album = page.getByRole('button', { name: '相册' });
  const scan = async () => {
    const chooser = page.waitForEvent('filechooser');
    await album.click();
    await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer });
  };
  await openPlusMenu(page, '扫一扫');
  // In the first round the worker's script is missing. It is given back before the second, in
  // which the worker loads and its wasm is missing.
  for (const file of ['**/codeWorker-*.js', '**/*.wasm']) {
    await page.route(file, (route) => route.fulfill({ status: 404 }));
    // The wait must start before the scan, or a quick 404 could pass unnoticed.
    const lost = page.waitForResponse(file);
    await scan();
    await lost;
    await expect(page.getByText('所需组件未能加载，请检查网络，或关闭内容拦截后重试')).toBeVisible();
    // The button has to work again on the same screen, because the next scan doesn't reopen the
    // menu.
    await expect(album).toBeEnabled();
    await page.unroute(file);
  }
  await scan();
  await expect(page.getByText('凭此码取伞')).toBeVisible();
});
