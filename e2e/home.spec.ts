/*
 * Tests the home page: the list of chats, the tabs one swipes between, notices, and what remains
 * without the service. Rows are found by their text and tabs by the navigation, while gestures go
 * through Finger or the mouse, as the app answers to both. Failures are made with rules in the
 * service or with routes in the browser, which must stand before the step that meets them. Several
 * tests reload the page to tell what was kept from what was merely shown.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, signIn, signOut, test } from './app';
import { Finger } from './Finger';
import { expectStored, frames, holdBack } from './waits';

const titles = (page: Page) => page.locator('[data-conversation]:has(time)');
/**
 * Matches any text in the row, so a preview containing the title would match as well.
 */
const row = (page: Page, title: string) => page.locator('[data-conversation]', { hasText: title });
const tab = (page: Page, name: string | RegExp) => page.getByRole('navigation').getByRole('button', { name });
const chatWith = (page: Page, title: string) => page.getByRole('heading', { name: title, exact: true });

/**
 * Goes 275 pixels to the left, which brings in the page on the right.
 */
const swipeToNext = (page: Page) => new Finger(page).drag([340, 500], [65, 500]);

const longPress = (page: Page, element: Locator) =>
  new Finger(page).hold(element, () => page.getByRole('menuitem').first().waitFor());

/** Chooses from the menu of a row. */
async function choose(page: Page, title: string, action: string): Promise<void> {
  await longPress(page, row(page, title));
  await page.getByRole('menuitem', { name: action }).click();
}

test('a message moves its row below the pinned ones and counts in the tab', async ({ page, service }) => {
  await signIn(page, service);
  await expect(row(page, '云顶徒步小队')).toBeVisible();
  // Read once, which is why the list is awaited first. The account needs unread messages: without
  // a number this becomes NaN, and the comparison below could never hold.
  const unread = Number(/\d+/.exec(await tab(page, /澜朵/).innerText())?.[0]);
  await service.say('demo5', 1, '出来吃饭');
  await expect(titles(page).filter({ hasText: '出来吃饭' })).toBeVisible();
  await expect(tab(page, /澜朵/)).toContainText(String(unread + 1));
  // Sorted by their place on the screen, since the order in the document needn't be the one that
  // is seen.
  const tops = await titles(page).evaluateAll((rows) =>
    rows
      .map((element) => ({ y: element.getBoundingClientRect().y, text: element.textContent ?? '' }))
      .sort((a, b) => a.y - b.y)
      .map(({ text }) => text),
  );
  // Counted from zero: the two pinned rows take 0 and 1, so the new message belongs at 2.
  expect(tops.findIndex((text) => text.includes('出来吃饭'))).toBe(2);
});

test('a browser that translates pages leaves the list of chats alone', async ({ page, service }) => {
  await signIn(page, service);
  await expect(row(page, '陈屿')).toBeVisible();
  // Does what a translating browser does, putting a font element in the place of each text. A
  // framework that still holds the old text nodes can fail at its next update. Elements marked as
  // not to be translated are spared.
  await page.evaluate(() => {
    const walk = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const texts: Text[] = [];
    // The texts are gathered before any is replaced, as the walker would lose its place once its
    // current node left the document.
    while (walk.nextNode()) texts.push(walk.currentNode as Text);
    for (const text of texts.filter(({ parentElement }) => parentElement!.translate)) {
      const translation = document.createElement('font');
      translation.append(text.data);
      text.replaceWith(translation);
    }
  });
  await service.say('demo2', 1, '还在吗？');
  await expect(row(page, '陈屿')).toContainText('还在吗？');
});

test('a long press pins, hides and deletes, and a refusal takes it back', async ({ page, service }) => {
  await signIn(page, service);
  await choose(page, '产品设计部', '置顶聊天');
  await longPress(page, row(page, '产品设计部'));
  // The press opened the menu alone, not the chat as well.
  await expect(page.getByRole('menuitem', { name: '取消置顶' })).toBeVisible();
  await expect(chatWith(page, '产品设计部')).toBeHidden();
  await page.keyboard.press('Escape');

  // Refuses the next change of a chat's preference, once. The row that was to be hidden must
  // therefore come back.
  await service.control('rule', {
    path: '/api/im/conversation/pref',
    times: 1,
    code: 500,
    msg: '操作过于频繁',
  });
  await choose(page, '苏晚晴', '不显示该聊天');
  await expect(page.getByText('操作过于频繁')).toBeVisible();
  await expect(row(page, '苏晚晴')).toBeVisible();

  await choose(page, '苏晚晴', '删除该聊天');
  await page.getByRole('button', { name: '取消', exact: true }).click();
  await expect(row(page, '苏晚晴')).toBeVisible();
  await choose(page, '苏晚晴', '删除该聊天');
  await page.getByRole('dialog').getByRole('button', { name: '删除', exact: true }).click();
  await expect(row(page, '苏晚晴')).toBeHidden();
  await page.reload();
  // A row that remains is awaited first, or the missing one would be hidden simply because nothing
  // had loaded.
  await expect(row(page, '产品设计部')).toBeVisible();
  await expect(row(page, '苏晚晴')).toBeHidden();
});

test('a tapped notice opens its chat over the chats tab, once', async ({ page, service }) => {
  await signIn(page, service);
  // Sends the page the message that a service worker would after a tap on a notice. The payload
  // names the chat: 'p_1_2' leads account 1 to 陈屿.
  const tapNotice = (payload: string) =>
    page.evaluate((payload) => {
      const data = { type: 'notice-tap', payload };
      navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data }));
    }, payload);
  await tab(page, '我').click();
  await tapNotice('p_1_2');
  await expect(chatWith(page, '陈屿')).toBeVisible();
  await tapNotice('p_1_3');
  await expect(page.getByTestId('chat')).toHaveCount(2);
  // The chat is already open under the second one, so the count falls from two to one instead of
  // rising to three.
  await tapNotice('p_1_2');
  await expect(page.getByTestId('chat')).toHaveCount(1);
  await expect(chatWith(page, '陈屿')).toBeVisible();
  await page.goBack();
  await expect(chatWith(page, '陈屿')).toBeHidden();
  // The first notice was tapped on another tab, yet going back ends on the chats.
  await expect(tab(page, /澜朵/)).toHaveAttribute('aria-current', 'page');

  await row(page, '陈屿').dblclick();
  await expect(chatWith(page, '陈屿')).toBeVisible();
  await expect(page.getByTestId('chat')).toHaveCount(1);
});

test('a finger and the mouse turn the pages, which keep their place', async ({ page, service }) => {
  await signIn(page, service);
  const list = row(page, '陈屿');
  await expect(list).toBeVisible();
  await page.mouse.move(200, 500);
  await page.mouse.wheel(0, 300);
  await expect(list).not.toBeInViewport();
  // A finger on a list that still scrolls only stops it.
  const place = async () => (await list.boundingBox())!.y;
  // Tells how far the list travels within 30 frames. Zero means that it has come to rest, and a
  // swipe will turn the page rather than stop the list.
  const moved = async () => {
    const before = await place();
    // A busy page hears late of a list that glides.
    await frames(page, 30);
    return (await place()) - before;
  };
  await expect.poll(moved).toBe(0);

  await swipeToNext(page);
  await expect(tab(page, '通讯录')).toHaveAttribute('aria-current', 'page');
  await expect(chatWith(page, '通讯录')).toBeInViewport({ ratio: 1 });

  await page.mouse.move(100, 300);
  await page.mouse.down();
  await page.mouse.move(350, 300, { steps: 5 });
  await page.mouse.up();
  await expect(tab(page, /澜朵/)).toHaveAttribute('aria-current', 'page');
  // The list is still scrolled as it was before the pages turned, and the drag that ended over it
  // opened no chat.
  await expect(list).not.toBeInViewport();
  await expect(chatWith(page, '陈屿')).toBeHidden();

  // The chat's tools have pages too.
  await page.mouse.wheel(0, -300);
  await list.click();
  await page.getByRole('button', { name: '更多' }).last().click();
  const album = page.getByRole('button', { name: '相册' });
  // Hovering waits until the button stands still, so the position read next is its final one.
  await album.hover();
  const { x, y } = (await album.boundingBox())!;
  await page.mouse.move(x + 300, y);
  await page.mouse.down();
  await page.mouse.move(x, y, { steps: 5 });
  await page.mouse.up();
  await expect(page.getByRole('button', { name: '名片' })).toBeInViewport({ ratio: 1 });
});

test('the next page rests until a swipe brings it into sight', async ({ page, service }) => {
  await signIn(page, service);
  const next = page.getByText('新的朋友');
  await expect(next).toBeAttached();
  await expect(next).toBeHidden();
  const finger = new Finger(page);
  await finger.down([340, 500]);
  // After 120 pixels the next page is in sight, but with the finger still down the tab doesn't
  // change.
  await finger.slide([340, 500], [220, 500]);
  await expect(next).toBeVisible();
  await expect(tab(page, /澜朵/)).toHaveAttribute('aria-current', 'page');
  await finger.slide([220, 500], [65, 500]);
  await finger.lift();
  await expect(tab(page, '通讯录')).toHaveAttribute('aria-current', 'page');
  await expect(row(page, '陈屿')).toBeHidden();
});

test('a page that is switched off lets nobody in', async ({ page, service }) => {
  const features = {
    tab_contacts: { status: 'off', tip: '通讯录维护中' },
    tab_discover: { status: 'hidden' },
  };
  // Set before signing in, so that the app finds these features from the start. One tab is off and
  // explains itself, the other isn't shown at all.
  await page.route('**/api/im/client/features', (route) =>
    route.fulfill({ json: { code: 200, data: { features } } }),
  );
  await signIn(page, service);
  await expect(tab(page, '发现')).toBeHidden();
  await swipeToNext(page);
  await expect(page.getByText('通讯录维护中')).toBeVisible();
  // The whole chats page is back in view, so the swipe hasn't left it halfway.
  await expect(page.getByRole('heading', { name: /澜朵/ })).toBeInViewport({ ratio: 1 });
});

test('without the service the kept list shows, and a pull leaves it as it is', async ({ page, service }) => {
  await signIn(page, service);
  await expect(row(page, '陈屿')).toBeVisible();
  // The reload must not come before the list has been stored, or there would be nothing to show
  // without the service.
  await expectStored(page, 'im_home_snapshot_v1.db', 'p_1_2');
  await page.route('**/api/im/**', (route) => route.abort());
  await page.reload();
  await expect(row(page, '陈屿')).toBeVisible();
  // Listens before the pull, so that the failing request can't slip by. It also proves that the
  // pull did ask for the list.
  const refused = page.waitForEvent('requestfailed', (request) =>
    request.url().includes('conversation/list'),
  );
  await new Finger(page).drag([200, 200], [200, 475]);
  await refused;
  await expect(row(page, '陈屿')).toBeVisible();
  await expect(page.getByText('暂时无法加载会话')).toBeHidden();
});

test('chats that could not be loaded are told of and come by themselves', async ({ page, service }) => {
  const path = '/api/im/conversation/list';
  // Enough refusals to outlast the app's own retries, until the rule is lifted with zero. The
  // button for loading again is never pressed.
  await service.control('rule', { path, times: 99, code: 500, msg: '服务器开小差了' });
  await signIn(page, service);
  await expect(page.getByText('服务器开小差了')).toBeVisible();
  await expect(page.getByRole('button', { name: '重新加载' })).toBeVisible();
  await service.control('rule', { path, times: 0 });
  await expect(row(page, '云顶徒步小队')).toBeVisible();
});

test('signing out leads to the entry at once', async ({ page, service }) => {
  await signIn(page, service);
  await page.reload();
  // However long the service takes to hear of it.
  await holdBack(page, '**/api/login/logout');
  await signOut(page);
  await expect(page.getByRole('button', { name: '已有账号登录' })).toBeVisible();
});

test('a long name leaves room for the time', async ({ page, service }) => {
  const token = await service.tokenOf('demo1');
  // Five characters twelve times make a name of 60, far wider than a row.
  await service.call(token, '/api/im/group/create', { name: '很长的群名'.repeat(12), member_ids: [2, 3] });
  await signIn(page, service);
  await expect(row(page, '很长的群名').locator('time')).toBeInViewport({ ratio: 1 });
});

test('after a night in the pocket moments tell their times from the new day', async ({ page, service }) => {
  await signIn(page, service);
  await tab(page, '发现').click();
  const time = page.getByTestId('home').locator('article time').first();
  await expect(time).toHaveText(/(刚刚|分钟前)$/);
  await page.evaluate(() => {
    const appear = (value: DocumentVisibilityState) => {
      // The property is configurable because it is defined twice, first as hidden and then as
      // visible.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    };
    appear('hidden');
    // The original clock is kept aside, as the new one would otherwise call itself without end. It
    // runs 24 hours ahead, and the change happens while the page counts as hidden.
    const now = Date.now;
    Date.now = () => now() + 86_400_000;
    appear('visible');
  });
  // Within a minute they would follow by themselves.
  await expect(time).toHaveText(/昨天|天前/, { timeout: 10_000 });
});
