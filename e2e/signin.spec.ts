/*
 * Takes people through registration, signing in by SMS code, switching accounts and changing a
 * password, on a page that talks to a local service. Input comes in the awkward forms that phones
 * produce, and the service is stopped or its answers are dropped at chosen moments. Each test ends
 * by looking at what the person sees: the name on the own page, the list of chats or a notice.
 */
import { fileURLToPath } from 'node:url';
import { expect, logIn, me, openAccounts, openSettings, signIn, signOut, test } from './app';

/**
 * Entered twice in different dress, with a country code at registration and partly in full width
 * at sign-in. Both must lead to the same account.
 */
const mobile = '13912345678';

test('a new person registers, and comes back by SMS code', async ({ page, service }) => {
  await page.setViewportSize({ width: 360, height: 720 });
  await page.goto(service.url);
  await page.getByRole('button', { name: '没有账户注册' }).click();
  await page.getByRole('button', { name: '我知道了' }).click();

  await page.getByRole('button', { name: '选择头像' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '从相册选择' }).click();
  await (await chooser).setFiles(fileURLToPath(new URL('../public/icon-512.png', import.meta.url)));
  await page.getByPlaceholder('请填写昵称').fill('安然');
  await page.getByRole('button', { name: '请选择地区' }).click();
  await page.getByRole('button', { name: '浙江省' }).click();
  await page.getByRole('button', { name: '杭州市' }).click();
  // The invisible marks U+202D and U+202C surround the number, as they may when it is copied from
  // a contact. Marks, country code and space all have to be dropped, leaving eleven digits.
  await page.getByPlaceholder('请填写手机号码').fill(`\u202d+86 ${mobile}\u202c`);
  await page.getByPlaceholder('请设置密码').fill('abcd1234');
  await page.getByText('我已阅读并同意').click();

  // The phone's own keyboard leaves little room; the code is pasted with a dash, as some messages write it.
  await page.setViewportSize({ width: 360, height: 400 });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const code = page.getByLabel('验证码', { exact: true });
  // Nobody types the code here: the page fills it in itself, and the test reads it to enter it
  // again in another form.
  await expect(code).toHaveValue(/^\d{6}$/);
  const digits = await code.inputValue();
  await code.fill('');
  await expect(page.getByRole('button', { name: '完成注册' })).toBeDisabled();
  // With the digits 123456, for example, the field is given 123-456.
  await code.fill(`${digits.slice(0, 3)}-${digits.slice(3)}`);
  await page.getByRole('button', { name: '完成注册' }).click();

  await page.getByTestId('home').waitFor();
  await page.setViewportSize({ width: 360, height: 720 });
  await me(page).click();
  await expect(page.getByRole('button', { name: '安然，个人信息' })).toBeVisible();
  const picture = page.getByTestId('home').locator('section:not([inert]) img').first();
  // The chosen icon is 512 pixels wide. The natural width is 0 until an image has loaded, so this
  // also proves that the picture can be fetched.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(512);

  await signOut(page);
  await page.getByRole('button', { name: '已有账号登录' }).click();
  await page.getByRole('tab', { name: '手机号' }).click();
  // A Chinese keyboard composes digits, too, and may write them in full width.
  await page.getByPlaceholder('手机号').focus();
  // Composition is not offered by Playwright's own keyboard, so the browser's debugging protocol
  // has to stand in for it.
  const device = await page.context().newCDPSession(page);
  // Each step replaces the text being composed and does not add to it. A field that took every
  // stage as final would end up with 1, 13 and 139 in a row.
  for (const text of ['１', '１３', '１３９'])
    await device.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await device.send('Input.insertText', { text: '１３９' });
  // The first three digits are there already, so the plain keys add the remaining 12345678.
  await page.keyboard.type(mobile.slice(3));
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByPlaceholder('验证码')).toHaveValue(/^\d{6}$/);
  // While the button counts down the seconds, no other code can be asked for.
  await expect(page.getByRole('button', { name: /^\d+s$/ })).toBeDisabled();
  await page.getByPlaceholder('验证码').press('Enter');
  await me(page).click();
  await expect(page.getByRole('button', { name: '安然，个人信息' })).toBeVisible();
});

test('accounts are switched without signing in again, also while the service is off', async ({
  page,
  service,
}) => {
  const rows = page.getByTestId('home').locator('section').first();
  // Each of the two has the other in the list of chats and not themselves, so one name tells whose
  // list it is. The own text is awaited first; an empty list would pass the check for the foreign
  // one.
  const shows = async (name: string, own: string, foreign: string) => {
    await me(page).click();
    await expect(page.getByRole('button', { name: `${name}，个人信息` })).toBeVisible();
    await expect(rows).toContainText(own);
    await expect(rows).not.toContainText(foreign);
  };
  const switchTo = async (account: string) => {
    await openAccounts(page);
    await page.getByRole('button', { name: account }).click();
    // The page of accounts has to be gone before the next step taps the home below it.
    await page.getByRole('button', { name: '添加账号' }).waitFor({ state: 'detached' });
  };

  await page.goto(service.url);
  await logIn(page, 'demo1');
  await shows('林小满', '陈屿', '林小满');
  await openAccounts(page);
  await page.getByRole('button', { name: '添加账号' }).click();
  await logIn(page, 'demo2');
  await shows('陈屿', '林小满', '陈屿');
  await switchTo('林小满 demo1');
  await shows('林小满', '陈屿', '林小满');

  // Both accounts have been shown by now, so the lists that follow must come from what the device
  // has kept.
  await service.stop();
  await switchTo('陈屿 demo2');
  await shows('陈屿', '林小满', '陈屿');
  await switchTo('林小满 demo1');
  await shows('林小满', '陈屿', '林小满');

  // An account whose sign-in has ended elsewhere has to sign in again; the current one stays.
  await service.start();
  // Fetching a token signs demo2 in anew, which ends the sign-in this page still holds for that
  // account.
  await service.tokenOf('demo2');
  await openAccounts(page);
  await page.getByRole('button', { name: '陈屿 demo2' }).click();
  await expect(page.getByRole('button', { name: '陈屿 demo2' })).toHaveCount(0);
  // Two steps back lead to the home, where `shows` expects to start.
  for (let pages = 0; pages < 2; pages++) await page.goBack();
  await shows('林小满', '陈屿', '林小满');
});

test('a password is known to be changed though the answer was lost, and the service out of reach for a while', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openSettings(page);
  await page.getByRole('button', { name: '账号安全' }).click();
  await page.getByRole('button', { name: '登录密码' }).click();
  await page.getByPlaceholder('填写原密码').fill('demo1234');
  await page.getByPlaceholder('填写新密码').fill('changed1');
  await page.getByPlaceholder('再次填写确认').fill('changed1');
  // With this check cut off as well, the page cannot ask whether a password holds, and has to
  // report that the service is out of reach.
  await page.route('**/api/user/verifyPwd', (route) => route.abort());
  await page.route('**/api/user/changePwd', async (route) => {
    // The request does reach the service and changes the password; just the answer is thrown away.
    await route.fetch();
    await route.abort();
  });
  const done = page.getByRole('button', { name: '完成' });
  await done.click();
  await expect(page.getByText('无法连接服务器')).toBeVisible();
  await page.unrouteAll();
  // The form still gives demo1234 as the old password, which the service no longer accepts. The
  // page has to find out that changed1 is already in force and report success, not a wrong
  // password.
  await done.click();
  await expect(page.getByText('密码已修改，其他设备需重新登录')).toBeVisible();
  await expect(done).toHaveCount(0);
});
