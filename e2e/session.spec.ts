/*
 * Checks that the list of chats and the session keep up with the service when the link drops, a
 * token is refused, or the account changes here, in another tab or on another phone. The tests let
 * other users speak through `service.say`, cause trouble through `service.control`, and then read
 * the rows of the home page.
 */
import { expect, logIn, openAccounts, signIn, signOut, test } from './app';
import { holdBack } from './waits';

/**
 * A selector, not a locator, so that it serves every page of a test. It matches text anywhere in a
 * row, the preview included.
 */
const row = (title: string) => `[data-testid=home] [data-conversation]:has-text("${title}")`;

test('a message moves its row at once, and one missed while the link was cut follows', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await service.say('demo6', 1, '钓鱼去不去？');
  await expect(page.locator(row('江川'))).toContainText('钓鱼去不去？');

  // The list of chats fails from before the link is dropped, so the missed message cannot reach
  // its row by a fresh load of that list.
  await service.control('rule', { path: '/api/im/conversation/list', times: 20, code: 500, msg: '忙' });
  await service.control('drop', { uid: 1 });
  await service.say('demo6', 1, '不回我就自己去了');
  await expect(page.locator(row('江川'))).toContainText('不回我就自己去了');
});

test('messages missed while the app was closed count once', async ({ page, service }) => {
  await signIn(page, service);
  // Leaves the app, and with it its connection, but keeps what the browser has stored, so the
  // later visit is still signed in.
  await page.goto('about:blank');
  for (const text of ['在吗', '在吗？', '醒醒']) await service.say('demo6', 1, text);
  await page.goto(service.url);
  await expect(page.locator(row('江川'))).toContainText('醒醒');
  // An exact match keeps the count from being found inside a time or a longer number.
  const unread = (count: string) => page.locator(row('江川')).getByText(count, { exact: true });
  await expect(unread('3')).toBeVisible();
  // Whatever the service had to say of the others has come before this one.
  await service.say('demo6', 1, '喂');
  await expect(page.locator(row('江川'))).toContainText('喂');
  // Three missed and one live make four; a higher number would mean that the missed ones were
  // counted again.
  await expect(unread('4')).toBeVisible();
});

test('a refused token ends the session once, with a word why', async ({ page, service }) => {
  await signIn(page, service);
  await expect(page.locator(row('陈屿'))).toBeVisible();
  await service.control('revoke', { uid: 1 });
  // The locator has to match a single element, so a second notice with the same words on screen
  // would fail here.
  await expect(page.getByText('登录已过期，请重新登录', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: '已有账号登录' })).toBeVisible();
  // After a reload the token must be gone from storage too, not just from the running page.
  await page.reload();
  await expect(page.getByRole('button', { name: '已有账号登录' })).toBeVisible();
});

test('a sign-in on another phone takes the session over', async ({ page, secondPhone, service }) => {
  await signIn(page, service);
  await signIn(secondPhone, service);
  await expect(page.getByRole('button', { name: '已有账号登录' })).toBeVisible();
  await expect(secondPhone.getByTestId('home')).toBeVisible();
});

test('a change of account leaves the right lists, however late the service answers', async ({
  page,
  service,
}) => {
  const change = async (account: string) => {
    await openAccounts(page);
    await page.getByRole('button', { name: account }).click();
    await page.getByRole('button', { name: '添加账号' }).waitFor({ state: 'detached' });
  };
  await signIn(page, service, 'demo2');
  await openAccounts(page);
  await page.getByRole('button', { name: '添加账号' }).click();
  await logIn(page, 'demo1');
  await expect(page.locator(row('陈屿'))).toBeVisible();
  // The promises are left pending on purpose. Each yields a function that lets the held answers
  // go, and these are called after all three changes, when demo2 is the current account and an
  // answer meant for demo1 comes too late.
  const answers = ['**/api/im/conversation/list*', '**/api/user/info*'].map((url) => holdBack(page, url));
  await change('陈屿 demo2');
  await change('林小满 demo1');
  await change('陈屿 demo2');
  await Promise.all(answers.map(async (letGo) => (await letGo)()));
  await page.getByRole('navigation').getByRole('button', { name: '澜朵' }).click();
  await expect(page.locator(row('林小满'))).toBeVisible();
  // 江川 writes to demo1, so this row would give away that demo1's list had replaced demo2's.
  await expect(page.locator(row('江川'))).toHaveCount(0);
});

test('a second tab goes along when the user changes', async ({ page, service }) => {
  await signIn(page, service);
  // Nothing is tapped in this tab from here on; whatever changes in it has to come from what the
  // first tab does.
  const other = await page.context().newPage();
  await other.goto(service.url);
  await expect(other.locator(row('陈屿'))).toBeVisible();
  await signOut(page);
  await expect(other.getByRole('button', { name: '已有账号登录' })).toBeVisible();
  await logIn(page, 'demo2');
  await expect(other.locator(row('林小满'))).toBeVisible();
  await page.reload();
  await expect(page.locator(row('林小满'))).toBeVisible();
});
