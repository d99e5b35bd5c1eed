/*
 * Checks that a private remark on a friend or a group stays with the person who wrote it. Each
 * test sets the remark through the service, starts recording the network traffic of the phones,
 * signs them in, and then passes messages on in many ways. At the end the recordings are searched
 * for the remark, both in what the others received and in what the writer's phone sent. Recording
 * has to begin before the sign-in, or the first data would be missed.
 */
import type { Page } from '@playwright/test';
import { expect, openSettings, signIn, test } from './app';

const note = '老赖别借钱';
const remark = '凑人数的群';
const group = '周末摄影课';

/** What a phone gets from the service, and what it tells it, as they pass over the network. */
function overhear(page: Page): { received: string[]; sent: string[] } {
  // The lists are handed out empty and filled as traffic passes. A caller that takes one of them
  // out of the object still sees it grow.
  const heard = { received: [] as string[], sent: [] as string[] };
  page.on('websocket', (socket) => {
    socket.on('framereceived', ({ payload }) => heard.received.push(String(payload)));
    socket.on('framesent', ({ payload }) => heard.sent.push(String(payload)));
  });
  page.on('request', (request) => {
    const path = new URL(request.url()).pathname;
    // The body is kept with the path, so a remark sent in a request is found as well as one in a
    // socket frame.
    if (path.startsWith('/api/')) heard.sent.push(`${path} ${request.postData() ?? ''}`);
  });
  page.on('response', (response) => {
    if (!new URL(response.url()).pathname.startsWith('/api/im/')) return;
    // Reading a body can fail, for instance when the page moves on. The empty handler keeps that
    // from surfacing as an unhandled rejection.
    void response.text().then(
      (text) => heard.received.push(text),
      () => {},
    );
  });
  return heard;
}

/**
 * Matches part of the text, so a message that quotes the words is found too.
 */
const rows = (page: Page, text: string) => page.locator('[data-message]', { hasText: text });
/** Where something was said first, and not quoted. */
const row = (page: Page, text: string) => rows(page, text).first();
/**
 * Covered pages stay in the document with buttons of the same names. Those under an aria-hidden
 * ancestor are left out, and the last of the rest is taken.
 */
const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).and(page.locator(':not([aria-hidden] *)')).last();

async function openChat(page: Page, title: string): Promise<void> {
  await page.getByTestId('home').getByText(title).first().click();
  await page.getByTestId('messages').waitFor();
}

async function choose(page: Page, message: string, action: string): Promise<void> {
  // The right click goes to the words themselves, matched in full, and opens the menu of the
  // message.
  await row(page, message).getByText(message, { exact: true }).last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: action }).click();
}

/**
 * The new text must not occur in an earlier message: the check at the end looks at the first row
 * containing it, and would find the wrong one.
 */
async function answer(page: Page, quoted: string, text: string): Promise<void> {
  await choose(page, quoted, '回复');
  await page.getByRole('textbox', { name: '输入消息' }).fill(text);
  await button(page, '发送').click();
  await expect(row(page, text)).toContainText(quoted);
}

async function pick(page: Page, title: string, name: string): Promise<void> {
  // Waits for the heading of the asking page, as the same name may stand on a button of the page
  // before it.
  await page.getByRole('heading', { name: title }).last().waitFor();
  await page.getByRole('button', { name }).last().click();
}

/** In the page that asks for the chats to forward to. */
async function sendOnTo(page: Page, name: string, done: string): Promise<void> {
  await pick(page, '转发到', name);
  // The number in the name makes sure that exactly one chat is chosen before anything is sent.
  await page.getByRole('button', { name: '完成(1)' }).click();
  await expect(page.getByText(done).last()).toBeVisible();
}

/**
 * The menu on the first message starts the selection, and from then on a plain click on a row adds
 * it.
 */
async function selectBoth(page: Page, first: string, second: string): Promise<void> {
  await choose(page, first, '多选');
  await row(page, second).click();
}

test('a note about a friend reaches nobody, however their words are passed on', async ({
  page,
  secondPhone,
  thirdPhone,
  service,
}) => {
  // Triples the time limit, as this one test walks through every way of passing words on.
  test.slow();
  await service.say('demo2', 1, '明天一定还你');
  const token = await service.tokenOf('demo1');
  // Set through the service and not on the page, so that the writer's own phone has no honest
  // reason to send the note.
  await service.call(token, '/api/im/friend/remark', { friend_id: 2, remark: note });
  const mine = overhear(page);
  const others = [secondPhone, thirdPhone].map(overhear);
  await Promise.all([
    signIn(page, service),
    signIn(secondPhone, service, 'demo2'),
    signIn(thirdPhone, service, 'demo3'),
  ]);
  await openChat(secondPhone, '林小满');
  await openChat(thirdPhone, '林小满');

  await openChat(page, note);
  await answer(page, '明天一定还你', '我记着呢');
  // Quotes the writer's own words, so that both directions are covered: a quote from the friend
  // and one from oneself.
  await answer(page, '我记着呢', '说话算话');
  // Each reads over a quote who it is to them.
  await expect(row(page, '我记着呢').getByText(`${note} `)).toBeVisible();
  await expect(row(page, '说话算话').getByText(/^我 /)).toBeVisible();
  await expect(row(secondPhone, '我记着呢').getByText(/^我 /)).toBeVisible();
  await expect(row(secondPhone, '说话算话').getByText(/^林小满 /)).toBeVisible();

  await selectBoth(page, '明天一定还你', '说话算话');
  await button(page, '收藏').click();
  await expect(page.getByText('已收藏')).toBeVisible();
  await button(page, '更多').click();
  await button(page, '聊天记录').click();
  // A chat record is put together from messages picked one by one, then sent to a third person,
  // who must read the friend's own name in it.
  for (const text of ['明天一定还你', '说话算话']) await row(page, text).click();
  await button(page, '发送').click();
  await sendOnTo(page, '苏晚晴', '已合并转发到 1 个聊天');
  await expect(rows(thirdPhone, '聊天记录').last()).toContainText('陈屿: 明天一定还你');

  await selectBoth(page, '明天一定还你', '说话算话');
  await button(page, '导出').click();
  await button(page, '导出聊天记录').click();
  await button(page, '下一步').click();
  await button(page, '完成').click();
  // The exported record is shared from its article, another path by which names could travel.
  await page.getByRole('article').getByRole('button', { name: '分享' }).click();
  await page.getByRole('button', { name: '澜朵好友' }).click();
  await sendOnTo(page, '苏晚晴', '已分享给好友');
  await button(page, '返回').click();
  await button(page, '返回').click();

  await openChat(page, '苏晚晴');
  await button(page, '更多').click();
  await button(page, '名片').click();
  // The writer finds the friend under the note, while the card that arrives has to say 陈屿.
  await pick(page, '选择联系人', note);
  await button(page, '完成(1)').click();
  await button(page, '发送').click();
  await expect(rows(thirdPhone, '个人名片').last()).toContainText('陈屿');
  await button(page, '更多').click();
  await button(page, '收藏').click();
  // The record saved near the start carries the friend's own name in its title even in the
  // writer's collection, so sending it on gives nothing away.
  await pick(page, '选择收藏', '陈屿与林小满的聊天记录');
  await button(page, '发送').click();
  await expect(row(thirdPhone, '林小满的聊天记录')).toBeVisible();
  await button(page, '返回').click();

  await page.getByRole('navigation').getByRole('button', { name: '通讯录' }).click();
  await page.getByTestId('home').locator('section').nth(1).getByRole('button', { name: note }).last().click();
  await button(page, '更多').click();
  await button(page, '把他推荐给朋友').click();
  await sendOnTo(page, '苏晚晴', '已发送推荐');
  await expect(row(thirdPhone, '向你推荐了好友')).toContainText('陈屿');
  await page.goBack();
  await page.goBack();

  await openSettings(page);
  await page.getByRole('button', { name: '群发助手' }).last().click();
  await button(page, '新建群发').click();
  await button(page, '聊天记录').click();
  // Here the record and the card go out through a broadcast, again picked by the note.
  await pick(page, '选择聊天', note);
  await page.getByRole('button', { name: '明天一定还你' }).click();
  await button(page, '确定(1)').click();
  await button(page, '名片').click();
  await pick(page, '选择名片', note);
  await button(page, '完成(1)').click();
  await button(page, '选择好友').click();
  await pick(page, '选择好友', '苏晚晴');
  await button(page, '完成(1)').click();
  await button(page, '发送(1)').click();
  await expect(page.getByRole('article').first()).toContainText('已全部发送');

  for (const { received } of others) {
    // Shows that the recording works at all. With an empty list the next check would pass without
    // proving anything.
    expect(received.some((text) => text.includes('明天一定还你'))).toBe(true);
    expect(received.filter((text) => text.includes(note))).toEqual([]);
  }
  expect(mine.sent.some((text) => text.includes('明天一定还你'))).toBe(true);
  // The note must not even leave the writer's phone, so the service isn't relied on to strip it.
  expect(mine.sent.filter((text) => text.includes(note))).toEqual([]);
});

test('a remark on a group stays with its writer', async ({ page, secondPhone, service }) => {
  const token = await service.tokenOf('demo1');
  const groups = (await service.call(token, '/api/im/group/list')) as { name: string; group_id: string }[];
  // The service addresses the conversation by the group's id with g_ in front, so the id is looked
  // up by the group's real name first.
  const { group_id } = groups.find(({ name }) => name === group)!;
  const pref = { conversation_id: `g_${group_id}`, group_remark: remark };
  await service.call(token, '/api/im/conversation/pref', pref);
  const mine = overhear(page);
  const { received } = overhear(secondPhone);
  await Promise.all([signIn(page, service), signIn(secondPhone, service, 'demo2')]);
  await openChat(secondPhone, '林小满');

  await openChat(page, remark);
  await answer(page, '不要修太多，真实最重要', '好的老师');
  await choose(page, '好的老师', '多选');
  // Part of the message is enough to find its row.
  await row(page, '不要修太多').click();
  await button(page, '收藏').click();
  await expect(page.getByText('已收藏')).toBeVisible();
  await button(page, '更多').click();
  await button(page, '聊天记录').click();
  for (const text of ['不要修太多', '好的老师']) await row(page, text).click();
  await button(page, '发送').click();
  await sendOnTo(page, '陈屿', '已合并转发到 1 个聊天');
  // The record is titled with the group's real name, though the writer sees the remark in its
  // place.
  await expect(rows(secondPhone, '聊天记录').last()).toContainText(group);

  // A member who is no friend is told where the two have met.
  await page.getByTestId('messages').getByRole('button', { name: '白老师', exact: true }).last().click();
  await button(page, '添加到通讯录').click();
  await expect(page.getByText('好友申请已发送')).toBeVisible();
  // The greeting is composed on the phone that knows the remark, so it is checked in what was
  // sent: exactly one request, naming the real group.
  expect(mine.sent.filter((text) => text.includes(`我是群聊 “ ${group} ” 的`))).toHaveLength(1);

  expect(received.filter((text) => text.includes(remark))).toEqual([]);
  expect(mine.sent.filter((text) => text.includes(remark))).toEqual([]);
});
