/*
 * Checks three limits on an account: a computer's login that a phone grants and ends, a mode that
 * only a PIN lifts, and a group size that a paid membership raises. The page plays the phone,
 * while direct calls to the service stand in for the computer and for the group's owner adding
 * members. A refused call rejects with the service's message, and the tests match that text.
 */
import { encode } from 'uqr';
import { expect, me, signIn, test } from './app';

/**
 * Only qr_code is drawn for the phone to read. The secret stays with the asking side, which later
 * fetches its token with it.
 */
interface Ticket {
  secret: string;
  qr_code: string;
}

/** The code as a computer shows it. */
function drawCode(text: string): string {
  // Each dark module is a closed square of one unit, so column 3 in row 5 becomes M3 5h1v1h-1Z.
  const dark = encode(text, { border: 2 }).data.flatMap((row, y) =>
    row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1Z` : [])),
  );
  // The size includes the border, so both calls must ask for the same one, or the squares would
  // not fit the viewBox.
  const size = encode(text, { border: 2 }).size;
  return `<svg width="300" viewBox="0 0 ${size} ${size}"><path d="${dark.join('')}"/></svg>`;
}

test('a phone signs a computer in by its code, and out again', async ({ page, secondPhone, service }) => {
  const { secret, qr_code } = (await service.call('', '/api/login/pcTicket', {
    device_name: '书房的电脑',
  })) as Ticket;
  // The second phone signs in nowhere here and serves just as a screen to photograph the code
  // from.
  await secondPhone.setContent(drawCode(qr_code));
  const picture = await secondPhone.locator('svg').screenshot();

  await signIn(page, service);
  await page.getByTestId('home').getByRole('button', { name: '添加', exact: true }).tap();
  await page.getByText('扫一扫', { exact: true }).tap();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '相册', exact: true }).click();
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer: picture });
  await expect(page.getByRole('heading', { name: '在“书房的电脑”上登录澜朵？' })).toBeVisible();
  await page.getByRole('button', { name: '登录', exact: true }).tap();
  // The result is asked for once, without repeating, so the test first waits until the phone has
  // finished and closed the scanner.
  await expect(page.getByTestId('scanner')).toHaveCount(0);
  const { token } = (await service.call('', '/api/login/pcResult', { secret })) as { token: string };
  // This call must succeed here, so that its rejection at the end can be put down to the logout.
  await service.call(token, '/api/user/info');

  await page.getByText('已登录Windows电脑').tap();
  await page.getByRole('button', { name: '退出电脑登录' }).tap();
  await page.getByRole('button', { name: '退出', exact: true }).tap();
  await expect(page.getByText('已登录Windows电脑')).toHaveCount(0);
  await expect(service.call(token, '/api/user/info')).rejects.toThrow('已在手机上退出电脑登录');
});

test('a minor sends no red packet until the guardian’s PIN is given', async ({ page, service }) => {
  await signIn(page, service);
  const home = page.getByTestId('home');
  const openSettings = async () => {
    await me(page).click();
    await home.getByRole('button', { name: '设置' }).click();
    await page.getByRole('button', { name: '未成年人模式' }).click();
  };
  await openSettings();
  await page.getByRole('button', { name: '开启未成年人模式' }).click();
  const newPin = page.getByRole('textbox', { name: '设置监护人密码' });
  await newPin.pressSequentially('25');
  // The tap lands near the field's left edge in the middle of typing. If it moved the caret to the
  // front, the PIN would become 8025 and the second entry would not match.
  await newPin.tap({ position: { x: 20, y: 20 } });
  await page.keyboard.type('80');
  await page.getByRole('textbox', { name: '再次输入监护人密码' }).pressSequentially('2580');
  await expect(page.getByRole('heading', { name: '未成年人模式已开启' })).toBeVisible();

  const openRedPacket = async () => {
    // The app opens on the list of chats, and the mode has outlived it.
    await page.reload();
    await home.getByText('陈屿').first().click();
    await page.getByRole('button', { name: '更多', exact: true }).click();
    await page.getByRole('button', { name: '红包', exact: true }).click();
  };
  await openRedPacket();
  await expect(page.getByText('未成年人模式下不可使用此功能')).toBeVisible();
  await page.reload();
  await openSettings();
  await page.getByRole('button', { name: '关闭未成年人模式' }).click();
  const pin = page.getByRole('textbox', { name: '输入监护人密码' });
  await pin.pressSequentially('0000');
  await expect(page.getByText('监护人密码错误')).toBeVisible();
  // Nothing clears the field in between, so it must have emptied itself after the wrong PIN, or it
  // would hold 00002580.
  await pin.pressSequentially('2580');
  await expect(page.getByRole('heading', { name: '未成年人模式未开启' })).toBeVisible();
  await openRedPacket();
  await expect(page.getByRole('button', { name: '塞钱进红包' })).toBeVisible();
});

test('a membership paid from the wallet lets a full group grow', async ({ page, service }) => {
  const { token } = await service.logIn('demo2');
  const group = { name: '读书会', member_ids: [1] };
  const { group_id } = (await service.call(token, '/api/im/group/create', group)) as { group_id: string };
  // With the owner and member 1, these 498 make 500, so the next one is refused.
  await service.control('crowd', { count: 498, group_id });
  // It logs in anew on each call, so the second attempt doesn't depend on a token from before the
  // page signed in.
  const add = async () => {
    const { token } = await service.logIn('demo2');
    return service.call(token, '/api/im/group/members/add', { group_id, member_ids: [3] });
  };
  await expect(add()).rejects.toThrow('群成员已达上限 500 人');

  await signIn(page, service, 'demo2');
  await me(page).click();
  await page.getByRole('button', { name: '去开通' }).click();
  await page.getByRole('radio', { name: '月度会员' }).click();
  await page.getByRole('button', { name: '立即开通 ¥18.00' }).click();
  // The digits go to the keyboard and not to a named field, so typing has to wait until the empty
  // PIN entry is shown.
  await page.getByLabel('已输入 0 位').waitFor();
  await page.keyboard.type('123456');
  await expect(page.getByRole('heading', { name: '你已是澜朵会员' })).toBeVisible();
  // The very call that was refused above must now go through, and a rejection fails the test.
  await add();
});
