/*
 * Follows a post from its draft to a friend's feed and into a chat, with two signed-in pages on
 * one service. The first test cuts one upload off by a reload and then checks the same post on
 * both pages. The second holds the publish request back while another draft is written. Both set
 * their routes before the click that sends the request, because a route catches only what is sent
 * after it.
 */
import { expect, signIn, test } from './app';
import { holdBack } from './waits';

/**
 * The same picture stands first and last, so nine files hold eight different ones, and the checks
 * for 9 fail if duplicates are merged.
 */
const samples = ['sunrise', 'camp', 'cat', 'chart', 'city', 'flowers', 'hotpot', 'lesson', 'sunrise'].map(
  (name) => `devserver/static/samples/${name}.jpg`,
);

test('a moment survives a reload while it is written, reaches a friend once, and goes on into a chat', async ({
  page,
  secondPhone,
  service,
}) => {
  const discover = async () => {
    await page.getByRole('navigation').getByRole('button', { name: '发现' }).click();
    await page.getByRole('button', { name: '发布澜朵圈' }).first().click();
  };
  await Promise.all([signIn(page, service), signIn(secondPhone, service, 'demo2')]);
  await secondPhone.getByRole('navigation').getByRole('button', { name: '发现' }).click();
  const seen = secondPhone.getByRole('article').filter({ hasText: '山顶的日出' });
  await discover();
  await page.getByPlaceholder('这一刻的想法…').fill('山顶的日出');
  // The last picture is still on its way when the page goes.
  let uploads = 0;
  // The count goes up before it is compared, so requests 1 to 8 go on, while the ninth is neither
  // continued nor answered and stays open.
  await page.route('**/api/upload/image', (route) => (++uploads < 9 ? route.continue() : undefined));
  await page.getByRole('button', { name: '添加图片' }).click();
  // The wait begins before the click, since a chooser that opens while nobody listens would be
  // missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '从相册选择' }).click();
  await (await chooser).setFiles(samples);
  await expect(page.getByRole('button', { name: '上传中' })).toBeDisabled();
  // Nine requests sent and eight pictures removable means that exactly one upload is open when the
  // reload comes.
  await expect.poll(() => uploads).toBe(9);
  await expect(page.getByRole('button', { name: '移除图片' })).toHaveCount(8);

  // The route would outlive the reload and the count goes on from 9, so a repeated upload would be
  // number 10 and hang too.
  await page.unrouteAll();
  await page.reload();
  await discover();
  await expect(page.getByPlaceholder('这一刻的想法…')).toHaveValue('山顶的日出');
  await expect(page.getByRole('button', { name: '移除图片' })).toHaveCount(9);
  await page.getByRole('button', { name: '发表', exact: true }).click();
  const mine = page.getByRole('article').filter({ hasText: '山顶的日出' });
  await expect(mine.getByRole('button', { name: /^图片 \d/ })).toHaveCount(9);
  await expect(mine).toHaveCount(1);
  // Upright pictures show their middle, as the others do.
  const overhang = () =>
    mine
      .getByRole('button', { name: /^图片 \d/ })
      .evaluateAll((cells) => cells.map((cell) => cell.firstElementChild!.clientHeight - cell.clientHeight));
  // A picture 160 px high in a cell of 120 px would give 40. The poll allows for pictures that are
  // still loading, and the array also demands nine cells.
  await expect.poll(overhang).toEqual(Array(9).fill(0));

  // The friend looks at the feed and need not pull.
  await expect(seen.getByText('山顶的日出')).toBeInViewport({ ratio: 1 });
  await seen.getByRole('button', { name: '林小满' }).first().click();
  await secondPhone.getByRole('button', { name: '发消息' }).waitFor();
  await secondPhone.getByRole('button', { name: '澜朵圈', exact: true }).last().click();
  const today = secondPhone.getByRole('region', { name: '今天' });
  await expect(today.getByRole('button', { name: '山顶的日出' }).locator('img')).toHaveCount(9);

  await mine.getByRole('button', { name: '分享' }).click();
  await page.getByRole('button', { name: '澜朵好友' }).click();
  await page.getByRole('heading', { name: '转发到' }).waitFor();
  await page.getByRole('button', { name: '陈屿' }).last().click();
  await page.getByRole('button', { name: '完成(1)' }).click();
  await expect(page.getByText('已分享给好友')).toBeVisible();

  await secondPhone.reload();
  await secondPhone.getByTestId('home').getByText('林小满').first().click();
  await secondPhone.locator('[data-message]').last().getByText('山顶的日出').click();
  await expect(secondPhone.getByRole('heading', { name: '详情' })).toBeVisible();
  await expect(secondPhone.getByRole('button', { name: /^图片 \d/ })).toHaveCount(9);
});

test('a moment on its way is not offered again, and what is written meanwhile stays', async ({
  page,
  service,
}) => {
  const field = page.getByPlaceholder('这一刻的想法…');
  const publish = page.getByRole('button', { name: '发表', exact: true });
  const open = () => page.getByRole('button', { name: '发布澜朵圈' }).first().click();
  await signIn(page, service);
  await page.getByRole('navigation').getByRole('button', { name: '发现' }).click();
  await open();
  await field.fill('山顶的日出');
  const letGo = await holdBack(page, '**/api/im/moment/publish');
  await publish.click();
  await page.getByRole('button', { name: '取消' }).click();
  await page.getByRole('button', { name: '退出' }).click();
  await expect(field).toHaveCount(0);
  await open();
  await expect(page.getByText('上次的内容仍在发表')).toBeVisible();
  await expect(field).toHaveValue('');
  await field.fill('下山吃面');
  // The first post is let go while the second draft is in the field, so the publishing below also
  // shows that the draft outlived it.
  await letGo();
  await publish.click();
  // A count of exactly 1 catches a lost post as well as one sent twice.
  for (const text of ['山顶的日出', '下山吃面'])
    await expect(page.getByRole('article').filter({ hasText: text })).toHaveCount(1);
});
