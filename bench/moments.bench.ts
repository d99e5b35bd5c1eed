/*
 * Fills the feed with two hundred moments and measures it three ways: how long the middle of the
 * screen stays empty at full speed, then, throttled, how fast the feed opens and how smoothly it
 * scrolls. openUntouched enters the feed with a script in the page, because longestStopDuring
 * needs a page that no locator has touched since its loading. What follows the last call of it
 * therefore uses only evaluate and touch events.
 */
import type { Page } from '@playwright/test';
import { signIn, test } from '../e2e/app';
import { Finger } from '../e2e/Finger';
import {
  check,
  flick,
  longestFrameDuring,
  longestStopDuring,
  medianOf,
  paintedAfterTap,
  throttle,
} from './measure';

/** The feed after a start, without locators. */
async function openUntouched(page: Page): Promise<void> {
  await page.reload();
  await page.waitForTimeout(5000);
  await page.evaluate(() => {
    const tabs = [...document.querySelectorAll('nav button')] as HTMLElement[];
    tabs.find((button) => button.textContent!.includes('发现'))!.click();
  });
  await page.waitForTimeout(1000);
}

/** For how many milliseconds in all the middle of the screen showed no moment while `work` ran. */
async function emptyDuring(page: Page, work: () => Promise<void>): Promise<number> {
  await page.evaluate(() => {
    const seen = { emptyMs: 0, isRunning: true };
    let last = performance.now();
    // An empty middle costs the whole time since the frame before. With frames at 100, 116 and 150
    // ms and only the last one empty, 34 ms are added.
    const look = (now: number) => {
      if (!document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('article'))
        seen.emptyMs += now - last;
      last = now;
      if (seen.isRunning) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    Object.assign(window, { seen });
  });
  await work();
  return page.evaluate(() => {
    const { seen } = window as never as { seen: { emptyMs: number; isRunning: boolean } };
    // Ends the loop at its next frame; otherwise it would go on looking through later measures on
    // this page.
    seen.isRunning = false;
    return seen.emptyMs;
  });
}

test('two hundred moments with pictures', async ({ page, service }) => {
  await service.control('moments', { count: 200 });
  await signIn(page, service);
  const tab = page.getByRole('navigation').getByRole('button', { name: '发现' });
  const card = '[data-testid=moments] article';
  await tab.click();
  await page.locator(card).first().waitFor();
  await page.waitForTimeout(1500);
  await check({ 'no moment in the middle of the screen during five flicks': 300 }, async () => {
    await openUntouched(page);
    const finger = new Finger(page);
    return emptyDuring(page, async () => {
      for (let time = 0; time < 5; time++) {
        await finger.flick([195, 650], [195, 170]);
        await page.waitForTimeout(250);
      }
    });
  });
  await throttle(page);

  // Reloads where usualOpening would go back, so each tap is the first on its page and the feed
  // can't still be there from the run before.
  const opening = async () => {
    await page.reload();
    await tab.waitFor();
    await page.waitForTimeout(5000);
    return paintedAfterTap(tab, card);
  };
  await check({ 'the cached feed painted after the tap': 200 }, () => medianOf(5, opening));

  await openUntouched(page);
  // Both take the same arguments, so one loop serves them, and the position pairs each with its
  // name. They measure separate scrolls, not the same one.
  const ways = [longestStopDuring, longestFrameDuring];
  const names = [
    'the longest frame on the screen while scrolling',
    "the longest frame of the page's scripts meanwhile",
  ];
  for (const [at, longest] of ways.entries()) {
    await check({ [names[at]!]: 50 }, async () => {
      // Only a new try returns to the top. The five runs within it go on from each other, 40
      // flicks in all, so later ones reach moments that haven't been shown yet.
      await page.evaluate(() => document.querySelector('[data-testid=moments]')!.scrollTo(0, 0));
      await page.waitForTimeout(1000);
      return medianOf(5, () => longest(page, () => flick(page, 8, 'up')));
    });
  }
});
