/*
 * Drives the chat in a real browser against a local service and checks what becomes of messages
 * that cannot leave at once: refused for size or content, stopped by a cut link, or left behind by
 * a closed tab. The helpers act on the page as a person would, while `received` asks the service
 * what a friend got, so a test can compare both ends. Faults are set through `service.control`
 * before the steps that are to meet them, and replaced by a later rule for the same path.
 */
import { truncate, writeFile } from 'node:fs/promises';
import type { FileChooser, Page } from '@playwright/test';
import { expect, type LocalService, signIn, test } from './app';

const sample = (name: string) => `devserver/static/samples/${name}`;
/**
 * The exact match matters: '发送' is also part of '发送(1)' and '重新发送', and a loose match would find
 * those buttons too.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const rows = (page: Page) => page.getByTestId('messages').locator('[data-message]');

async function openChat(page: Page, name: string): Promise<void> {
  await page.getByTestId('home').getByText(name).first().click();
  await page.getByTestId('messages').waitFor();
}

async function say(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: '输入消息' }).fill(text);
  await button(page, '发送').click();
}

async function choose(page: Page, tool: string, file: Parameters<FileChooser['setFiles']>[0]): Promise<void> {
  await button(page, '更多').click();
  // Listening starts before the click that opens the chooser; a wait begun afterwards could miss
  // the event.
  const chooser = page.waitForEvent('filechooser');
  await button(page, tool).click();
  await (await chooser).setFiles(file);
  // Pictures pass through one more page, whose button counts the selection. Other files need no
  // further tap here.
  if (tool === '相册') await button(page, '发送(1)').first().click();
}

async function sendCard(page: Page, name: string): Promise<void> {
  await button(page, '更多').click();
  await button(page, '名片').click();
  await page.getByPlaceholder('搜索').fill(name);
  await page.getByRole('button', { name, pressed: false }).click();
  await button(page, '完成(1)').click();
  const question = page.getByRole('dialog', { name: '发送名片' });
  await question.getByRole('button', { name: '发送' }).click();
  // The next step may tap the chat below, so the dialog has to be gone first.
  await question.waitFor({ state: 'detached' });
}

/** What a friend has got from demo1 since the sample data, by kind. */
async function received(service: LocalService, username: string): Promise<string[]> {
  const token = await service.tokenOf(username);
  // Demo1 is user 1, hence `peer_uid=1`. Thirty entries are asked for at most, so a test that
  // sends more could not count them all here.
  const { list } = (await service.call(token, '/api/im/message/history?peer_uid=1&limit=30')) as {
    list: { msg_type: string; client_msg_id: string | null }[];
  };
  // Just ids that begin with `c_` count. An entry whose id is null gives undefined in the filter
  // and drops out.
  return list.filter(({ client_msg_id }) => client_msg_id?.startsWith('c_')).map(({ msg_type }) => msg_type);
}

/** As a phone does that runs out of room. */
async function loseFile(page: Page, name: string): Promise<void> {
  // The function runs inside the page and cannot see the variables of the test, so the name is
  // handed over as an argument.
  await page.evaluate(async (name) => {
    const opening = indexedDB.open('files', 1);
    // The handler is attached in the same task that called `open`, so the event cannot have fired
    // before it is there.
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const changes = opening.result.transaction('files', 'readwrite');
    const cursors = changes.objectStore('files').openCursor();
    // This runs again after each `continue`, until the cursor is null and the walk ends. The
    // deletion has to come before `continue`, because a cursor that is moving on refuses to
    // delete.
    cursors.onsuccess = () => {
      const cursor = cursors.result;
      if (cursor?.value.name === name) cursor.delete();
      cursor?.continue();
    };
    // Waiting for the transaction, not for the single requests, makes sure the deletion is stored
    // before the caller closes the page.
    await new Promise((resolve) => {
      changes.oncomplete = resolve;
    });
    opening.result.close();
  }, name);
}

test('what can’t be sent says why, and holds up nothing', async ({ page, service }, info) => {
  const giant = info.outputPath('giant.zip');
  await writeFile(giant, '');
  // Stretches the empty file to 230 MiB without writing its bytes.
  await truncate(giant, 230 * 1024 * 1024);
  await signIn(page, service);
  await openChat(page, '陈屿');
  const paths = ['/ws', '/api/upload/file', '/api/upload/image'];
  // The high count keeps the rule in force through repeated attempts, for as long as this page
  // lives.
  for (const path of paths) await service.control('rule', { path, cut: true, times: 1000 });
  // The rule on `/ws` meets new connections; the one already open has to be ended separately.
  await service.control('drop', { uid: 1 });
  await choose(page, '文件', giant);
  await choose(page, '文件', { name: 'lost.pdf', mimeType: 'application/pdf', buffer: Buffer.from('lost') });
  await choose(page, '相册', sample('cat.jpg'));
  // Each of these characters takes three bytes in UTF-8, so the text comes to 1,080,000 bytes. It
  // waits like the others now and is refused as too long once the service can be reached.
  await say(page, '字'.repeat(360_000));
  // Four messages were written, but the giant one fails on the device without any link. That
  // leaves lost.pdf, the picture and the long text.
  await expect(rows(page).filter({ hasText: '发送中' })).toHaveCount(3);
  await expect(rows(page).filter({ hasText: 'giant.zip' })).toContainText('文件过大');
  // The message stays in the queue while its file vanishes, so the next page finds an entry it can
  // no longer upload.
  await loseFile(page, 'lost.pdf');
  await page.close();

  for (const path of paths) await service.control('rule', { path });
  // One picture is expected to meet this refusal: cat.jpg, which has been waiting since before
  // city.jpg was chosen.
  await service.control('rule', { path: '/api/upload/image', code: 400, msg: '图片未通过审核' });
  const next = await page.context().newPage();
  await next.goto(service.url);
  // The first name is the chat, the second the person whose card is sent there, so each friend
  // gets the card of the other.
  for (const [name, person] of [
    ['陈屿', '苏晚晴'],
    ['苏晚晴', '陈屿'],
  ] as const) {
    await openChat(next, name);
    await say(next, '第一句');
    await choose(next, '文件', sample('plan.pdf'));
    await choose(next, '相册', sample('city.jpg'));
    await sendCard(next, person);
    await say(next, '第二句');
    await button(next, '返回').click();
  }
  // The kinds are compared sorted, as uploads may let a later text arrive first. The two texts are
  // '第一句' and '第二句'; nothing of the four stuck messages may be among them.
  const kinds = ['file', 'image', 'text', 'text', 'user_card'];
  await expect.poll(async () => (await received(service, 'demo2')).toSorted()).toEqual(kinds);
  await expect.poll(async () => (await received(service, 'demo3')).toSorted()).toEqual(kinds);

  await openChat(next, '陈屿');
  for (const reason of ['文件过大', '文件不存在，请重新选择', '图片未通过审核', '消息内容过长'])
    await expect(rows(next).filter({ hasText: reason })).toHaveCount(1);
  await rows(next).filter({ hasText: '图片未通过审核' }).getByRole('button', { name: '重新发送' }).click();
  // The picture sent again adds one to the list: file, image, then image, text, text and user_card
  // from the slice.
  await expect
    .poll(async () => (await received(service, 'demo2')).toSorted())
    .toEqual(['file', 'image', ...kinds.slice(1)]);
  await rows(next).filter({ hasText: 'giant.zip' }).getByText('giant.zip').click({ button: 'right' });
  await next.getByRole('menuitem', { name: '删除' }).click();
  await expect(rows(next).filter({ hasText: 'giant.zip' })).toHaveCount(0);
});

test('a browser hears why the service refuses a large body', async ({ page, service }) => {
  await page.goto(service.url);
  // Five megabytes are too much for a chat message but not for an upload, which gets past the size
  // check and is refused for another reason. The limit thus depends on the path.
  for (const [path, megabytes, code] of [
    ['/api/im/chat/send', 5, 413],
    ['/api/upload/file', 230, 413],
    ['/api/upload/file', 5, 332],
  ] as const) {
    // Runs in the page, where the relative paths resolve against the service. The answer must be
    // readable as JSON: if the connection broke while the body was still being sent, `fetch` would
    // reject and the test fail.
    const ask = async ([path, megabytes]: readonly [string, number]) => {
      const body = new Blob([new Uint8Array(megabytes * 1_000_000)]);
      return (await fetch(path, { method: 'POST', body })).json();
    };
    expect(await page.evaluate(ask, [path, megabytes] as const)).toMatchObject({ code });
  }
});

test('what a closed tab left is sent by the other, but not what was deleted there', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  const other = await page.context().newPage();
  await other.goto(service.url);
  await openChat(other, '陈屿');
  await service.control('rule', { path: '/ws', cut: true, times: 1000 });
  await service.control('drop', { uid: 1 });
  for (const text of ['留下的', '删掉的']) {
    await say(page, text);
    // The message was written in the first tab, so seeing it here shows that both tabs share the
    // queue before one of them closes.
    await expect(rows(other).filter({ hasText: text })).toContainText('发送中');
  }
  await rows(other).getByText('删掉的').click({ button: 'right' });
  await other.getByRole('menuitem', { name: '删除' }).click();
  // The deletion has to reach the tab that wrote the message before that tab closes.
  await expect(rows(page).filter({ hasText: '删掉的' })).toHaveCount(0);
  await page.close();
  await service.control('rule', { path: '/ws' });
  await expect(rows(other).filter({ hasText: '留下的' })).toContainText('已发送');
  // Exactly one text: the deleted one was not sent, and the other was not sent by both tabs.
  await expect.poll(() => received(service, 'demo2')).toEqual(['text']);
});

test('three quick taps on the empty field leave it ready for typing', async ({ page, service }) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  const field = page.getByRole('textbox', { name: '输入消息' });
  // Three clicks select a whole paragraph, and an empty field has no text to select; typing must
  // still land inside it.
  await field.click({ clickCount: 3 });
  await page.keyboard.type('ab');
  await expect(field).toHaveText('ab');
});
