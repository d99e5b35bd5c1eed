import { expect, me, openSettings, signIn, test } from './app';

test('a document of the service runs nothing, and gives way to the app’s own copy', async ({
  page,
  service,
}) => {
  const content = `<SCRIPT>parent.hacked = 1</SCRIPT><scr<script></script>ipt>parent.hacked = 2</script>
    <img src=x onerror=parent.hacked=3><p ONCLICK='parent.hacked=4'>第一条</p><a href="javascript:parent.hacked=5">链接</a>
    <img src="/icon-192.png">`;
  await page.route('**/api/policy?type=service', (route) =>
    route.fulfill({ json: { code: 200, msg: 'ok', data: { name: '新版协议', content } } }),
  );
  // Before anybody has signed in.
  await page.goto(service.url);
  await page.getByRole('button', { name: '已有账号登录' }).click();
  await page.getByRole('button', { name: '《用户协议》' }).click();
  await expect(page.getByRole('heading', { name: '新版协议' })).toBeVisible();
  const text = page.frameLocator('iframe').getByText('第一条');
  await text.click();
  const html = (await page.locator('iframe').getAttribute('srcdoc'))!;
  expect(html).toContain(`src="${service.url}/icon-192.png"`);
  expect(html).not.toMatch(/hacked=|<script|onerror|onclick|javascript:/i);
  expect(await page.evaluate('window.hacked')).toBeUndefined();

  await page.unroute('**/api/policy?type=service');
  await page.route('**/api/policy?type=service', (route) => route.abort());
  await page.getByRole('button', { name: '刷新' }).click();
  await expect(page.getByRole('heading', { name: '软件许可及服务协议' })).toBeVisible();
});

test('the profile is changed field by field, and the new name shows at once', async ({ page, service }) => {
  await signIn(page, service);
  await openSettings(page);
  await page.getByRole('button', { name: '个人资料' }).click();
  await page.getByRole('button', { name: /^名字/ }).click();
  const finish = page.getByRole('button', { name: '完成' });
  await expect(finish).toBeDisabled();
  await page.getByLabel('名字').fill('😀'.repeat(32));
  await finish.click();
  await expect(page.getByText('名字不能超过32个字')).toBeVisible();
  await page.getByLabel('名字').fill('小满 ');
  await finish.click();
  await expect(page.getByRole('button', { name: '名字 小满' })).toBeVisible();

  await page.getByRole('button', { name: /^性别/ }).click();
  await page.getByRole('button', { name: '不展示' }).click();
  await expect(page.getByRole('button', { name: '性别 不展示' })).toBeVisible();

  await page.getByRole('button', { name: /^拍一拍/ }).click();
  await page.getByLabel('拍一拍').fill('👨‍👩‍👧'.repeat(20));
  await expect(page.getByLabel('拍一拍')).toHaveValue('👨‍👩‍👧'.repeat(16));
  await page.getByLabel('拍一拍').fill('的肩膀 ');
  await page.getByRole('button', { name: '确定' }).click();
  await expect(page.getByRole('button', { name: '拍一拍 的肩膀' })).toBeVisible();

  await page.getByRole('button', { name: /^澜朵号/ }).click();
  await page.getByRole('button', { name: '修改澜朵号' }).click();
  await page.getByPlaceholder('请填写登录密码').fill('demo1234');
  await page.getByRole('button', { name: '验证' }).click();
  await page.getByPlaceholder('填写新的澜朵号').fill('1xiaoman');
  await finish.click();
  await expect(page.getByText(/澜朵号须字母开头/)).toBeVisible();
  await page.getByPlaceholder('填写新的澜朵号').fill('xiaoman-2026');
  await finish.click();
  await expect(page.getByRole('heading', { name: '澜朵号: xiaoman-2026' })).toBeVisible();
  await expect(page.getByText(/本年度还可修改 2 次/)).toBeVisible();
});

test('a complaint with messages and a picture is filed, found again and answered', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await service.say('demo2', 1, '点这个链接就能领钱');
  await page.getByRole('navigation').getByRole('button', { name: '通讯录' }).click();
  await page.getByRole('button', { name: '陈屿', exact: true }).first().click();
  await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('button', { name: '投诉', exact: true }).click();
  await page.getByRole('button', { name: '继续投诉' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '继续投诉' }).click();
  const submit = page.getByRole('button', { name: '提交' });
  await page.getByLabel('传销/诈骗').check();
  await page.getByLabel('描述', { exact: true }).fill('诈骗');
  await expect(submit).toBeDisabled();
  await page.getByRole('button', { name: /聊天记录/ }).click();
  await page.getByRole('button', { name: /点这个链接就能领钱/ }).click();
  await page.getByRole('button', { name: '确定(1)' }).click();
  await expect(page.getByText('已选1条')).toBeVisible();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '添加图片' }).click();
  const uploading = page.waitForResponse(/upload\/image/);
  await (await chooser).setFiles('public/icon-192.png');
  await uploading;
  await submit.click();
  await expect(page.getByText('投诉已提交')).toBeVisible();
  await expect(page.getByRole('heading', { name: '朋友设置' })).toBeVisible();
  await page.getByRole('button', { name: '投诉', exact: true }).click();
  await page.getByRole('button', { name: '投诉记录' }).click();
  await expect(page.getByText('投诉人：林小满')).toBeVisible();
  await page.getByRole('button', { name: '申诉' }).click();
  await page.getByLabel('申诉说明').fill('说明');
  await page.getByRole('dialog').getByRole('button', { name: '提交' }).click();
  await expect(page.getByText('申诉已提交')).toBeVisible();
});

test('new settings of the service change what the app shows, also after a restart', async ({
  page,
  service,
}) => {
  const hidden = { status: 'hidden' };
  const locked = { status: 'off', tip: '正在维护' };
  await service.control('update', {
    update_type: 'hot',
    version_code: 7,
    inline_payload: { features: { me_vip: hidden, me_favorites: locked } },
  });
  await signIn(page, service);
  await me(page).click();
  await expect(page.getByRole('button', { name: /开通 VIP/ })).toHaveCount(0);
  await page.getByRole('button', { name: '收藏' }).click();
  await expect(page.getByText('正在维护')).toBeVisible();
  await page.route('**/api/app/check-update*', (route) => route.abort());
  await page.reload();
  await me(page).click();
  await expect(page.getByRole('button', { name: '收藏' })).toBeVisible();
  await expect(page.getByRole('button', { name: /开通 VIP/ })).toHaveCount(0);
});

test('clearing the storage leaves chats and sign-in as they are', async ({ page, service }) => {
  await signIn(page, service);
  await openSettings(page);
  await page.getByRole('button', { name: '清理缓存' }).click();
  await expect(page.getByText(/约 \d.* [KM]B/).first()).toBeVisible();
  await page.getByRole('button', { name: '清理缓存（图片等）' }).click();
  await expect(page.getByText('已清理图片缓存')).toBeVisible();
  await expect(page.getByText('约 0 B')).toHaveCount(2);
  await page.reload();
  await expect(page.locator('[data-conversation]').first()).toBeVisible();
});

test('a paid membership shows at once, with its new end, though the service says nothing more about it', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await me(page).click();
  const row = page.getByRole('button', { name: /已开通 VIP/ });
  const shownEnd = async () => /有效期至[\d-]+/.exec((await row.textContent())!)![0];
  await expect(row).toContainText('有效期至');
  const end = await shownEnd();
  await row.click();
  await expect(page.getByText(end).last()).toBeVisible();
  await page.getByRole('radio', { name: /月度会员/ }).click();
  await page.route('**/api/im/vip/status', (route) => route.fulfill({ status: 502 }));
  await page.getByRole('button', { name: '续费 ¥18.00' }).click();
  const sheet = page.getByRole('dialog');
  for (const digit of '123456') await sheet.getByRole('button', { name: digit, exact: true }).click();
  await expect(page.getByText('开通成功')).toBeVisible();
  await expect(page.getByText(end)).toHaveCount(0);
  await page.getByRole('button', { name: '返回' }).click();
  await expect(row).toContainText('有效期至');
  expect(await shownEnd()).not.toBe(end);
});
