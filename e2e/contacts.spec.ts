/*
 * Checks that changes to friends, tags and privacy settings show in the pages and last through
 * reloads, failed requests and answers that come out of order. Each test signs in first and then
 * goes through the app as a user would, mostly from the contacts tab to a friend's card and on to
 * the settings. Where a test needs special data, it is put into the service before signing in, so
 * that the app meets it on its first load. Pages stay in the document while others cover them,
 * which is why the helpers narrow down where they look.
 */
import type { Page } from '@playwright/test';
import { expect, openSettings as openAppSettings, signIn, test } from './app';

/** What lies on a covered page or in another tab doesn't count. */
const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).and(page.locator(':not([aria-hidden] *)'));
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/** In the contacts tab; moments name people too. */
const person = (page: Page, name: string) =>
  page.getByTestId('home').locator('section').nth(1).getByRole('button', { name, exact: true });

/**
 * Comes back once the heading of the special friends is there, so a caller can look for people
 * right away.
 */
async function openContacts(page: Page): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: '通讯录' }).click();
  await heading(page, '特别好友').waitFor();
}

async function openSettings(page: Page, friend: string): Promise<void> {
  // A friend with a star has two rows, and Playwright refuses to click a locator that matches more
  // than one, so the last is taken.
  await person(page, friend).last().click();
  // An earlier page may still be on its way out.
  await button(page, '更多').last().click();
  await heading(page, '朋友设置').last().waitFor();
}

test('a star, a remark and a block show at once and stay', async ({ page, service }) => {
  await signIn(page, service);
  await openContacts(page);
  await openSettings(page, '陈屿');
  const star = page.getByRole('switch', { name: '设为星标朋友' });
  await star.click();
  await expect(star).toBeEnabled();
  await button(page, '设置朋友资料').click();
  await page.getByLabel('备注名').fill('阿屿');
  await button(page, '完成').click();
  await expect(page.getByText('设置备注')).toBeHidden();
  // One step back leaves the settings and the other the friend's card, which ends in the contacts.
  for (let pages = 0; pages < 2; pages++) await page.goBack();
  // Among the special friends and under the letter.
  await expect(person(page, '阿屿')).toHaveCount(2);

  await openSettings(page, '阿屿');
  const block = page.getByRole('switch', { name: '加入黑名单' });
  await block.click();
  // Declining the question must leave the switch off; only the second click is confirmed.
  await button(page, '取消').click();
  await expect(block).not.toBeChecked();
  await block.click();
  await button(page, '确定').click();
  await expect(block).toBeEnabled();
  await page.goBack();
  await expect(page.getByText('已拉黑')).toBeVisible();
  await expect(button(page, '发消息')).toBeDisabled();
  // Drops what the page remembers, so the missing friend below comes from what the service has
  // kept.
  await page.reload();
  await openContacts(page);
  await expect(person(page, '阿屿')).toHaveCount(0);
});

test('tags that are edited while the list of friends can’t be asked for keep a new star', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openContacts(page);
  await openSettings(page, '陈屿');
  // Only the request for the list fails; the change of the star still goes through. The page is
  // thus left with a list that may be older than the star.
  await page.route('**/friend/list', (route) => route.abort());
  const star = page.getByRole('switch', { name: '设为星标朋友' });
  await star.click();
  await expect(star).toBeEnabled();
  await expect(star).toBeChecked();
  await page.goBack();
  // The star is itself a tag, "星标". An edit that started from the older list would save "花店" alone
  // and lose the star.
  await button(page, '标签 星标').click();
  await page.getByPlaceholder('标签，如：同事').press('End');
  await page.keyboard.type(',花店');
  await button(page, '保存').click();
  await expect(button(page, '标签 星标,花店')).toBeEnabled();
  // The list must be within reach again before the reload, which has to show what was really kept.
  await page.unroute('**/friend/list');
  await page.reload();
  await openContacts(page);
  // Among the special friends and under the letter.
  await expect(person(page, '陈屿')).toHaveCount(2);
});

test('tags that are longer than their field takes lose only what is deleted', async ({ page, service }) => {
  const tags = '星标,同事,家人,大学同学,羽毛球群,老邻居,装修队,读书会成员,摄影';
  const token = await service.tokenOf('demo1');
  // Set through the service, because the field wouldn't take this much by typing.
  await service.call(token, '/api/im/friend/perm', { friend_id: 2, tags });
  await signIn(page, service);
  await openContacts(page);
  await person(page, '陈屿').last().click();
  await button(page, `标签 ${tags}`).click();
  const field = page.getByPlaceholder('标签，如：同事');
  await field.press('End');
  await field.press('Backspace');
  await field.press('Home');
  // The 35 characters are now 34, still more than the field takes, so the "x" is refused and
  // nothing at the end is cut off to make room.
  await page.keyboard.type('x');
  await button(page, '保存').click();
  await expect(button(page, `标签 ${tags.slice(0, -1)}`)).toBeEnabled();
});

test('of two quick changes to a privacy switch the newer one stands, however late the first arrives', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openAppSettings(page);
  await button(page, '朋友权限').click();
  const needsVerify = page.getByRole('switch', { name: '加我为朋友时需要验证' });
  await expect(needsVerify).toBeChecked();
  // Holds the place until the promise below puts its `resolve` here, which happens at once, before
  // the route can need it.
  let letGo = (): void => {};
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  // Holds back only the first request from now on. The switch was seen checked before this, so the
  // loading of the settings isn't the one that gets caught.
  await page.route(
    '**/privacy/prefs',
    async (route) => {
      await isFree;
      await route.continue();
    },
    { times: 1 },
  );
  let answers = 0;
  page.on('response', (response) => {
    if (response.url().endsWith('/privacy/prefs')) answers++;
  });
  // Two clicks take the switch from on to off and back to on, so "on" is the newer wish, while the
  // request held back carries "off".
  await needsVerify.click();
  await needsVerify.click();
  // Another switch doesn't wait, and by its answer a second request would have overtaken the first.
  await page.getByRole('switch', { name: '拉我进群需要确认' }).click();
  await expect.poll(() => answers).toBeGreaterThan(0);
  letGo();
  // Three clicks give three answers. Only when the late one is in as well can the end state be
  // judged.
  await expect.poll(() => answers).toBe(3);
  await expect(needsVerify).toBeChecked();
  // Asks the service itself, since the page could show the right state while the older value had
  // been kept.
  const kept = await service.call(await service.tokenOf('demo1'), '/api/im/privacy/prefs');
  expect(kept).toMatchObject({ need_verify: true });
});

test('a deleted friend leaves the list, and their card closes', async ({ page, service }) => {
  await signIn(page, service);
  await openContacts(page);
  await openSettings(page, '陈屿');
  await button(page, '删除').click();
  // The first click opens the question; its own button has the same name and comes last in the
  // document.
  await button(page, '删除').last().click();
  // The full ratio waits until the closing card has left the heading wholly in view.
  await expect(heading(page, '通讯录')).toBeInViewport({ ratio: 1 });
  await expect(person(page, '陈屿')).toHaveCount(0);
});

test('cards of several people arrive, and lead strangers to each other', async ({
  page,
  secondPhone,
  service,
}) => {
  await service.control('crowd', { count: 400, friend_of: 1 });
  await Promise.all([signIn(page, service), signIn(secondPhone, service, 'demo2')]);
  await page.getByTestId('home').getByText('陈屿').first().click();
  await button(page, '更多').click();
  await button(page, '名片').click();
  // A section that has never been on the screen.
  await button(page, 'Z').click();
  const someone = page.getByRole('button', { name: '周云帆' }).first();
  await expect(someone).toBeInViewport();
  await someone.click();
  await page.getByPlaceholder('搜索').fill('苏晚晴');
  // Picks a button that isn't pressed yet, so the click adds a person and can't undo a choice.
  await page.getByRole('button', { name: '苏晚晴', pressed: false }).click();
  // The count of two shows that the person chosen before the search is still chosen after it.
  await button(page, '完成(2)').click();
  await button(page, '发送').click();
  await expect(page.getByTestId('messages').getByText('个人名片')).toHaveCount(2);

  await secondPhone.getByTestId('home').getByText('林小满').first().click();
  await secondPhone.getByTestId('messages').getByText('周云帆').click();
  await expect(heading(secondPhone, '周云帆')).toBeVisible();
  await button(secondPhone, '添加到通讯录').click();
  // The two aren't friends yet, so the card offers a request, which then waits for the other side.
  await expect(button(secondPhone, '等待对方验证')).toBeVisible();
});

test('the letter index reaches every section of a long list', async ({ page, service }) => {
  await service.control('crowd', { count: 1000, friend_of: 1 });
  await signIn(page, service);
  await openContacts(page);
  // The last section isn't even in the document at first, so reaching it takes more than scrolling
  // to an element.
  await expect(heading(page, 'Z')).toHaveCount(0);
  const index = page.getByTestId('letter-index');
  const letter = (await index.getByText('Z').boundingBox())!;
  // Clicks a point on the screen and not an element, so the index has to work out the letter from
  // what lies there.
  await page.mouse.click(letter.x + letter.width / 2, letter.y + letter.height / 2);
  await expect(heading(page, 'Z')).toBeInViewport({ ratio: 1 });
});
