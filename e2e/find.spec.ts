/*
 * Checks finding a message, seeing who has read one, and clearing all chats, each against a local
 * service that is prepared before the page signs in. What a user sees is checked on the page. For
 * clearing, both sides of the conversation are also asked for directly from the service, since the
 * page shows just one of them.
 */
import type { Page } from '@playwright/test';
import { expect, me, signIn, test } from './app';

const messages = (page: Page) => page.getByTestId('messages').last();

test('an old message is found from the home and from its chat, which opens at it', async ({
  page,
  service,
}) => {
  // The tags are part of the text and have to appear as typed in the results. The message is sent
  // before the chat is filled with 300 others, so that it is an old one when searched for.
  await service.say('demo2', 1, '<b>钥匙</b>在花盆底下');
  await service.control('fill', { conversation_id: 'p_1_2', count: 300 });
  await signIn(page, service);
  await page.getByRole('button', { name: '搜索' }).first().click();
  // The typing below goes to whatever has the focus, so the search box must have it first.
  await expect(page.getByRole('searchbox')).toBeFocused();
  // Some phones zoom in on anything smaller.
  await page.evaluate(() => document.documentElement.style.setProperty('--vemo-text-scale', '0.85'));
  // A size that followed the scale would be 13.6px here, as 16 times 0.85.
  await expect(page.getByRole('searchbox')).toHaveCSS('font-size', '16px');
  await page.keyboard.type('钥匙');
  await page.keyboard.press('Enter');
  const found = page.getByRole('region', { name: '聊天记录' }).getByRole('button');
  await expect(found).toContainText('<b>钥匙</b>在花盆底下陈屿');
  await found.click();
  await expect(messages(page).getByText('钥匙')).toBeInViewport();

  await page.getByRole('button', { name: '聊天详情' }).click();
  await page.getByRole('button', { name: '查找聊天记录' }).click();
  await page.getByRole('searchbox').last().fill('花盆');
  await page.getByRole('button', { name: '在花盆底下' }).last().click();
  // Choosing a result must also close the chat's details, or the message would lie behind them.
  await expect(page.getByRole('button', { name: '查找聊天记录' })).toBeHidden();
  await expect(messages(page).getByText('钥匙')).toBeInViewport();
});

test('the author of a message sees who has read it', async ({ page, service }) => {
  const { token } = await service.logIn('demo1');
  const groups = (await service.call(token, '/api/im/group/list')) as { group_id: string; name: string }[];
  const { group_id } = groups.find(({ name }) => name === '云顶徒步小队')!;
  // Receipts are switched on before signing in and sending, so that the new message carries its
  // count of readers.
  await service.call(token, '/api/im/group/settings', { group_id, settings: { read_receipt: true } });
  await signIn(page, service);
  await page.getByTestId('home').getByText('云顶徒步小队').first().click();
  await page.getByRole('textbox', { name: '输入消息' }).fill('明天六点集合');
  await page.getByRole('button', { name: '发送', exact: true }).click();
  await messages(page).getByRole('button', { name: '0人已读' }).last().click();
  // Nobody else opens the chat during the test, so all six others are still unread.
  await expect(page.getByRole('tab')).toHaveText(['已读(0)', '未读(6)']);
  await expect(page.getByText('暂无已读成员')).toBeVisible();
  await page.getByRole('tab', { name: '未读' }).click();
  await expect(page.getByRole('tab', { name: '未读' })).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('tabpanel').getByRole('button', { name: '陈屿' }).click();
  await expect(page.getByRole('button', { name: '发消息' })).toBeVisible();
});

test('clearing all chats leaves those of the others as they are', async ({ page, service }) => {
  await service.say('demo2', 1, '只清我这边');
  await signIn(page, service);
  await me(page).click();
  await page.getByRole('button', { name: '设置' }).last().click();
  await page.getByRole('button', { name: '聊天记录管理' }).click();
  await expect(page.getByRole('button', { name: /只清我这边/ }).last()).toBeVisible();
  await page.getByRole('button', { name: '全部清空' }).click();
  // The button on the page and the one that confirms have the same name, so the click is limited
  // to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: '全部清空' }).click();
  await expect(page.getByText('已全部清空')).toBeVisible();
  await expect(page.getByText('暂无消息').last()).toBeVisible();

  const historyOf = async (username: string, peer: number) => {
    const path = `/api/im/message/history?peer_uid=${peer}&limit=30`;
    // The answer is turned into text so that both checks can look for a piece of it. An empty
    // history then reads "list":[] without spaces.
    return JSON.stringify(await service.call(await service.tokenOf(username), path));
  };
  expect(await historyOf('demo1', 2)).toContain('"list":[]');
  expect(await historyOf('demo2', 1)).toContain('只清我这边');
});
