/*
 * Plays the contact side of the app in a browser, from finding a person to asking, accepting,
 * adding again and deleting in bulk. The tests sign in prepared accounts by username and set up
 * what the screen isn't needed for through service.call. They then act by clicks and keys and wait
 * for the text that the app should show. Where a second phone takes part, one side acts and the
 * other is watched without a reload. The locator helpers take a page, so that the same lookup
 * serves either phone.
 */
import type { Page } from '@playwright/test';
import { expect, logIn, openAccounts, openSettings, signIn, test } from './app';

const contactsTab = (page: Page) => page.getByRole('navigation').getByRole('button', { name: '通讯录' });
const newFriends = (page: Page) => page.getByRole('button', { name: /新的朋友/ });
/**
 * Hidden elements are filtered out, because a count would otherwise include results that are still
 * in the document but out of sight.
 */
const results = (page: Page) => page.getByText('澜朵号：').filter({ visible: true });

/**
 * Starts from the tab bar, so the navigation must be reachable when it is called. It leaves the
 * results open, two pages above the contacts.
 */
async function search(page: Page, text: string): Promise<void> {
  await contactsTab(page).click();
  await page.getByRole('button', { name: '添加朋友' }).click();
  await page.getByRole('button', { name: '搜索澜朵号/手机号' }).click();
  // The keyboard types into whatever has the focus, so the first characters would be lost if
  // typing began before the field had it.
  await expect(page.getByRole('searchbox')).toBeFocused();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

async function say(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: '输入消息' }).fill(text);
  await page.getByRole('button', { name: '发送', exact: true }).click();
}

test('a friend who is deleted from among the search results can be added there again', async ({
  page,
  service,
}) => {
  await signIn(page, service, 'demo1');
  await search(page, 'demo2');
  // Names match as substrings unless exact is set, and '添加' would then also find '添加朋友'.
  const end = (name: string) => page.getByRole('button', { name, exact: true });
  await expect(end('发消息')).toBeVisible();
  await page.getByRole('button', { name: /chenyu_island/ }).click();
  await end('更多').last().click();
  await end('删除').click();
  // The first '删除' merely asks. The one inside the dialog confirms, and the scope keeps the two
  // apart.
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  // Nothing is searched again here: the results left open under the card must themselves change
  // from '发消息' to '添加'.
  await end('添加').click();
  await expect(page.getByText('已添加为好友')).toBeVisible();
  await expect(end('发消息')).toBeVisible();
});

test('a greeting can be unfolded where one of its lines is cut, also by a line that wraps', async ({
  page,
  service,
}) => {
  // Both greetings have a single line break, but demo2's first line has 19 characters and wraps.
  // Its '好吗' thus falls below the second line, while '加一下' still fits. Counting line breaks alone
  // would treat the two alike.
  const greetings = { demo13: '你好\n加一下', demo2: '隔壁班的小王同学想加你为好友一起打球呀\n好吗' };
  for (const [username, message] of Object.entries(greetings))
    await service.call(await service.tokenOf(username), '/api/im/friend/apply', { to_uid: 14, message });
  await signIn(page, service, 'demo14');
  await contactsTab(page).click();
  await newFriends(page).click();
  await expect(page.getByText('加一下')).toBeVisible();
  const unfold = page.getByRole('button', { name: '展开' });
  // One button for two greetings shows that the short one isn't offered for unfolding.
  await expect(unfold).toHaveCount(1);
  const greeting = page.getByText('好吗');
  // A cut text is still whole in the document, so '好吗' finds the same element folded and unfolded,
  // and its height tells the two states apart.
  const height = () => greeting.evaluate((element) => element.clientHeight);
  const folded = await height();
  await unfold.click();
  // height() reads once and doesn't retry, so the second measurement has to wait until the
  // unfolding has happened.
  await expect(unfold).toHaveCount(0);
  expect(await height()).toBeGreaterThan(folded);
});

test('two strangers find each other by account and chat', async ({ page, secondPhone, service }) => {
  await signIn(secondPhone, service, 'demo14');
  await contactsTab(secondPhone).click();
  // toHaveText compares the whole text, so this also proves that no number stands beside the label
  // yet. The same check after accepting proves that the number has gone.
  await expect(newFriends(secondPhone)).toHaveText('新的朋友');
  await signIn(page, service, 'demo13');
  await search(page, '2024 0614');
  // The app completes what was typed: '2024 0614' loses its space and gains the prefix, giving
  // 'zr20240614'.
  await expect(page.getByRole('searchbox')).toHaveValue('zr20240614');
  await page.getByRole('button', { name: '添加', exact: true }).click();
  await expect(page.getByText('等待验证')).toBeVisible();
  await expect(page.getByText('已发送申请')).toBeVisible();

  // The second phone has stayed on its contacts since before the request, so the number must
  // arrive without a reload.
  await expect(newFriends(secondPhone)).toContainText('1');
  await newFriends(secondPhone).click();
  await expect(secondPhone.getByText('你好，加个好友')).toBeVisible();
  await secondPhone.getByRole('button', { name: '接受' }).click();
  await expect(secondPhone.getByText('已通过，可以开始聊天了')).toBeVisible();
  await expect(secondPhone.getByText('已添加')).toBeVisible();
  await secondPhone.goBack();
  await expect(newFriends(secondPhone)).toHaveText('新的朋友');

  // Searching again fetches the person anew, now as a friend, whose result offers '发消息'.
  await page.getByRole('searchbox').press('Enter');
  await page.getByRole('button', { name: '发消息' }).click();
  await say(page, '周末一起做饭？');
  await secondPhone.getByRole('navigation').getByRole('button', { name: /澜朵/ }).click();
  await secondPhone.getByText('周末一起做饭？').click();
  await say(secondPhone, '好呀');
  await expect(page.getByTestId('messages').getByText('好呀')).toBeVisible();
});

// Two accounts share one browser. demo13 asks a person, then demo14 looks up the same one, and the
// pending request of the first must not show for the second.
test('whom one account has asked, the next one may ask too', async ({ page, service }) => {
  await signIn(page, service, 'demo14');
  await openAccounts(page);
  await page.getByRole('button', { name: '添加账号' }).click();
  await logIn(page, 'demo13');
  await search(page, 'zr20240619');
  // Asked on their card, the person waits among the results as well.
  await page.getByRole('button', { name: /澜朵号：/ }).click();
  await page.getByRole('button', { name: '添加到通讯录' }).click();
  await expect(page.getByRole('button', { name: '等待对方验证' })).toBeVisible();
  await page.goBack();
  await expect(page.getByText('等待验证', { exact: true })).toBeVisible();
  // Two steps undo the two pages that search() opened, since the card on top was closed just
  // before.
  for (let pages = 0; pages < 2; pages++) await page.goBack();
  await openAccounts(page);
  await page.getByRole('button', { name: '7号小厨 demo14' }).click();
  // search() needs the tab bar, so the switch of account has to be through first.
  await expect(page.getByTestId('home')).toBeVisible();
  await search(page, 'zr20240619');
  await expect(results(page)).toHaveCount(1);
  await expect(page.getByRole('button', { name: '添加', exact: true })).toBeVisible();
});

test('the phone book shows who is here, or what is missing', async ({ page, service }) => {
  await signIn(page, service);
  await contactsTab(page).click();
  await page.getByRole('button', { name: '添加朋友' }).click();
  await page.getByRole('button', { name: /手机联系人/ }).click();
  await expect(page.getByText('当前浏览器无法读取手机通讯录')).toBeVisible();
  // Stands in for the browser's contact picker, which was missing at the first attempt. It is put
  // in place after the page has loaded, so the retry must look for it afresh. The number carries a
  // country code, a space and dashes, as phone books write them.
  await page.evaluate(() => {
    const contacts = [{ name: ['许老师'], tel: ['+86 138-0000-0011'] }];
    Object.assign(navigator, { contacts: { select: async () => contacts } });
  });
  await page.getByRole('button', { name: '重试' }).click();
  await expect(page.getByText('许老师')).toBeVisible();
  await page.getByRole('button', { name: '添加', exact: true }).click();
  await expect(page.getByText('等待验证')).toBeVisible();
});

test('one-way friends are deleted by a swipe, or several after a long press', async ({ page, service }) => {
  await signIn(page, service);
  await openSettings(page);
  await page.getByRole('button', { name: '清理僵尸粉' }).click();
  await expect(page.getByRole('heading', { name: '清理僵尸粉' })).toBeInViewport({ ratio: 1 });
  // Measures at the moment of the call, as rows can move between two gestures. last() picks the
  // latest match in the document, because boundingBox() fails on several.
  const middle = async (name: string) => {
    const { y, height } = (await page.getByText(name, { exact: true }).last().boundingBox())!;
    return y + height / 2;
  };
  await page.mouse.move(330, await middle('乔一'));
  await page.mouse.down();
  // The pointer goes 250 pixels to the left in eight steps, as a single jump would give the page
  // just one move to follow.
  await page.mouse.move(80, await middle('乔一'), { steps: 8 });
  await page.mouse.up();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect(page.getByText('暂无「删除我的人」')).toBeVisible();

  await page.getByRole('tab', { name: '拉黑我的人 1' }).click();
  await page.mouse.move(200, await middle('魏来'));
  await page.mouse.down();
  // The button stays down until the selection shows, so the test needs no knowledge of how long a
  // long press takes.
  await expect(page.getByText('已选 1 人')).toBeVisible();
  await page.mouse.up();
  // Checked again after the release, which must not count as a tap that takes the selection back.
  await expect(page.getByText('已选 1 人')).toBeVisible();
  await page.getByRole('button', { name: '批量删除' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect(page.getByText('暂无「拉黑我的人」')).toBeVisible();
  for (let pages = 0; pages < 2; pages++) await page.goBack();
  await contactsTab(page).click();
  // 陈屿 shows that the list has loaded. Without this, the absence of 魏来 would also hold for an
  // empty list.
  await expect(page.getByText('陈屿').first()).toBeAttached();
  await expect(page.getByText('魏来')).toHaveCount(0);
});

test('a card leads to its person only while they allow it, and they read where the request comes from', async ({
  page,
  secondPhone,
  service,
}) => {
  const [friend, cook] = await Promise.all(['demo1', 'demo14'].map((name) => service.tokenOf(name)));
  const card = { user_id: 14, nickname: '7号小厨' };
  await service.call(friend!, '/api/im/chat/send', { to_uid: 2, msg_type: 'user_card', content: card });
  // The card was sent while nothing forbade it, so it is the request made through it that must be
  // refused.
  await service.call(cook!, '/api/im/privacy/prefs', { find_by_card: false });
  await signIn(page, service, 'demo2');
  await page.getByTestId('home').getByText('林小满').first().click();
  await page.getByTestId('messages').getByText('7号小厨').click();
  const ask = page.getByRole('button', { name: '添加到通讯录' });
  await ask.click();
  await expect(page.getByText('由于对方的隐私设置，你无法通过该方式添加')).toBeVisible();
  await service.call(cook!, '/api/im/privacy/prefs', { find_by_card: true });
  // The card has stayed open since the refusal, so a second press must ask the service again and
  // not repeat the old answer.
  await ask.click();
  await expect(page.getByRole('button', { name: '等待对方验证' })).toBeVisible();

  await signIn(secondPhone, service, 'demo14');
  await contactsTab(secondPhone).click();
  await newFriends(secondPhone).click();
  await expect(secondPhone.getByText('通过名片添加')).toBeVisible();
});
