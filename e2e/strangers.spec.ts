/*
 * Feeds the app content that the service itself would refuse, and checks that the home and the
 * chat still open and work. `spoilChats` alters the list of chats on its way to the page, while
 * `hear` pushes single messages over the live connection. The texts are made to be costly to lay
 * out, misleading to read or invisible.
 */
import type { Page } from '@playwright/test';
import { expect, type LocalService, signIn, test } from './app';

/**
 * One letter under 290,000 combining accents: a single character to the reader, but 290,001 units
 * in a string.
 */
const accents = `Z${'\u0301'.repeat(290_000)}`;
/**
 * Four units a face make 290,000 again, this time with 72,500 pictures to draw.
 */
const faces = '[微笑]'.repeat(72_500);

/** Lets the service's list of chats hold what it refuses by now: in earlier versions it may have taken it. */
async function spoilChats(page: Page): Promise<void> {
  await page.route('**/api/im/conversation/list', async (route) => {
    const reply = await (await route.fetch()).json();
    // Rows take turns: even ones preview the faces, odd ones the accents.
    for (const [at, row] of reply.data.entries()) {
      row.last_msg.preview = at % 2 ? accents : faces;
      // U+3164 counts as a letter but shows as blank, so a check for an empty name lets it
      // through. The test expects the number instead, as '用户9'.
      if (row.peer?.nickname === '苏晚晴')
        Object.assign(row, { title: '', peer: { id: 9, nickname: '\u3164' } });
    }
    await route.fulfill({ json: reply });
  });
}

/** Demo1 hears it from demo2, although the service would not have taken it. */
async function hear(service: LocalService, msg_id: string, msg_type: string, content: object): Promise<void> {
  const created_at = new Date().toISOString();
  const chat = { conversation_id: 'p_1_2', chat_type: 'private', from_uid: 2, to_uid: 1, status: 'sent' };
  const data = { ...chat, msg_id, msg_type, content, created_at };
  await service.control('push', { uid: 1, packet: { type: 'chat.message', data } });
}

test('whatever strangers send, the home and the chat open and can be used', async ({ page, service }) => {
  // Triples the time limit, since these texts take long to handle.
  test.slow();
  // Set before signing in, so that the first list the home asks for is spoilt already.
  await spoilChats(page);
  await signIn(page, service);
  const home = page.getByTestId('home');
  await expect(home.getByText('用户9', { exact: true })).toBeVisible();
  await home.getByText('陈屿', { exact: true }).first().click();
  const messages = page.getByTestId('messages');
  await messages.waitFor();

  await hear(service, 'accents', 'text', { text: accents });
  // U+202E turns the direction of what follows: shown as it is, the name would read holidayexe.png
  // and hide a program. The page has to leave the mark out.
  await hear(service, 'file', 'file', { name: 'holiday\u202egnp.exe', size: 5 });
  await hear(service, 'record', 'chat_history', {
    title: '很长的聊天记录',
    items: Array.from({ length: 95_000 }, (_, at) => ({ from_name: '甲', content: { text: `第${at}条` } })),
  });
  await expect(messages.getByText('holidaygnp.exe')).toBeVisible();
  await messages.getByText('很长的聊天记录').click();
  await expect(page.getByRole('article').getByText('第0条', { exact: true })).toBeVisible();
  // Of 95,000 entries just those near the view may be in the page; building them all would freeze
  // it.
  expect(await page.getByRole('article').count()).toBeLessThan(50);
  // The pages below keep their own back buttons, so the last one belongs to the page on top.
  await page.getByRole('button', { name: '返回' }).last().click();

  await hear(service, 'faces', 'text', { text: faces });
  await messages.getByRole('button', { name: '查看全文' }).click();
  await expect(page.getByRole('heading', { name: '全文' })).toBeVisible();
  await expect(page.getByRole('img', { name: '[微笑]' }).last()).toBeVisible();
  await page.getByRole('button', { name: '返回' }).last().click();
  await page.getByRole('textbox', { name: '输入消息' }).fill('还能写');
  await page.getByTestId('chat').getByRole('button', { name: '发送', exact: true }).click();
  await expect(messages.getByText('还能写')).toBeVisible();

  // From here on the device has it all as well.
  await page.reload();
  await home.getByText('陈屿', { exact: true }).first().click();
  await expect(messages.getByText('还能写')).toBeVisible();
});
