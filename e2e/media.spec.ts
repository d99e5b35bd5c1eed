import type { Locator, Page } from '@playwright/test';
import { findChromium } from '../scripts/browser.mjs';
import { expect, type LocalService, signIn, test } from './app';

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

const sample = (name: string) => `devserver/static/samples/${name}`;
const samples = ['camp.jpg', 'cat.jpg', 'city.jpg'].map(sample);
const rows = (page: Page) => page.getByTestId('messages').locator('[data-message]');
/** Those behind the last message of the sample data. */
const pictures = (page: Page) =>
  rows(page)
    .filter({ hasText: '七点半，我先去排号' })
    .locator('xpath=following-sibling::*')
    .getByRole('img', { name: '图片' });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function openChat(page: Page, name: string): Promise<void> {
  await page.getByTestId('home').getByText(name).first().click();
  await page.getByTestId('messages').waitFor();
}

async function choose(page: Page, tool: string, files: string | string[]): Promise<void> {
  await button(page, '更多').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, tool).click();
  await (await chooser).setFiles(files);
}

/** The content of the messages that demo1 has sent to demo2, from one kind on. */
async function arrived(service: LocalService, msgType: string): Promise<Record<string, unknown>[]> {
  const token = await service.tokenOf('demo2');
  const { list } = (await service.call(token, '/api/im/message/history?peer_uid=1&limit=30')) as {
    list: { msg_type: string; from_uid: number; client_msg_id: string; content: Record<string, unknown> }[];
  };
  return list
    .filter((message) => message.msg_type === msgType && message.client_msg_id.startsWith('c_'))
    .map(({ content }) => content);
}

async function hold(target: Locator, ms: number): Promise<void> {
  const page = target.page();
  const device = await page.context().newCDPSession(page);
  const { x, y, width, height } = (await target.boundingBox())!;
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await page.waitForTimeout(ms);
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

test('pictures stand in the chat at once, outlive a closed page and arrive once', async ({
  page,
  secondPhone,
  service,
}) => {
  await signIn(secondPhone, service, 'demo2');
  await openChat(secondPhone, '林小满');
  await signIn(page, service);
  await openChat(page, '陈屿');
  await service.control('rule', { path: '/api/upload/image', delay_ms: 8000, times: 1 });
  await choose(page, '相册', samples);
  // Chosen again, the first one goes last.
  await button(page, '选择图片 1').click();
  await button(page, '选择图片 1').click();
  await button(page, '发送(3)').first().click();
  await expect(pictures(page)).toHaveCount(3);
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toHaveCount(3);
  await pictures(page).last().click();
  await expect(page.getByTestId('local-picture').locator('img')).toBeVisible();
  await page.reload();
  await openChat(page, '陈屿');
  await expect(pictures(page)).toHaveCount(3);
  await expect(pictures(secondPhone)).toHaveCount(3);
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toHaveCount(0);
  await expect(pictures(page)).toHaveCount(3);
  const sizes = (await arrived(service, 'image')).map(({ width, height }) => Number(width) / Number(height));
  expect(sizes.map((ratio) => ratio.toFixed(1))).toEqual(['1.0', '0.8', '1.5']);
});

test('an edited picture goes as edited and without its original, another one with it', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  await choose(page, '相册', [sample('camp.jpg'), sample('cat.jpg')]);
  await page.getByRole('switch', { name: '原图' }).click();
  await button(page, '预览图片 1').click();
  await button(page, '编辑').click();
  await page.getByTestId('image-editor').waitFor();
  await button(page, '裁剪').click();
  await button(page, '旋转').click();
  await button(page, '完成').click();
  await page.getByTestId('image-editor').waitFor({ state: 'detached' });
  await page.getByTestId('album-preview').getByRole('button', { name: '发送(2)' }).click();
  await expect.poll(() => arrived(service, 'image')).toHaveLength(2);
  const [edited, other] = await arrived(service, 'image');
  expect(Number(edited!.width)).toBeLessThan(Number(edited!.height));
  expect([edited!.origin_url, typeof other!.origin_url]).toEqual([undefined, 'string']);
});

test('a photo and a clip from the camera', async ({ page, secondPhone, service }) => {
  await signIn(secondPhone, service, 'demo2');
  await openChat(secondPhone, '林小满');
  await signIn(page, service);
  await openChat(page, '陈屿');
  const shutter = button(page, '拍摄').last();
  await button(page, '更多').click();
  await button(page, '拍摄').click();
  await expect(page.getByTestId('camera').locator('video')).toBeVisible();
  await shutter.tap();
  await expect(page.getByAltText('拍摄的照片')).toBeVisible();
  await button(page, '重拍').click();
  await hold(shutter, 600);
  await expect(page.getByText('录制时间太短')).toBeVisible();
  await hold(shutter, 2500);
  await page.getByTestId('camera').getByRole('button', { name: '发送' }).click();
  await expect(rows(secondPhone).getByRole('img', { name: /^视频，0:0[23]/ })).toBeVisible();
  const [clip] = await arrived(service, 'video');
  expect(clip).toMatchObject({ duration: expect.any(Number), thumb: expect.stringContaining('uploads') });

  await button(page, '更多').click();
  await button(page, '拍摄').click();
  await shutter.tap();
  await page.getByTestId('camera').getByRole('button', { name: '发送' }).click();
  await expect.poll(() => arrived(service, 'image')).toHaveLength(1);
});

test('a document arrives under its name', async ({ page, service }) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  await choose(page, '文件', sample('plan.pdf'));
  await expect.poll(() => arrived(service, 'file')).toMatchObject([{ name: 'plan.pdf', ext: 'pdf' }]);
  await expect(rows(page).last()).toContainText('plan.pdf');
});

test('the album of the device, through a shell', async ({ page, service }) => {
  const count = 121;
  await page.addInitScript((total) => {
    const photos = Array.from({ length: total }, (_, at) => ({ id: `${at}`, isVideo: false, seconds: 0 }));
    const file = { url: '/api/static/samples/cat.jpg', name: 'cat.jpg' };
    const answers: Record<string, (argument: { page: number; size: number; id: string }) => unknown> = {
      requestAccess: () => true,
      count: () => total,
      page: ({ page, size }) => photos.slice(page * size, (page + 1) * size),
      find: ({ id }) => photos[Number(id)],
      thumbnail: () => file.url,
      file: () => file,
    };
    window.vemoHost = {
      channels: ['host/photos'],
      invoke: async (_channel, method, argument) => answers[method]!(argument as never),
      listen: () => () => {},
    };
  }, count);
  await signIn(page, service);
  await openChat(page, '陈屿');
  await button(page, '更多').click();
  await button(page, '相册').click();
  const last = button(page, `选择图片 ${count}`);
  await expect(async () => {
    await page.getByTestId('album').hover();
    await page.mouse.wheel(0, 3000);
    await expect(last).toBeVisible({ timeout: 500 });
  }).toPass();
  await button(page, `预览图片 ${count}`).click();
  await expect(page.getByText(`${count}/${count}`)).toBeVisible();
  await page.goBack();
  await last.click();
  await button(page, '发送(1)').first().click();
  await expect.poll(() => arrived(service, 'image')).toHaveLength(1);
});

test('a file that is no picture fails in its row and says why', async ({ page, service }) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  await button(page, '更多').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, '相册').click();
  await (await chooser).setFiles({
    name: 'a.jpg',
    mimeType: 'image/jpeg',
    buffer: Buffer.from('no picture'),
  });
  await button(page, '发送(1)').first().click();
  await expect(page.getByText('无法处理该图片，请换一张后再发')).toBeVisible();
  await expect(button(page, '重新发送')).toBeVisible();
  expect(await arrived(service, 'image')).toEqual([]);
});
