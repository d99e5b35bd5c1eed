/*
 * Sends a place from one signed-in phone to a second one and follows it through picker, message
 * card, map page and navigation. The map sits in a frame of its own, reached through `mapOf`,
 * while the list of places belongs to the page around it. The name read from the chosen row ties
 * both halves together: the second phone finds the chat, the card and the popup's heading by it.
 */
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './app';

const mapOf = (page: Page) => page.frameLocator('iframe[title="地图"]');
const cards = (page: Page, name: string) => page.locator('[data-message]').filter({ hasText: name });

test('a place goes from one phone to another, which opens it on the map', async ({
  page,
  context,
  secondPhone,
  service,
}) => {
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ latitude: 30.2591, longitude: 120.1412 });
  await signIn(page, service, 'demo1');
  await page.getByTestId('home').getByText('陈屿').first().click();
  await page.getByRole('button', { name: '更多' }).last().click();
  await page.getByRole('button', { name: '位置', exact: true }).click();
  const places = page.getByRole('listitem').getByRole('button');
  await expect(places.first()).toContainText('湖畔人家');
  // Until then the frame may still be the empty one that comes before the map's.
  await expect(mapOf(page).locator('.leaflet-tile-loaded').first()).toBeVisible();
  // A frame cut off from its page's origin reports the string 'null'; with the app's own origin
  // its scripts could reach the session.
  const origin = await mapOf(page)
    .locator('body')
    .evaluate(() => self.origin);
  expect(origin, 'the map runs apart from the session').toBe('null');

  // The map is drawn away under the pin, and the list follows. It begins at its top, where the chosen place stands.
  await places.last().scrollIntoViewIfNeeded();
  await page.mouse.move(250, 250);
  await page.mouse.down();
  // The eight steps give the map a run of mouse moves, as in a real drag, in place of one jump of
  // 150 pixels each way.
  await page.mouse.move(100, 100, { steps: 8 });
  await page.mouse.up();
  await expect(places.first()).not.toContainText('湖畔人家');
  await expect(places.first()).toBeInViewport();
  const chosen = places.nth(2);
  // Read before sending, because the picker with its rows is gone afterwards.
  const name = (await chosen.locator('span span').first().textContent())!;
  await chosen.click();
  await expect(chosen).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: '发送', exact: true }).click();
  await expect(cards(page, name)).toBeVisible();

  // This phone gets no key, and so the plain map.
  await secondPhone.route('**/api/im/map/status', (route) =>
    route.fulfill({ json: { code: 200, msg: '', data: { enabled: false } } }),
  );
  await signIn(secondPhone, service, 'demo2');
  await secondPhone.getByTestId('home').getByText(`[位置]${name}`).click();
  const card = cards(secondPhone, name);
  // A picture that is still loading or has failed has a natural width of 0, so anything above
  // proves that the map image was really drawn.
  await expect
    .poll(() =>
      card
        .locator('img[src*="/api/maps/"]')
        .first()
        .evaluate((img: HTMLImageElement) => img.naturalWidth),
    )
    .toBeGreaterThan(0);
  await card.getByText(name).click();
  await expect(secondPhone.getByRole('heading', { name: '位置' })).toBeVisible();
  await expect(mapOf(secondPhone).locator('.leaflet-tile-loaded').first()).toBeVisible();
  // The popup is awaited before the tap that opens it, or it could be missed.
  const opened = secondPhone.waitForEvent('popup');
  await secondPhone.getByRole('button', { name: '导航' }).click();
  await expect((await opened).getByRole('heading', { name })).toBeVisible();
});
