/*
 * Measures opening and scrolling the contacts of somebody with 5,000 friends on a throttled page.
 * Each opening follows a reload, so it is the first one of its page. Scrolling then uses the list
 * that the last opening left on the screen.
 */
import { signIn, test } from '../e2e/app';
import { check, flick, longestFrameDuring, medianOf, throttle } from './measure';

test('the contacts of somebody with 5,000 friends', async ({ page, service }) => {
  await service.control('crowd', { count: 5000, friend_of: 1 });
  await signIn(page, service);
  await page.waitForTimeout(3000);
  const tab = page.getByRole('navigation').getByRole('button', { name: '通讯录' });
  await throttle(page);
  const opening = async () => {
    await page.reload();
    await tab.waitFor();
    await page.waitForTimeout(5000);
    return tab.evaluate(async (element) => {
      const tappedAt = performance.now();
      (element as HTMLElement).click();
      // The frame callback runs before the browser draws and the timeout after it, so the time
      // includes that frame's layout.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return performance.now() - tappedAt;
    });
  };
  await check({ 'the list is open after a tap': 200 }, () => medianOf(5, opening));
  const scroll = () => longestFrameDuring(page, () => flick(page, 6, 'up'));
  await check({ 'the longest frame while scrolling': 50 }, () => medianOf(5, scroll));
});
