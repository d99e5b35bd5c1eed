import { signIn, test } from '../e2e/app';
import { flick, longestFrameDuring, medianOf, paintedAfterTap, report, throttle } from './measure';

test('two hundred moments with pictures', async ({ page, service }) => {
  await service.control('moments', { count: 200 });
  await signIn(page, service);
  const tab = page.getByRole('navigation').getByRole('button', { name: '发现' });
  const card = '[data-testid=moments] article';
  await tab.click();
  await page.locator(card).first().waitFor();
  await page.waitForTimeout(1500);
  await throttle(page);

  const opening = await medianOf(5, async () => {
    await page.reload();
    await tab.waitFor();
    await page.waitForTimeout(5000);
    return paintedAfterTap(tab, card);
  });
  report('the cached feed painted after the tap', opening, 200);

  const frames = await medianOf(5, () => longestFrameDuring(page, () => flick(page, 8, 'up')));
  report('the longest frame while scrolling', Math.round(frames), 50);
});
