import { signIn, test } from '../e2e/app';
import { codeFetchedDuring, report } from './measure';

test('the first load', async ({ page, secondPhone, service }) => {
  const first = await codeFetchedDuring(secondPhone, async () => {
    await secondPhone.goto(service.url);
  });
  report('code that the first picture waits for', first, 150, 'kB');
  const all = await codeFetchedDuring(page, async () => {
    await signIn(page, service);
    await page.getByTestId('home').getByText('陈屿').first().click();
    await page.locator('[data-message]').first().waitFor();
  });
  console.log(`${Math.round(all)} kB until a chat is open`);
});
