import { signIn, test } from '../e2e/app';
import {
  flick,
  longestFrameDuring,
  longestStopDuring,
  medianOf,
  paintedAfterTap,
  report,
  throttle,
} from './measure';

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

  await page.reload();
  await page.waitForTimeout(5000);
  await page.evaluate(() => {
    const tabs = [...document.querySelectorAll('nav button')] as HTMLElement[];
    tabs.find((button) => button.textContent!.includes('发现'))!.click();
  });
  await page.waitForTimeout(1000);
  const stop = await medianOf(5, () => longestStopDuring(page, () => flick(page, 8, 'up')));
  report('the longest frame on the screen while scrolling', stop, 50);
  await page.evaluate(() => document.querySelector('[data-testid=moments]')!.scrollTo(0, 0));
  await page.waitForTimeout(1000);
  const frame = await medianOf(5, () => longestFrameDuring(page, () => flick(page, 8, 'up')));
  report("the longest frame of the page's scripts meanwhile", frame, 50);
});
