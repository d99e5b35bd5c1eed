import { encode } from 'uqr';
import { expect, signIn, test } from './app';

interface Ticket {
  secret: string;
  qr_code: string;
}

/** The code as a computer shows it. */
function drawCode(text: string): string {
  const dark = encode(text, { border: 2 }).data.flatMap((row, y) =>
    row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1Z` : [])),
  );
  const size = encode(text, { border: 2 }).size;
  return `<svg width="300" viewBox="0 0 ${size} ${size}"><path d="${dark.join('')}"/></svg>`;
}

test('a phone signs a computer in by its code, and out again', async ({ page, secondPhone, service }) => {
  const { secret, qr_code } = (await service.call('', '/api/login/pcTicket', {
    device_name: '书房的电脑',
  })) as Ticket;
  await secondPhone.setContent(drawCode(qr_code));
  const picture = await secondPhone.locator('svg').screenshot();

  await signIn(page, service);
  await page.getByTestId('home').getByRole('button', { name: '添加', exact: true }).tap();
  await page.getByText('扫一扫', { exact: true }).tap();
  // Browsers refuse a file chooser while they still ask whether the page may use the camera.
  await expect(async () => {
    const chooser = page.waitForEvent('filechooser', { timeout: 3000 });
    await page.getByRole('button', { name: '相册' }).click();
    await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer: picture });
  }).toPass();
  await expect(page.getByRole('heading', { name: '在“书房的电脑”上登录澜朵？' })).toBeVisible();
  await page.getByRole('button', { name: '登录', exact: true }).tap();
  await expect(page.getByTestId('scanner')).toHaveCount(0);
  const { token } = (await service.call('', '/api/login/pcResult', { secret })) as { token: string };
  await service.call(token, '/api/user/info');

  await page.getByText('已登录Windows电脑').tap();
  await page.getByRole('button', { name: '退出电脑登录' }).tap();
  await page.getByRole('button', { name: '退出', exact: true }).tap();
  await expect(page.getByText('已登录Windows电脑')).toHaveCount(0);
  await expect(service.call(token, '/api/user/info')).rejects.toThrow('已在手机上退出电脑登录');
});
