import { signIn, test } from '../e2e/app';
import { codeFetchedDuring, report } from './measure';

test('the first load', async ({ page, service }) => {
  const home = await codeFetchedDuring(page, () => signIn(page, service));
  report('code fetched until the home stands', home, 150, 'kB');
  const chat = await codeFetchedDuring(page, async () => {
    await page.getByTestId('home').getByText('陈屿').first().click();
    await page.locator('[data-message]').first().waitFor();
  });
  console.log(`and ${Math.round(chat)} kB more until a chat does`);
});
