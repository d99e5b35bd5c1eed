import { signIn, test } from '../e2e/app';
import {
  check,
  flick,
  longestFrameDuring,
  longestStopDuring,
  medianOf,
  paintedAfterTap,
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

  const opening = async () => {
    await page.reload();
    await tab.waitFor();
    await page.waitForTimeout(5000);
    return paintedAfterTap(tab, card);
  };
  await check({ 'the cached feed painted after the tap': 200 }, () => medianOf(5, opening));

  await page.reload();
  await page.waitForTimeout(5000);
  await page.evaluate(() => {
    const tabs = [...document.querySelectorAll('nav button')] as HTMLElement[];
    tabs.find((button) => button.textContent!.includes('发现'))!.click();
  });
  await page.waitForTimeout(1000);
  const ways = [longestStopDuring, longestFrameDuring];
  const names = [
    'the longest frame on the screen while scrolling',
    "the longest frame of the page's scripts meanwhile",
  ];
  for (const [at, longest] of ways.entries()) {
    await check({ [names[at]!]: 50 }, async () => {
      await page.evaluate(() => document.querySelector('[data-testid=moments]')!.scrollTo(0, 0));
      await page.waitForTimeout(1000);
      return medianOf(5, () => longest(page, () => flick(page, 8, 'up')));
    });
  }
});
