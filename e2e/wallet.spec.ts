import type { Page } from '@playwright/test';
import { expect, me, signIn, test } from './app';

const cardNo = '6228480123456789015';

/** A photo of a bank card. */
async function photoOf(page: Page, number: string): Promise<Buffer> {
  const bytes = await page.evaluate(async (text) => {
    const canvas = new OffscreenCanvas(1000, 630);
    const drawing = canvas.getContext('2d')!;
    drawing.fillStyle = '#a83c3c';
    drawing.fillRect(0, 0, 1000, 630);
    drawing.fillStyle = '#ffffff';
    drawing.font = '30px sans-serif';
    drawing.fillText('VALID THRU 12/29', 60, 470);
    drawing.font = '58px monospace';
    drawing.fillText(text, 60, 380);
    return [...new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())];
  }, number);
  return Buffer.from(bytes);
}

async function payWithPin(page: Page): Promise<void> {
  const sheet = page.getByRole('dialog');
  for (const digit of '123456') await sheet.getByRole('button', { name: digit, exact: true }).click();
}

const goBack = (page: Page) =>
  page
    .getByRole('button', { name: /^(返回|关闭)$/ })
    .last()
    .click();

test('a name is proved, a card added from its photo, money comes in and goes out, and every page agrees', async ({
  page,
  service,
}) => {
  await signIn(page, service, 'demo9');
  await me(page).click();
  await page.getByTestId('home').getByText('服务', { exact: true }).click();
  await page.getByRole('button', { name: '银行卡' }).click();
  await page.getByRole('button', { name: /添加银行卡/ }).click();
  await page.getByRole('button', { name: '去实名认证' }).click();
  await page.getByLabel('姓名').fill('何以棠');
  await page.getByLabel('身份证号').fill('110105 19900307 1239');
  await page.getByLabel('手机号').fill('\u202d+86 138 0000 0009\u202c');
  await page.getByRole('button', { name: '下一步' }).click();
  await page.getByLabel('银行卡号').fill(cardNo);
  await page.getByRole('button', { name: '下一步' }).click();
  await page.getByRole('button', { name: '开始人脸核验' }).click();
  await page.getByText('已完成实名认证').waitFor();
  await goBack(page);

  await page.getByRole('button', { name: '拍照识别卡号' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '从相册选择' }).click();
  const buffer = await photoOf(page, '6228 4801 2345 6789 015');
  await (await chooser).setFiles({ name: 'card.png', mimeType: 'image/png', buffer });
  await expect(page.getByLabel('卡号', { exact: true })).toHaveValue(cardNo, { timeout: 90_000 });
  await page.getByRole('button', { name: '添加', exact: true }).click();
  await expect(page.getByText('**** **** **** 9015')).toBeVisible();
  await goBack(page);

  await page.getByRole('button', { name: '零钱' }).click();
  await page.getByRole('button', { name: '充值' }).click();
  for (const key of ['8', '8', '.', '8', '7'])
    await page.getByRole('button', { name: key, exact: true }).click();
  await page.getByRole('button', { name: '充值', exact: true }).click();
  await payWithPin(page);
  await page.getByRole('button', { name: '收起二维码' }).click();
  const orderSn = (await page.getByText(/^订单号/).textContent())!.split(' ')[1];
  await service.control('paid', { order_sn: orderSn });
  await expect(page.getByText('充值完成')).toBeVisible();
  await page.getByRole('button', { name: '返回钱包' }).click();
  await expect(page.getByTestId('balance')).toHaveText('¥1088.87');

  await page.getByRole('button', { name: '提现' }).click();
  await page.getByText('农业银行 (9015)').waitFor();
  for (const key of ['5', '0', '.', '5']) await page.getByRole('button', { name: key, exact: true }).click();
  await expect(page.getByTestId('arrival')).toHaveText('¥48.98服务费 ¥1.52（3%）');
  await page.getByRole('button', { name: '确定' }).click();
  await payWithPin(page);
  await expect(page.getByText('实际到账 ¥48.98')).toBeVisible();
  await page.getByRole('button', { name: '返回钱包' }).click();
  await expect(page.getByTestId('balance')).toHaveText('¥1038.37');

  await page.getByRole('button', { name: '账单' }).click();
  await expect(page.getByText('支出 ¥50.50')).toBeVisible();
  await expect(page.getByText('收入 ¥1088.87')).toBeVisible();
  await page.getByRole('button', { name: '收支统计' }).click();
  await expect(page.getByTestId('total')).toHaveText('¥50.50');
  await page.getByRole('button', { name: '收入' }).last().click();
  await expect(page.getByTestId('total')).toHaveText('¥1088.87');

  // The notices are on the device.
  await page.reload();
  await expect(page.getByText('已支付¥50.50')).toBeVisible();
  await page.route('**/api/im/**', (route) => route.abort());
  await page.reload();
  await page.getByText('已支付¥50.50').click();
  await expect(page.getByText('零钱提现-到农业银行(9015)')).toBeVisible();
  await expect(page.getByText('¥88.87')).toBeVisible();
});

test('a balance that couldn’t be loaded comes with the link to the service', async ({ page, service }) => {
  await signIn(page, service);
  await me(page).click();
  await page.route('**/api/im/wallet/balance', (route) => route.abort());
  await page.getByTestId('home').getByText('服务', { exact: true }).click();
  const change = page.getByRole('button', { name: '零钱' });
  await expect(change).toHaveText('零钱');
  await page.unrouteAll();
  await service.control('drop', { uid: 1 });
  await expect(change).toHaveText('零钱¥1000.00');
});
