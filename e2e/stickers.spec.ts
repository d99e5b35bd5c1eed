/*
 * Follows a sticker from a picture in a chat to the panel, through the page that manages stickers,
 * and back into the chat as a message. The counts tie the steps together: one sticker after the
 * first addition, one again after another was added and deleted, and one more picture in the chat
 * at the end.
 */
import { expect, signIn, test } from './app';

const picture = 'devserver/static/parley_emoji/face/微笑.png';

test('pictures become stickers, are sent and deleted', async ({ page, service }) => {
  await signIn(page, service);
  await page.getByTestId('home').getByText('陈屿').first().click();
  const pictures = page.locator('[data-message]').getByAltText('图片');
  await pictures.last().waitFor();
  const before = await pictures.count();
  await pictures.last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: '添加表情' }).click();
  await expect(page.getByText('已添加表情')).toBeVisible();

  await page.getByRole('button', { name: '表情', exact: true }).click();
  await page.getByRole('tab', { name: '我的表情' }).click();
  // The digit keeps out the button that opens the panel, which is called just '表情'.
  const inPanel = page.getByRole('button', { name: /^表情 \d/ });
  await expect(inPanel).toHaveCount(1);
  await page.getByRole('button', { name: '添加管理' }).click();
  await page.getByRole('heading', { name: '我的表情' }).waitFor();
  // The same file is chosen twice: it is added the first time and recognised the second, so the
  // order of the answers matters.
  for (const answer of ['已添加表情', '该表情已在列表中']) {
    const chooser = page.waitForEvent('filechooser');
    // The panel below has one as well, which can still be seen while the page slides in.
    await page.getByRole('button', { name: '添加管理' }).last().click();
    await (await chooser).setFiles(picture);
    await expect(page.getByText(answer)).toBeVisible();
  }
  await page.getByRole('button', { name: '整理' }).click();
  await page.getByRole('button', { name: '删除表情 2' }).click();
  await expect(page.getByText('已删除')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).click();

  await expect(inPanel).toHaveCount(1);
  await inPanel.click();
  await expect(pictures).toHaveCount(before + 1);
});
