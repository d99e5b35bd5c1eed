/*
 * Sends two texts and a file while the browser is offline, closes the page, and lets a second page
 * of the same browser context finish the job. The context's storage is the only thing the two
 * pages share, so whatever arrives was kept there. The result is checked twice: in the sender's
 * chat, and in the history the receiver gets from the service.
 */
import { readFile } from 'node:fs/promises';
import { expect, signIn, test } from './app';

test('texts and a file sent offline arrive once, the texts in order, though the page was killed', async ({
  page,
  service,
}) => {
  const texts = ['隧道里写的', '还是隧道里'];
  const openChat = async (on = page) => {
    await on.getByTestId('home').getByText('陈屿').first().click();
    await on.getByTestId('chat').waitFor();
  };
  await signIn(page, service);
  await openChat();
  const context = page.context();
  await context.setOffline(true);
  // Being offline may leave an open socket standing, so the service is told to cut the links of
  // this user too.
  await service.control('drop', { uid: 1 });
  await expect(page.getByText('连接中…')).toBeVisible();
  for (const text of texts) {
    await page.getByRole('textbox', { name: '输入消息' }).fill(text);
    await page.getByRole('button', { name: '发送', exact: true }).click();
    await expect(page.locator('[data-message]', { hasText: text })).toContainText('发送中');
  }
  await page.getByRole('button', { name: '更多', exact: true }).click();
  // Listening starts before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '文件', exact: true }).click();
  await (await chooser).setFiles('devserver/static/samples/plan.pdf');
  await expect(page.locator('[data-message]', { hasText: 'plan.pdf' })).toBeVisible();
  // The page goes without running its unload handlers, so it gets no chance to save anything at
  // the last moment.
  await page.close({ runBeforeUnload: false });

  await context.setOffline(false);
  const next = await context.newPage();
  await next.goto(service.url);
  await openChat(next);
  for (const text of [...texts, 'plan.pdf']) {
    const row = next.locator('[data-message]', { hasText: text });
    await expect(row).toContainText('已发送');
    // Checked after 已发送, when a second copy from a repeated sending would show up.
    await expect(row).toHaveCount(1);
  }

  const history = await service.call(
    await service.tokenOf('demo2'),
    '/api/im/message/history?peer_uid=1&limit=30',
  );
  const { list } = history as { list: { content: { text?: string; name?: string; url?: string } }[] };
  const documents = list.filter(({ content }) => content.name === 'plan.pdf');
  expect(documents).toHaveLength(1);
  // Resolves a relative address against the service and leaves an absolute one as it is.
  const received = await fetch(new URL(documents[0]!.content.url!, service.url));
  const sent = await readFile('devserver/static/samples/plan.pdf');
  expect(Buffer.from(await received.arrayBuffer())).toEqual(sent);
  // Both texts contain 隧道, so this comparison catches a lost one, a doubled one and a wrong order.
  expect(list.map(({ content }) => content.text ?? '').filter((text) => text.includes('隧道'))).toEqual(
    texts,
  );
});
