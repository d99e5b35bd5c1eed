/*
 * Opens a picture of 4000 by 3000 in the editor's harness and draws on it with three tools, one
 * after the other, on a throttled page. The finger is made of raw touch events, and each tool is
 * held to a limit for frames and one for tasks.
 */
import { type Page, test } from '@playwright/test';
import type { Harness } from '../e2e/editor/main';
import { servePage } from '../e2e/servePage';
import { blockedDuring, check, longestFrameDuring, medianOf, throttle } from './measure';

const address = servePage();

/** Scribbles over the middle of the picture without a pause. */
async function scribble(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // The finger swings between 45 and 345 across and between 310 and 490 down, starting at 195,
  // 490. The divisors 9 and 7 differ, so it wanders instead of repeating one loop. A touchEnd has
  // to come with an empty list.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', step = 0) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints:
        type === 'touchEnd' ? [] : [{ x: 195 + 150 * Math.sin(step / 9), y: 400 + 90 * Math.cos(step / 7) }],
    });
  await touch('touchStart');
  for (let step = 1; step < 250; step++) {
    await touch('touchMove', step);
    await page.waitForTimeout(8);
  }
  await touch('touchEnd');
}

test('the picture editor on a photo of 12 megapixels', async ({ page }) => {
  await page.goto(address());
  await page.waitForFunction(() => 'harness' in window);
  await throttle(page);
  await page.evaluate(() =>
    (window as unknown as { harness: Harness }).harness.edit(4000, 3000, 'image/jpeg'),
  );
  await page.locator('[data-testid=edited-picture][style]').waitFor();
  await page.waitForTimeout(1500);
  for (const tool of ['涂鸦', '马赛克', '橡皮']) {
    // The tool before this one was 马赛克, so 涂鸦 is chosen again before 橡皮 is clicked.
    if (tool === '橡皮') await page.getByRole('button', { name: '涂鸦' }).click();
    await page.getByRole('button', { name: tool }).click();
    await page.waitForTimeout(1500);
    const limits = {
      [`${tool}: the longest frame under the finger`]: 50,
      [`${tool}: the longest hold-up`]: 50,
    };
    await check(limits, async () => {
      let frame = 0;
      const { longestMs } = await blockedDuring(page, async () => {
        // The frame is the median of three scribbles, while the hold-up is the longest task in all
        // three.
        frame = await medianOf(3, () => longestFrameDuring(page, () => scribble(page)));
      });
      return [frame, longestMs];
    });
  }
});
