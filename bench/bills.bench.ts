/*
 * Times the opening of a bill with 5,000 entries and then its scrolling. The bill is opened once
 * at full speed before throttling, so the timed openings are repeated visits.
 */
import { signIn, test } from '../e2e/app';
import { check, flick, longestFrameDuring, medianOf, throttle, usualOpening } from './measure';

test('the bill of somebody with 5,000 entries', async ({ page, service }) => {
  await service.control('bills', { uid: 1, count: 5000 });
  await signIn(page, service);
  await page.getByText('澜朵支付').click();
  const bills = page.getByRole('button', { name: '我的账单' });
  await bills.click();
  await page.locator('[data-testid="bill"]').first().waitFor();
  await page.goBack();
  await throttle(page);
  await check({ 'the bills are open after a tap': 200 }, () =>
    usualOpening(page, bills, '[data-testid="bill"]'),
  );
  // usualOpening goes back after each run, so the bill has to be opened once more before it can
  // scroll.
  await bills.click();
  await page.locator('[data-testid="bill"]').first().waitFor();
  const scroll = () => longestFrameDuring(page, () => flick(page, 6, 'up'));
  await check({ 'the longest frame while scrolling': 50 }, () => medianOf(5, scroll));
});
