import { signIn, test } from '../e2e/app';
import { blockedDuring, medianOf, paintedAfterStart, report, throttle } from './measure';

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
      await page.goto('about:blank');
      await page.goto(service.url, { waitUntil: 'commit' });
      return paintedAfterStart(page, firstRow);
    });
  report('cached home visible after a cold start', await cold(), 1500);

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
  const { sumMs } = await blockedDuring(page, async () => {
    for (let id = 0; id < 200; id++) void service.control('push', { uid: 1, packet: message(id) });
    // Looking for a text as a test does would take the page's time.
    await page.waitForFunction(() =>
      document.querySelector('[data-conversation=p_1_2]')!.textContent!.includes('第 199 条'),
    );
  });
  report('blocked by 200 pushes at once', sumMs, 100);

  await service.stop();
  report('the same start with the service stopped', await cold(), 1500);
});
