/*
 * Measures the home on a throttled page in three situations: a cold start, two hundred pushes at
 * once and a cold start without the service. Signing in and waiting for the first row comes before
 * all of them, so that there is something cached to show. Stopping the service comes last because
 * the pushes need it.
 */
import { signIn, test } from '../e2e/app';
import { blockedDuring, check, medianOf, paintedAfterStart, throttle } from './measure';

const firstRow = '[data-testid=home] [data-conversation]';

// Without the service the app comes from the device.
test.use({ serviceWorkers: 'allow' });

test('the home', async ({ page, service }) => {
  await signIn(page, service);
  await page.locator(firstRow).first().waitFor();
  await page.waitForTimeout(1500);
  await throttle(page);

  const cold = () =>
    medianOf(5, async () => {
      // The blank page unloads the app, so each run loads it anew. Waiting only for the commit
      // lets paintedAfterStart look for the row while the page is still loading.
      await page.goto('about:blank');
      await page.goto(service.url, { waitUntil: 'commit' });
      return paintedAfterStart(page, firstRow);
    });
  await check({ 'cached home visible after a cold start': 1500 }, cold);

  const message = (id: number) => ({
    type: 'chat.message',
    data: {
      msg_id: `burst${id}`,
      from_uid: 2,
      to_uid: 1,
      conversation_id: 'p_1_2',
      msg_type: 'text',
      content: { text: `第 ${id} 条` },
      created_at: new Date(Date.now() + id).toISOString(),
    },
  });
  // Whoever has touched the page has its sound ready.
  await page.getByRole('navigation').getByRole('button', { name: '澜朵' }).tap();
  await page.waitForTimeout(1000);
  // Counts on through the repeated tries of check: a second one sends 201 to 400, so its wait
  // can't end on a text from the first.
  let last = 0;
  await check({ 'blocked by 200 pushes at once': 100 }, async () => {
    const { sumMs } = await blockedDuring(page, async () => {
      for (let count = 0; count < 200; count++)
        void service.control('push', { uid: 1, packet: message(++last) });
      // Looking for a text as a test does would take the page's time.
      await page.waitForFunction(
        (text) => document.querySelector('[data-conversation=p_1_2]')!.textContent!.includes(text),
        `第 ${last} 条`,
      );
    });
    return sumMs;
  });

  await service.stop();
  await check({ 'the same start with the service stopped': 1500 }, cold);
});
