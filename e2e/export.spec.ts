/*
 * Takes one chat through its exports as PDF, as Word and as a record behind a password, and then
 * shares two of them with a friend. The messages are sent through the service before the first
 * phone signs in, and exportLast() has to start from the open chat each time and ends on the list
 * of exports. A second phone signed in as the friend finally opens what has arrived.
 */
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './app';
import { atRest } from './waits';

const samples = '/api/static/samples';
const inner = {
  title: '里面的记录',
  source_chat_type: 'private',
  items: [{ from_uid: 3, from_name: '苏晚晴', msg_type: 'text', content: { text: '最里面的话' } }],
};

/** Exports the last messages of the chat on the screen, under a new title, and waits for the list of exports. */
async function exportLast(page: Page, format: string, title: string, password?: string): Promise<void> {
  const messages = page.locator('[data-message]');
  // On a page that still moves, a second try to click would scroll the message to the end of the list.
  await atRest(page);
  // The selection begins at this message and is then stretched with "选到这里", so the greeting has to
  // be the first of the messages to export.
  await messages.filter({ hasText: '早上好' }).getByText('早上好').click({ button: 'right' });
  await page.getByRole('dialog').getByRole('menuitem', { name: '多选' }).click();
  await page.getByRole('button', { name: '选到这里' }).last().click();
  await page.getByRole('button', { name: '导出', exact: true }).click();
  await page.getByRole('button', { name: format }).click();
  await page.getByRole('button', { name: '下一步' }).click();
  await page.getByLabel('标题:').fill(title);
  // Without a password the box stays unchecked, and the export can be opened and shared without
  // being asked for one.
  if (password) {
    await page.getByLabel('设置密码').check();
    await page.getByPlaceholder('请输入密码').fill(password);
  }
  await page.getByRole('button', { name: '完成', exact: true }).click();
  await expect(page.getByRole('heading', { name: '导出记录' })).toBeVisible();
}

async function enterPassword(page: Page, password: string): Promise<void> {
  await page.getByPlaceholder('访问密码').fill(password);
  await page.getByRole('button', { name: '确定' }).click();
}

test('a chat is exported in all forms, kept behind a password, and read by a friend', async ({
  page,
  secondPhone,
  service,
}) => {
  const token = await service.tokenOf('demo2');
  // Each message is awaited before the next is sent, which keeps their order and leaves the
  // greeting first, where exportLast() begins to select.
  for (const [msg_type, content] of [
    ['text', { text: '早上好[微笑]😀' }],
    ['image', { url: `${samples}/cat.jpg`, width: 960, height: 960 }],
    ['chat_history', inner],
  ])
    await service.call(token, '/api/im/chat/send', { to_uid: 1, msg_type, content });
  await signIn(page, service);
  await page.getByTestId('home').getByText('陈屿').first().click();
  const cards = page.getByRole('article');
  const card = (title: string) => cards.filter({ hasText: title });
  const back = page.getByRole('button', { name: '返回' }).last();

  await exportLast(page, '导出 PDF', '文档一');
  await card('文档一').getByText('文档一').click();
  await expect(page.getByText(/^PDF · \d/)).toBeVisible();
  // The wait is set up before the click, since the new page could otherwise open before anything
  // listens for it. The download below is handled in the same way.
  const opening = page.context().waitForEvent('page');
  await page.getByRole('button', { name: '打开文件' }).click();
  await (await opening).close();
  // The first step back leaves the document for the list, the second leaves the list for the chat
  // that the next export needs. After the Word export one step is enough, as the download does not
  // leave the list.
  await back.click();
  await back.click();

  await exportLast(page, '导出 Word', '文档二');
  const downloading = page.waitForEvent('download');
  await card('文档二').getByRole('button', { name: '更多' }).click();
  await page.getByRole('button', { name: '下载到本地' }).click();
  expect((await downloading).suggestedFilename()).toBe('文档二.docx');
  await back.click();

  await exportLast(page, '导出聊天记录', '秘密', '春天');
  await expect(cards).toHaveCount(3);
  await card('秘密').getByText('秘密').click();
  // A wrong password must be refused before the right one is tried. Sharing asks for the password
  // again, and there the right one leads on to the choice of friends.
  await enterPassword(page, '夏天');
  await expect(page.getByText('密码错误')).toBeVisible();
  await card('秘密').getByRole('button', { name: '分享' }).click();
  await enterPassword(page, '春天');
  await page.getByRole('button', { name: '澜朵好友' }).click();
  await page.getByRole('button', { name: '苏晚晴' }).last().click();
  await page.getByRole('button', { name: '完成(1)' }).click();
  await expect(page.getByText('已分享给好友')).toBeVisible();
  // This document has no password, so the choice of where to share it follows at once.
  await card('文档二').getByRole('button', { name: '分享' }).click();
  await page.getByRole('button', { name: '澜朵好友' }).click();
  await page.getByRole('button', { name: '苏晚晴' }).last().click();
  await page.getByRole('button', { name: '完成(1)' }).click();

  await signIn(secondPhone, service, 'demo3');
  await secondPhone.getByTestId('home').getByText('林小满').first().click();
  await expect(secondPhone.locator('[data-message]').getByText('文档二.docx')).toBeVisible();
  // The friend enters no password here: the shared record opens directly, and so does the record
  // nested in it.
  await secondPhone.locator('[data-message]').getByText('秘密').click();
  await expect(secondPhone.getByText('早上好').last()).toBeVisible();
  await secondPhone.getByRole('article').getByRole('button', { name: inner.title }).click();
  await expect(secondPhone.getByText('最里面的话', { exact: true })).toBeVisible();
});
