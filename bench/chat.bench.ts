/*
 * Loads a long chat completely, measures scrolling through it and back, and then how fast it opens
 * again from the home. Throttling starts after the loading, which isn't measured. Scrolling needs
 * the chat open and the last measure needs it closed, so leave stands between them.
 */
import { signIn, test } from '../e2e/app';
import {
  blockedDuring,
  check,
  flick,
  loadWholeChat,
  longestFrameDuring,
  medianOf,
  throttle,
  usualOpening,
} from './measure';

test('a chat', async ({ page, service }) => {
  await service.control('fill', { conversation_id: 'p_1_2', count: 450 });
  await signIn(page, service);
  const entry = page.getByTestId('home').getByText('陈屿').first();
  const rows = page.locator('[data-message]');
  const area = page.getByTestId('messages');
  const leave = async () => {
    await page.getByRole('button', { name: '返回' }).last().click();
    await area.waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
  };

  await entry.click();
  await loadWholeChat(page);
  console.log(`${await rows.count()} messages in the list`);
  await throttle(page);
  // What loading 400 messages left behind would otherwise be swept up in the middle of a flick.
  await page.requestGC();

  // Zero is the newest end. loadWholeChat stops at the other one, from which the flicks towards
  // older messages would have nowhere to go.
  await area.evaluate((element) => {
    element.scrollTop = 0;
  });
  await page.waitForTimeout(500);
  let way = 0;
  const scroll = () =>
    longestFrameDuring(page, async () => {
      await flick(page, 15, 'down');
      // scrollTop falls below zero towards older messages, so -9000 counts as 9000 px.
      way = await area.evaluate((element) => -element.scrollTop);
      await flick(page, 15, 'up');
    });
  // Without a graphics processor the browser's own drawing makes up most of the frame.
  const limits = { 'the longest hold-up while scrolling all of them': 50, 'the longest frame meanwhile': 50 };
  // One run fills both limits: the longest task of all three scrolls and the median of their
  // longest frames. The returned pair must keep the order of the keys in limits.
  await check(limits, async () => {
    let frame = 0;
    const { longestMs } = await blockedDuring(page, async () => {
      frame = await medianOf(3, scroll);
    });
    return [longestMs, frame];
  });
  console.log(`scrolled ${Math.round(way)} px up and back`);
  await leave();

  await check({ 'a cached chat painted after the tap': 200 }, () =>
    usualOpening(page, entry, '[data-testid=chat] [data-message]'),
  );
});
