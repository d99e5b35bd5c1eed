/*
 * Drives one to three signed-in phones through red packets, transfers and scanned payments, and
 * checks what the screens say against the balances that the service holds. A test usually opens a
 * chat, picks a payment tool there, types an amount and confirms it with the password, and reads
 * the balance from the service at the end. The screens show yuan and the balances are in fen, 100
 * to the yuan. The expected figures rest on accounts that start with 100000 fen, so money moved
 * before a test would shift them.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, type LocalService, me, signIn, test } from './app';
import { Finger } from './Finger';
import { atRest, holdBack, slowMotion } from './waits';

/**
 * Texts are looked up inside this element, so the same words elsewhere on the page can't satisfy a
 * check about the chat.
 */
const messages = (page: Page) => page.getByTestId('messages');

async function openChat(page: Page, title: string): Promise<void> {
  await page.getByTestId('home').getByText(title).first().click();
  await messages(page).waitFor();
}

/**
 * Expects an open chat. Several buttons can carry the name 更多 at once, and a click on more than
 * one match fails, so the last in the document is taken.
 */
async function useTool(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: '更多', exact: true }).last().click();
  await page.getByRole('button', { name, exact: true }).click();
}

async function typePin(page: Page): Promise<void> {
  // The sheet of an earlier payment may still be on its way out.
  const keys = page.getByRole('dialog', { name: '请输入支付密码' });
  // Each click waits until its key can be pressed, so this works while the sheet still moves. The
  // test with quick thumbs touches fixed spots instead, because this waiting would hide what it
  // looks for.
  for (const key of '123456') await keys.getByRole('button', { name: key, exact: true }).click();
}

/** Read on a computer, which leaves the phone signed in. */
async function balanceOf(service: LocalService, username: string): Promise<number> {
  const login = { scene: 'account', client: 1, username, password: 'demo1234' };
  // The login has to come first, as the balance is asked for with the token it returns.
  const { token } = (await service.call('', '/api/login/check', login)) as { token: string };
  return ((await service.call(token, '/api/im/wallet/balance')) as { balance_fen: number }).balance_fen;
}

test('three people open a red packet at once, and each gets a part of it', async ({
  page,
  secondPhone,
  thirdPhone,
  service,
}) => {
  const phones = [page, secondPhone, thirdPhone];
  const names = ['demo1', 'demo2', 'demo6'];
  await Promise.all(phones.map((phone, at) => signIn(phone, service, names[at]!)));
  await Promise.all(phones.map((phone) => openChat(phone, '产品设计部')));

  await useTool(page, '红包');
  // What stands in a field is selected by the tap on it.
  await page.getByLabel('红包个数').tap();
  await page.keyboard.type('3');
  await page.getByPlaceholder('0.00').tap();
  // Tests how the field reads what is typed: the full-width stop counts as a decimal point and the
  // third decimal is dropped, so 10。005 becomes 10.00, the total checked further down.
  await page.keyboard.type('10。005');
  await page.getByRole('button', { name: '塞钱进红包' }).click();
  await typePin(page);
  for (const phone of phones) await messages(phone).getByText('恭喜发财，大吉大利').last().click();
  // The sender sees the details first, and may take a part there.
  await page.getByRole('button', { name: '开红包' }).click();
  // Looks only inside a dialog, since the sender's details page has a button of the same name.
  const open = (phone: Page) => phone.getByRole('dialog').getByRole('button', { name: '开红包' });
  // All three have to stand ready before the first one is pressed, or the openings would come one
  // after another instead of at once.
  for (const phone of phones) await expect(open(phone)).toBeVisible();
  // The sender's button lies where they have just tapped, and a quick tap there would be taken for a double one.
  await Promise.all(phones.map((phone) => open(phone).press('Enter')));
  // One digit before the point: with 10.00 split among three, no part may reach the whole amount.
  for (const phone of phones) await expect(phone.getByText(/^\d\.\d\d元$/).first()).toBeVisible();

  await secondPhone.goBack();
  await expect(
    messages(secondPhone)
      .getByText(/^已领取 ¥\d\.\d\d$/)
      .last(),
  ).toBeVisible();
  // A second visit to the packet leads to its details, where all three parts have to add up to the
  // full 10.00.
  await messages(secondPhone).getByText('恭喜发财，大吉大利').last().click();
  await expect(secondPhone.getByText('已领取3/3个，共10.00/10.00元')).toBeVisible();
  await expect(secondPhone.getByText('手气最佳').first()).toBeVisible();
  const balances = await Promise.all(names.map((name) => balanceOf(service, name)));
  // The sender takes a part as well, so the 1000 fen only move among the three accounts and the
  // sum stays 3 × 100000.
  expect(balances.reduce((sum, fen) => sum + fen)).toBe(300_000);
  // The sum alone would also hold if nothing had been paid out. At least one of the other two must
  // have gained.
  expect(Math.max(balances[1]!, balances[2]!)).toBeGreaterThan(100_000);

  // The bill names a person, but leads to the group.
  await thirdPhone.reload();
  await me(thirdPhone).click();
  await thirdPhone.getByText('服务', { exact: true }).click();
  await thirdPhone.getByText('零钱', { exact: true }).click();
  await thirdPhone.getByRole('button', { name: '账单' }).click();
  await thirdPhone.getByRole('button', { name: '红包-来自林小满' }).click();
  await expect(thirdPhone.getByText('领取时间')).toBeVisible();
  await thirdPhone.getByRole('button', { name: '定位到聊天位置' }).click();
  await expect(thirdPhone.getByRole('heading', { name: '产品设计部' })).toBeVisible();
});

test('a double tap on a slow link opens one red packet, and a step back takes it back', async ({
  page,
  service,
}) => {
  await signIn(page, service, 'demo1');
  await openChat(page, '陈屿');
  const tool = page.getByRole('button', { name: '红包', exact: true });
  const openTools = () => page.getByRole('button', { name: '更多', exact: true }).last().click();
  const form = page.getByRole('heading', { name: '发红包' });
  await openTools();
  // Whether the account may pay isn't known before that.
  const letGo = await holdBack(page, '**/*.js');
  // The code for the form is held back, so this tap can't open anything yet. The step back has to
  // cancel it, or its form would turn up later beside the one asked for next.
  await tool.click();
  await page.goBack();
  await expect(tool).toBeHidden();
  await openTools();
  await tool.click();
  // The second half of the double tap, made while the first is still waiting for the code. Both
  // are let go together.
  await tool.click();
  await letGo();

  await page.getByPlaceholder('0.00').last().fill('3');
  await page.getByRole('button', { name: '塞钱进红包' }).last().click();
  await typePin(page);
  await expect(messages(page).getByText('恭喜发财，大吉大利').last()).toBeVisible();
  // A second form would still be lying here after the first was paid and closed.
  await expect(form).toHaveCount(0);
  // One packet of 3.00 yuan: 100000 − 300 = 99700.
  expect(await balanceOf(service, 'demo1')).toBe(99_700);
});

test('a transfer is taken, and another one returns after a day', async ({ page, secondPhone, service }) => {
  await Promise.all([signIn(page, service, 'demo1'), signIn(secondPhone, service, 'demo2')]);
  await Promise.all([openChat(page, '陈屿'), openChat(secondPhone, '林小满')]);
  // Types a whole number of yuan on the keys of the page, and returns only when the message is in
  // the sender's chat. For '52' that is ¥52.00.
  const send = async (amount: string) => {
    await useTool(page, '转账');
    for (const key of amount) await page.getByRole('button', { name: key, exact: true }).click();
    await page.getByRole('button', { name: '转账', exact: true }).click();
    await typePin(page);
    await expect(messages(page).getByText(`¥${amount}.00`)).toBeVisible();
  };
  await send('52');
  // The sender opens the details before the money is taken, so that the page has to change by
  // itself when the other phone accepts.
  await messages(page).getByText('待对方收款').click();
  await expect(page.getByText('账单详情')).toBeVisible();
  await messages(secondPhone).getByText('请收款').click();
  await secondPhone.getByRole('button', { name: '收款', exact: true }).click();
  await expect(secondPhone.getByText('你已收款，资金已存入零钱')).toBeVisible();
  await secondPhone.goBack();
  await expect(messages(secondPhone).getByText('已收款', { exact: true })).toBeVisible();
  // The sender's page has heard of it, and so has the chat behind it.
  await expect(page.getByRole('heading', { name: '对方已收款' })).toBeVisible();
  // Counted rather than checked for visibility, because the details page still covers the chat.
  await expect(messages(page).getByText('已被接收')).toHaveCount(1);
  await page.goBack();
  await expect(page.getByText('账单详情')).toHaveCount(0);
  await expect(messages(page).getByText('已被接收')).toBeVisible();

  await send('30');
  await expect(messages(secondPhone).getByText('请收款')).toBeVisible();
  // A transfer leaves the sender's account when it is sent, not when it is taken: 100000 − 5200 −
  // 3000 = 91800.
  expect(await balanceOf(service, 'demo1')).toBe(91_800);
  await service.control('clock', { offset_ms: 24 * 3600_000 });
  // Neither phone is reloaded after the clock moves, so both have to learn of the return on their
  // own. Waiting for it here also keeps the balances below from being read too early.
  for (const phone of [page, secondPhone]) await expect(messages(phone).getByText('已退还')).toBeVisible();
  expect(await balanceOf(service, 'demo1')).toBe(94_800);
  // Only the 52 yuan that were taken have changed hands, and the 30 are back with the sender.
  expect(await balanceOf(service, 'demo2')).toBe(105_200);
});

test('quick thumbs type an amount, and its password before the keys for that have come in', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await openChat(page, '陈屿');
  await useTool(page, '转账');
  const submit = page.getByRole('button', { name: '转账', exact: true });
  const sheet = page.getByRole('dialog', { name: '请输入支付密码' });
  // Measures where the keys lie before any touch, so that the taps can follow each other without a
  // lookup in between. The spots hold only for keys at rest, hence the waits before each use.
  const spotsOf = (keys: string, place: Page | Locator) =>
    Promise.all([...keys].map((key) => Finger.over(place.getByRole('button', { name: key, exact: true }))));
  const finger = new Finger(page);
  await atRest(page);
  await finger.tapWithTwo(...(await spotsOf('2255', page)));
  await expect(page.getByTestId('amount')).toHaveText('¥2255');
  // Takes two digits off again: 2255 becomes 22, which is the amount paid at the end.
  await page.getByRole('button', { name: '删除' }).click({ clickCount: 2 });
  await submit.click();
  await sheet.waitFor();
  await atRest(page);
  const password = await spotsOf('123456', sheet);
  const [x, y] = password[1]!;
  // One finger goes down on 2 and slides 14 pixels while another touches 5. Both have to count,
  // which the two marks in the sheet show.
  await finger.slideBeside([x, y], [x, y + 14], password[4]!);
  await expect(sheet.locator('i')).toHaveCount(2);
  // Leaves the sheet with its two digits unsent, so the next one has to start empty.
  await page.goBack();
  await expect(sheet).toHaveCount(0);

  const endSlowMotion = await slowMotion(page);
  await submit.click();
  await sheet.waitFor();
  // Uses the spots measured when the sheet was last at rest. In slow motion the keys haven't
  // reached them yet, and the taps must count all the same.
  await finger.tapWithTwo(...password);
  await endSlowMotion();
  await expect(messages(page).getByText('¥22.00')).toBeVisible();
  expect(await balanceOf(service, 'demo1')).toBe(97_800);
});

test('a saved code is scanned and paid, also when the first answer is lost', async ({
  page,
  secondPhone,
  service,
}) => {
  await Promise.all([signIn(page, service, 'demo1'), signIn(secondPhone, service, 'demo2')]);
  await page.getByTestId('home').getByRole('button', { name: '我', exact: true }).click();
  await page.getByText('服务', { exact: true }).click();
  await page.getByText('零钱', { exact: true }).click();
  await page.getByText('个人收付款').click();
  await page.getByRole('button', { name: '收款设置' }).click();
  const amount = page.getByPlaceholder('收款金额（可不填）');
  await amount.fill('30');
  await page.getByRole('button', { name: '确定' }).click();
  await expect(amount).toHaveCount(0);
  await page.getByRole('button', { name: '收款设置' }).click();
  // The field has the focus already, but whoever taps it all the same types another amount, too.
  await amount.tap();
  const selected = () =>
    amount.evaluate((field: HTMLInputElement) => field.selectionEnd! - field.selectionStart!);
  // Five characters is the length of 30.00. With all of it selected, typing replaces the old
  // amount instead of adding to it.
  await expect.poll(selected).toBe(5);
  // The comma counts as a decimal point too: 12,5 becomes 12.50.
  await page.keyboard.type('12,5');
  await page.getByRole('button', { name: '确定' }).click();
  await expect(page.getByText('¥12.50')).toBeVisible();
  // The wait starts before the click, or a quick download could be over before anyone listens. The
  // file chooser below is handled the same way.
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: '保存收款码' }).click();
  const poster = await (await saving).path();

  await secondPhone.getByRole('button', { name: '添加', exact: true }).click();
  await secondPhone.getByText('扫一扫').click();
  const choosing = secondPhone.waitForEvent('filechooser');
  await secondPhone.getByRole('button', { name: '相册' }).click();
  await (await choosing).setFiles({
    name: 'code.png',
    mimeType: 'image/png',
    buffer: await (await import('node:fs/promises')).readFile(poster),
  });
  await expect(secondPhone.getByText('收款方已设定金额')).toBeVisible();
  await expect(secondPhone.getByText('付款给 林小满')).toBeVisible();
  const pay = secondPhone.getByRole('button', { name: '付款', exact: true });
  await secondPhone.route(
    '**/wallet/qr_pay',
    async (route) => {
      // The request reaches the service and is carried out there; only its answer is dropped.
      // Because of the limit to one time, the second attempt goes through untouched.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await pay.click();
  await typePin(secondPhone);
  await expect(secondPhone.getByText(/^网络异常，暂未确认是否支付成功/)).toBeVisible();
  await pay.click();
  await typePin(secondPhone);
  await expect(secondPhone.getByRole('heading', { name: '支付成功' })).toBeVisible();
  expect(await balanceOf(service, 'demo1')).toBe(101_250);
  // Charged once for two attempts: 100000 − 1250 = 98750. A second charge would leave 97500.
  expect(await balanceOf(service, 'demo2')).toBe(98_750);
});

test('a transfer cut off by a reload is still open afterwards, and paying again charges once', async ({
  page,
  service,
}) => {
  await signIn(page, service, 'demo1');
  const open = async () => {
    await openChat(page, '陈屿');
    await useTool(page, '转账');
  };
  const pay = async (amount: string) => {
    for (const key of amount) await page.getByRole('button', { name: key, exact: true }).click();
    await page.getByRole('button', { name: '转账', exact: true }).click();
    await typePin(page);
  };
  await open();
  const isTaken = new Promise<void>((resolve) => {
    // The service has the money, and the phone never hears of it.
    void page.route('**/wallet/transfer/send', (route) => route.fetch().then(() => resolve()), { times: 1 });
  });
  await pay('52');
  // Reloading earlier could cut the request off before the service has the money, and then there
  // would be nothing to recover.
  await isTaken;
  // Nor does it hear what became of the order.
  await page.route('**/wallet/order/status', (route) => route.abort());
  await page.reload();
  await open();
  const notice = page.getByText('¥52.00 暂未确认是否支付成功。可重试，不会重复扣款');
  await expect(notice).toBeVisible();
  await pay('52');
  await expect(page.getByText('此前已支付成功，没有重复扣款')).toBeVisible();
  await expect(messages(page).getByText('¥52.00')).toHaveCount(1);
  expect(await balanceOf(service, 'demo1')).toBe(94_800);

  await useTool(page, '转账');
  // Waits for the form first, since a missing notice proves nothing while the form itself is
  // missing.
  await expect(page.getByText('转账金额')).toBeVisible();
  await expect(notice).toHaveCount(0);
  await pay('52');
  await expect(messages(page).getByText('¥52.00')).toHaveCount(2);
  // With the earlier order settled, the same amount to the same person is a new payment: 100000 −
  // 2 × 5200 = 89600.
  expect(await balanceOf(service, 'demo1')).toBe(89_600);
});
