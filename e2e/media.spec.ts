import { copyFile, readFile, rm } from 'node:fs/promises';
import type { FileChooser, Page } from '@playwright/test';
import { findChromium } from '../scripts/browser.mjs';
import { expect, type LocalService, signIn, test } from './app';
import { Finger } from './Finger';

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

async function choose(
  page: Page,
  tool: string,
  files: Parameters<FileChooser['setFiles']>[0],
): Promise<void> {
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

test('pictures stand in the chat at once, outlive a closed page and arrive once', async ({
  page,
  secondPhone,
  service,
}) => {
  await signIn(secondPhone, service, 'demo2');
  await openChat(secondPhone, '林小满');
  await signIn(page, service);
  await openChat(page, '陈屿');
  // None of them arrives as long as this page is open.
  await page.route('**/api/upload/image', () => {});
  await choose(page, '相册', samples);
  // Chosen again, the first one goes last.
  await button(page, '选择图片 1').click();
  await button(page, '选择图片 1').click();
  await button(page, '发送(3)').first().click();
  await expect(pictures(page)).toHaveCount(3);
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toHaveCount(3);
  await pictures(page).last().click();
  await expect(page.getByTestId('local-picture').locator('img')).toBeVisible();
  await page.unrouteAll();
  await page.reload();
  await openChat(page, '陈屿');
  await expect(pictures(page)).toHaveCount(3);
  await expect(pictures(secondPhone)).toHaveCount(3);
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toHaveCount(0);
  await expect(pictures(page)).toHaveCount(3);
  const sizes = (await arrived(service, 'image')).map(({ width, height }) => Number(width) / Number(height));
  expect(sizes.map((ratio) => ratio.toFixed(1))).toEqual(['1.0', '0.8', '1.5']);
});

/** Upright stripes, each half as wide as a square of the mosaic. */
async function stripes(page: Page): Promise<Buffer> {
  const base64 = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [780, 600];
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, 780, 600);
    context.fillStyle = '#000';
    for (let x = 0; x < 780; x += 12) context.fillRect(x, 0, 6, 600);
    return canvas.toDataURL('image/png').split(',')[1]!;
  });
  return Buffer.from(base64, 'base64');
}

/**
 * The size of a picture that was turned once, and for some of its columns how much brighter those pixels are that were
 * white stripes than those that were black ones, and the most that red exceeds green.
 */
function examine(page: Page, url: string, columns: number[]) {
  return page.evaluate(
    async ({ url, columns }) => {
      const picture = await createImageBitmap(await (await fetch(url)).blob());
      const { width, height } = picture;
      const context = new OffscreenCanvas(width, height).getContext('2d')!;
      context.drawImage(picture, 0, 0);
      const found = columns.map((x) => {
        // Whole stripes only, and without the ends of the strokes.
        const { data } = context.getImageData(x, 156, 1, 336);
        const greens = [...data].filter((_, at) => at % 4 === 1);
        const sumOf = (isWhite: boolean) =>
          greens.reduce((sum, green, at) => (at % 12 >= 6 === isWhite ? sum + green : sum), 0);
        const reds = greens.map((green, at) => data[at * 4]! - green);
        return { legible: (sumOf(true) - sumOf(false)) / 168, red: Math.max(...reds) };
      });
      return { width, height, found };
    },
    { url, columns },
  );
}

test('of three pictures one is drawn on, hidden in part, turned and cut, and arrives just so', async ({
  page,
  secondPhone,
  service,
}) => {
  await signIn(secondPhone, service, 'demo2');
  await openChat(secondPhone, '林小满');
  await signIn(page, service);
  await openChat(page, '陈屿');
  const files = [{ name: 'letter.png', mimeType: 'image/png', buffer: await stripes(page) }];
  for (const name of ['cat.jpg', 'city.jpg'])
    files.push({ name, mimeType: 'image/jpeg', buffer: await readFile(sample(name)) });
  await choose(page, '相册', files);
  await page.getByRole('switch', { name: '原图' }).click();
  await button(page, '预览图片 1').click();
  await button(page, '编辑').click();
  const edited = page.getByTestId('edited-picture');
  await expect(edited).toHaveAttribute('width', '780');
  const { y, height } = (await page.getByTestId('editor-canvas').boundingBox())!;
  const middle = y + height / 2;
  const finger = new Finger(page);
  await finger.drag([20, middle + 90], [200, middle + 90], [370, middle + 90]);
  await button(page, '马赛克').click();
  await finger.drag([10, middle - 50], [200, middle - 50], [380, middle - 50]);
  await button(page, '裁剪').click();
  await button(page, '旋转').click();
  await expect(edited).toHaveAttribute('width', '600');
  const selection = (await page.getByTestId('crop-selection').boundingBox())!;
  const corner = [selection.x + selection.width - 1, selection.y + selection.height - 1] as const;
  await finger.drag([...corner], [corner[0], corner[1] - 60]);
  await button(page, '完成').click();
  await page.getByTestId('image-editor').waitFor({ state: 'detached' });
  await page.getByTestId('album-preview').getByRole('button', { name: '发送(3)' }).click();

  await expect(pictures(secondPhone)).toHaveCount(3);
  await pictures(secondPhone).first().tap();
  const shown = secondPhone.getByTestId('image-viewer').getByAltText('图片');
  await expect(shown).toBeInViewport();
  const width = async () => (await shown.boundingBox())!.width;
  const opened = await width();
  await new Finger(secondPhone).tap([200, 400], 2);
  await expect.poll(width).toBeGreaterThan(opened * 1.5);

  // Asking in the second user's name signs the phone out.
  const contents = await arrived(service, 'image');
  // The original would show what was hidden.
  expect(contents.map(({ origin_url }) => typeof origin_url)).toEqual(['undefined', 'string', 'string']);
  const { found, ...size } = await examine(secondPhone, String(contents[0]!.url), [120, 250, 395, 400, 405]);
  expect(size.width).toBe(600);
  expect(size.height).toBeLessThan(720);
  const [drawn, left, ...hidden] = found;
  expect(drawn!.red).toBeGreaterThan(100);
  expect(left!.legible).toBeGreaterThan(200);
  for (const { legible } of hidden) expect(Math.abs(legible)).toBeLessThan(8);
});

test('a picture that was deleted after it was chosen is not sent, and the user is told', async ({
  page,
  service,
}, info) => {
  const file = info.outputPath('cat.jpg');
  await copyFile(sample('cat.jpg'), file);
  await signIn(page, service);
  await openChat(page, '陈屿');
  await choose(page, '相册', file);
  await button(page, '选择图片 1').waitFor();
  await rm(file);
  await button(page, '发送(1)').first().click();
  await expect(page.getByText('无法读取图片文件')).toBeVisible();
  await expect(pictures(page)).toHaveCount(0);
  expect(await arrived(service, 'image')).toEqual([]);
});

test('a chat gets a background from its details, and keeps it', async ({ page, service }) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  const openBackgrounds = async () => {
    await button(page, '聊天详情').click();
    await button(page, '设置当前聊天背景').click();
  };
  const behind = page.getByTestId('chat').locator('img[class*="background"]');
  await openBackgrounds();
  await button(page, '选择背景图').click();
  await button(page, '背景 3').click();
  await button(page, '使用').click();
  await expect(page.getByText('聊天背景已更新')).toBeVisible();
  await expect(behind).toBeVisible();
  const preset = await behind.getAttribute('src');

  await openBackgrounds();
  const chooser = page.waitForEvent('filechooser');
  await button(page, '从手机相册选择').click();
  await (await chooser).setFiles(sample('camp.jpg'));
  await expect(behind).not.toHaveAttribute('src', preset!);
  await page.reload();
  await openChat(page, '陈屿');
  await expect(behind).toBeVisible();

  await openBackgrounds();
  await button(page, '恢复默认背景').click();
  await expect(page.getByText('已恢复默认背景')).toBeVisible();
  await expect(behind).toHaveCount(0);

  await openBackgrounds();
  await service.control('rule', { path: '/api/im/conversation/pref', code: 500, msg: '暂时不行' });
  await button(page, '选择背景图').click();
  await button(page, '背景 3').click();
  await button(page, '使用').click();
  await expect(page.getByText('暂时不行')).toBeVisible();
  await expect(behind).toHaveCount(0);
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
  const finger = new Finger(page);
  const recording = page.getByText('松开结束');
  // To the page no time passes meanwhile.
  await page.clock.setFixedTime(Date.now());
  await finger.hold(shutter, () => recording.waitFor());
  await expect(page.getByText('录制时间太短')).toBeVisible();
  await page.clock.setSystemTime(Date.now());
  await finger.hold(shutter, async () => {
    await recording.waitFor();
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 2000)));
  });
  await page.getByTestId('camera').getByRole('button', { name: '发送' }).click();
  await expect(rows(secondPhone).getByRole('img', { name: /^视频，0:(0[2-9]|1\d)/ })).toBeVisible();
  const [clip] = await arrived(service, 'video');
  expect(clip).toMatchObject({ duration: expect.any(Number), thumb: expect.stringContaining('uploads') });

  await button(page, '更多').click();
  await button(page, '拍摄').click();
  await expect(page.getByTestId('camera').locator('video')).toBeVisible();
  await shutter.tap();
  await page.getByTestId('camera').getByRole('button', { name: '发送' }).click();
  await expect.poll(() => arrived(service, 'image')).toHaveLength(1);
});

test('a document arrives under its name, and is saved under it', async ({ page, secondPhone, service }) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  await choose(page, '文件', sample('plan.pdf'));
  await expect.poll(() => arrived(service, 'file')).toMatchObject([{ name: 'plan.pdf', ext: 'pdf' }]);
  await expect(rows(page).last()).toContainText('plan.pdf');
  await signIn(secondPhone, service, 'demo2');
  await openChat(secondPhone, '林小满');
  const saving = secondPhone.waitForEvent('download');
  await rows(secondPhone).last().getByText('plan.pdf').tap();
  expect((await saving).suggestedFilename()).toBe('plan.pdf');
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
    expect(await last.isVisible()).toBe(true);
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
  await expect(rows(page).getByText('无法处理该图片，请换一张后再发')).toBeVisible();
  await expect(button(page, '重新发送')).toBeVisible();
  expect(await arrived(service, 'image')).toEqual([]);
});
