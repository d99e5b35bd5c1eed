/*
 * Measures how fast the settings of a group of a thousand open on a throttled page. The same
 * button gives two figures: the median time until the page is painted, then the median of the
 * longest task while it settles. Each run goes back to the chat, where the next one needs the
 * button.
 */
import { signIn, test } from '../e2e/app';
import { blockedDuring, check, medianOf, throttle, usualOpening } from './measure';

test('a group of a thousand', async ({ page, service }) => {
  const token = await service.tokenOf('demo1');
  const groups = (await service.call(token, '/api/im/group/list')) as { name: string; group_id: string }[];
  const { group_id } = groups.find(({ name }) => name === '周末摄影课')!;
  // Asks for 982, after which the title awaited below has to read exactly 1000.
  await service.control('crowd', { count: 1000 - 18, group_id });
  await signIn(page, service);
  await page.getByTestId('home').getByText('周末摄影课').first().click();
  await page.getByText('周末摄影课(1000)').waitFor();
  await throttle(page);
  await page.waitForTimeout(3000);

  const entry = page.getByRole('button', { name: '群设置' });
  await check({ "the group's page painted after the tap": 200 }, () =>
    usualOpening(page, entry, '[aria-label="添加成员"]'),
  );
  const holdUp = async () => {
    const { longestMs } = await blockedDuring(page, async () => {
      await entry.tap();
      await page.waitForTimeout(3000);
    });
    await page.goBack();
    await page.waitForTimeout(700);
    return longestMs;
  };
  await check({ 'the longest hold-up while it opens and hears from the service': 100 }, () =>
    medianOf(3, holdUp),
  );
});
