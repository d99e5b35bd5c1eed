/*
 * Tries the picture editor in a real browser and judges it by the pixels of the file it hands
 * back. Each test gets a freshly loaded page, opens a picture through window.harness and works the
 * editor with clicks, taps and finger drags. Where a file is expected, finish() closes the editor
 * first, since harness.result is filled at that moment. The preview canvas and the file are then
 * read inside the browser and compared with each other, with the source or with fixed colours.
 */
import { type ElementHandle, expect, type Page, test } from '@playwright/test';
import type { Harness } from './editor/main';
import { Finger } from './Finger';
import { servePage } from './servePage';

declare global {
  interface Window {
    harness: Harness;
  }
}

const address = servePage();

test.beforeEach(async ({ page }) => {
  await page.goto(address());
  // The page's script sets the harness as its last step, so once it is there a test can open a
  // picture. Without the wait, window.harness could still be undefined.
  await page.waitForFunction(() => 'harness' in window);
});

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const picture = (page: Page) => page.getByTestId('edited-picture');

/**
 * The harness stores the result before it sets isClosed, in the same callback, so the result can
 * be read as soon as this returns. If the export fails the editor stays open and this waits until
 * it times out.
 */
async function finish(page: Page): Promise<void> {
  await button(page, '完成').click();
  await page.waitForFunction(() => window.harness.isClosed);
}

/** How many pixels of the result differ from the source, turned back, and how many from the preview. */
function compare(
  canvas: ElementHandle<HTMLCanvasElement>,
  turns: number,
): Promise<{ hidden: string; offPreview: number }> {
  // The function runs in the browser and sees nothing of this module. That is why turns is passed
  // as an argument and the helper is defined inside.
  return canvas.evaluate(async (seen, turns) => {
    const pixelsOf = (image: CanvasImageSource, width: number, height: number, quarter = 0) => {
      const canvas = new OffscreenCanvas(width, height);
      const context = canvas.getContext('2d')!;
      context.translate(width / 2, height / 2);
      context.rotate((quarter * Math.PI) / 2);
      // After an odd quarter turn the image's own sides are swapped against the target's. For a
      // 780x600 target and one turn, the 600x780 image is drawn at (-300, -390) around the centre
      // and fills the target exactly. A quarter of -1 works too, as -1 % 2 is -1, which counts as
      // true.
      const [w, h] = quarter % 2 ? [height, width] : [width, height];
      context.drawImage(image, -w / 2, -h / 2);
      // One 32-bit word holds all four channels of a pixel, so a single comparison covers colour
      // and alpha, and the index is y * width + x.
      return new Uint32Array(context.getImageData(0, 0, width, height).data.buffer);
    };
    const { source, result } = window.harness;
    const before = await createImageBitmap(source);
    const after = await createImageBitmap(result!.file.blob);
    const { width, height } = before;
    const old = pixelsOf(before, width, height);
    // Turning the file back gives its pixels the same indexes as in the source. Without this, the
    // positions from a turned round could not be compared with those from an unturned one.
    const now = pixelsOf(after, width, height, -turns);
    const hidden: number[] = [];
    old.forEach((pixel, at) => {
      if (pixel !== now[at]) hidden.push(at);
    });
    // The preview is compared with the file as it is, without turning back, because both should
    // already show the turn.
    const shown = pixelsOf(seen, seen.width, seen.height);
    const made = pixelsOf(after, after.width, after.height);
    return { hidden: hidden.join(), offPreview: shown.filter((pixel, at) => pixel !== made[at]).length };
  }, turns);
}

test('what a mosaic hides is gone from the file, just where the preview shows it, also after a turn', async ({
  page,
}) => {
  const hidden: string[] = [];
  for (const turns of [0, 1]) {
    // The noise starts from a fixed state, so both rounds edit the very same picture, and the
    // positions hidden in them can be compared.
    await page.evaluate(() => window.harness.edit(780, 600));
    await expect(picture(page)).toHaveAttribute('width', '780');
    await button(page, '马赛克').click();
    await new Finger(page).drag([80, 350], [200, 420], [210, 360]);
    if (turns) {
      await button(page, '裁剪').click();
      await button(page, '旋转').click();
      // A quarter turn makes the height of 600 the new width. Waiting for it ensures that the turn
      // has reached the preview before the editor is finished.
      await expect(picture(page)).toHaveAttribute('width', '600');
    }
    // The handle is taken while the editor is open. Once the editor has closed, the locator would
    // find nothing, but the handle still reaches the detached canvas.
    const canvas = (await picture(page).elementHandle()) as ElementHandle<HTMLCanvasElement>;
    await finish(page);
    // The canvas keeps what it showed last.
    const compared = await compare(canvas, turns);
    expect(compared.offPreview).toBe(0);
    hidden.push(compared.hidden);
    await expect(page.getByTestId('image-editor')).toHaveCount(0);
  }
  // If nothing were hidden, the joined string would be empty and split into one entry, so the
  // check would still fail as it should.
  expect(hidden[0]!.split(',').length).toBeGreaterThan(10_000);
  expect(hidden[1]).toBe(hidden[0]);
});

test('clear parts are edited on white, as chats show them, and stay clear in the file', async ({ page }) => {
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(300, 300);
    // The left 100 columns become opaque black, the default fill, and the other 200 stay fully
    // transparent.
    canvas.getContext('2d')!.fillRect(0, 0, 100, 300);
    window.harness.open(await canvas.convertToBlob());
  });
  await expect(picture(page)).toHaveAttribute('width', '300');
  const canvas = (await picture(page).elementHandle()) as ElementHandle<HTMLCanvasElement>;
  await finish(page);
  const pixels = await canvas.evaluate(async (seen) => {
    const made = await createImageBitmap(window.harness.result!.file.blob);
    return [seen, made].map((image) => {
      const context = new OffscreenCanvas(300, 300).getContext('2d')!;
      context.drawImage(image, 0, 0);
      // Column 50 lies in the black part and column 200 in the clear one. The preview has to be
      // white at 200 and the file transparent there.
      return [50, 200].map((x) => [...context.getImageData(x, 150, 1, 1).data].join());
    });
  });
  expect(pixels).toEqual([
    ['0,0,0,255', '255,255,255,255'],
    ['0,0,0,255', '0,0,0,0'],
  ]);
});

test('strokes, texts and emoji are in the file, cut as selected', async ({ page }) => {
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(780, 780);
    // On an all black picture, whatever is bright must come from the stroke, the text or the
    // emoji.
    canvas.getContext('2d')!.fillRect(0, 0, 780, 780);
    window.harness.open(await canvas.convertToBlob());
  });
  await expect(picture(page)).toHaveAttribute('width', '780');
  // The picture's upper edge stands where the canvas leaves half of its free room.
  const top = (await page.getByTestId('editor-canvas').boundingBox())!;
  const middle = top.y + top.height / 2;
  // The three marks go 100 above the middle, on it and 100 below it, all at x 300 or beyond, so
  // that they lie right of the later cut at about 196.
  await new Finger(page).drag([300, middle - 100], [360, middle - 100]);
  await button(page, '文字').click();
  await page.touchscreen.tap(300, middle);
  await page.getByRole('textbox', { name: '文字' }).fill('周末');
  await page.keyboard.press('Enter');
  await button(page, '表情').click();
  await page.getByText('🌹').click();
  await page.touchscreen.tap(300, middle + 100);
  await button(page, '裁剪').click();
  const selection = (await page.getByTestId('crop-selection').boundingBox())!;
  await new Finger(page).drag([selection.x + 1, selection.y + 1], [196, selection.y + 1]);
  await finish(page);
  const found = await page.evaluate(async () => {
    const made = await createImageBitmap(window.harness.result!.file.blob);
    const context = new OffscreenCanvas(made.width, made.height).getContext('2d')!;
    context.drawImage(made, 0, 0);
    // Counts pixels, not rows: every fourth value is the red channel, and black has none.
    const colouredRows = (from: number, to: number) =>
      context
        .getImageData(0, from, made.width, to - from)
        .data.filter((value, at) => at % 4 === 0 && value > 100).length;
    return {
      width: made.width,
      parts: [colouredRows(150, 230), colouredRows(350, 430), colouredRows(540, 640)],
    };
  });
  expect(found.width).toBe(390);
  for (const count of found.parts) expect(count).toBeGreaterThan(500);
});

test('a touch on a crop corner beside "取消" drags the corner', async ({ page }) => {
  await page.evaluate(() => window.harness.edit(300, 900));
  await expect(picture(page)).toHaveAttribute('width', '300');
  await button(page, '裁剪').click();
  const selection = page.getByTestId('crop-selection');
  const { x, y } = (await selection.boundingBox())!;
  // The finger starts 2 inside the corner and moves by 40 and 100. The corner has to move by just
  // as much, without jumping to the finger.
  await new Finger(page).drag([x + 2, y + 2], [x + 42, y + 102]);
  await expect.poll(() => selection.boundingBox()).toMatchObject({ x: x + 40, y: y + 100 });
});

test('a picture that breaks off is told of, and nothing is written', async ({ page }) => {
  await page.evaluate(() => window.harness.open(new Blob(['no picture'])));
  await expect(page.getByText('图片加载失败')).toBeVisible();
  await expect(button(page, '完成')).toBeDisabled();
  await button(page, '取消').click();
  await expect(page.getByTestId('image-editor')).toHaveCount(0);

  await page.evaluate(() => {
    // A whole header, and nothing behind it.
    const header = [
      137, 80, 78, 71, 13, 10, 26, 10, 0, 0, 0, 13, 73, 72, 68, 82, 0, 0, 1, 0, 0, 0, 1, 0, 8, 2,
    ];
    window.harness.open(new Blob([new Uint8Array([...header, ...Array(40).fill(0)])]));
  });
  await expect(page.getByText('无法显示图片')).toBeVisible();
  // Here the button can be pressed, but the export fails and leaves the editor open, so finish()
  // would wait in vain.
  await button(page, '完成').click();
  await expect(page.getByText('导出失败：无法读取图片')).toBeVisible();
  await expect(button(page, '完成')).toBeEnabled();
  // The cancelled first try gave no result and the second never closed, so nothing may have been
  // stored by either.
  expect(await page.evaluate(() => window.harness.result)).toBeUndefined();
});
