/*
 * Holds the gzip size of the scripts before the first picture to 150 kB, then prints, without a
 * limit, what is fetched from signing in until a chat shows messages.
 */
import { signIn, test } from '../e2e/app';
import { firstScriptsOf } from '../e2e/firstScripts';
import { report, scriptsFetchedDuring } from './measure';

test('the first load', async ({ page, service }) => {
  const { gzipBytes } = await firstScriptsOf(service.url);
  report('scripts that the first picture waits for', gzipBytes / 1000, 150, 'kB');
  const all = await scriptsFetchedDuring(page, async () => {
    await signIn(page, service);
    await page.getByTestId('home').getByText('陈屿').first().click();
    await page.locator('[data-message]').first().waitFor();
  });
  console.log(`${Math.round(all)} kB until a chat is open`);
});
