/*
 * Tests a chat as its users meet it: writing, quoting, recalling, groups, lost connections,
 * keyboards, and above all that the list holds its place. Most tests sign in one or two phones
 * with `chatting` and act through `say` and `choose`, while the service plays the other people,
 * which needs no page. The list counts its scroll position from the newest message at zero to
 * negative values further up; `gap` and `scrollTo` hide that sign. `places` records where rows
 * lie, and a later look at the same rows tells whether anything moved.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, type LocalService, signIn, test } from './app';
import { Finger } from './Finger';
import { atRest, frames } from './waits';

const designers = '产品设计部';

async function openChat(page: Page, title: string): Promise<void> {
  await page.getByTestId('home').getByText(title).first().click();
  await page.getByTestId('chat').waitFor();
}

/** The page of a signed-in user with a chat open. */
async function chatting(page: Page, service: LocalService, username: string, title: string): Promise<Page> {
  await signIn(page, service, username);
  await openChat(page, title);
  return page;
}

/**
 * The name of the button has to match exactly, as others, such as `发送朋友验证`, begin with the same
 * word.
 */
const say = async (page: Page, text: string) => {
  await page.getByRole('textbox', { name: '输入消息' }).fill(text);
  await page.getByTestId('chat').getByRole('button', { name: '发送', exact: true }).click();
};

/**
 * Finds the newest row with the text anywhere in it, anew at each use. A reply that quotes the
 * text matches as well, so after one this no longer leads to the quoted message.
 */
const rowWith = (page: Page, text: string) => page.locator('[data-message]', { hasText: text }).last();

/**
 * Takes the oldest message whose text is exactly this, which leaves out later replies that quote
 * it. The right click stands for a long press.
 */
async function choose(page: Page, message: string, action: string): Promise<void> {
  await page.getByTestId('messages').getByText(message, { exact: true }).first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: action }).click();
}

/**
 * Distance from the newest message in pixels; zero means that the list is at its end.
 */
const gap = (page: Page) => page.getByTestId('messages').evaluate((area) => Math.abs(area.scrollTop));

/** Leads the list to a distance from the newest message, by a finger's means. */
async function scrollTo(page: Page, distance: number): Promise<void> {
  // The browser cuts a distance beyond the oldest message down to what is possible, so a huge one
  // means the top.
  await page.getByTestId('messages').evaluate((area, distance) => {
    area.scrollTop = -distance;
  }, distance);
  // Gives the page some frames to react before anybody measures.
  await frames(page, 4);
}

/** Where messages lie, to the pixel: those of an earlier look, or all that are on the screen. */
const places = (page: Page, earlier?: Record<string, number>) =>
  page.getByTestId('messages').evaluate((area, earlier) => {
    // Without `earlier`, a row counts if it lies wholly inside the list: in an area from 100 to
    // 700, one from 120 to 180 does and one from 90 to 150 doesn't. With it, the rows named there
    // are reported even if they have left the screen, so a shift shows as a changed number and a
    // lost row as a missing one.
    const { top, bottom } = area.getBoundingClientRect();
    const rows = [...area.querySelectorAll<HTMLElement>('[data-message]')].map((row) => ({
      id: row.dataset.message,
      box: row.getBoundingClientRect(),
    }));
    return Object.fromEntries(
      rows
        .filter(({ id, box }) => (earlier ? id! in earlier : box.top > top && box.bottom < bottom))
        .map(({ id, box }) => [id, Math.round(box.top)]),
    );
  }, earlier);

test('two people write, read, quote and recall', async ({ page, secondPhone, service }) => {
  const [xiaoman, chenyu] = await Promise.all([
    chatting(page, service, 'demo1', '陈屿'),
    chatting(secondPhone, service, 'demo2', '林小满'),
  ]);
  await say(xiaoman, '到楼下了');
  await expect(rowWith(chenyu, '到楼下了')).toBeInViewport();
  // The other phone has this chat open, so the message is read without further ado.
  await expect(rowWith(xiaoman, '到楼下了')).toContainText('已读');

  await choose(chenyu, '到楼下了', '回复');
  await say(chenyu, '马上来');
  await expect(rowWith(xiaoman, '马上来')).toContainText('到楼下了');

  // The reply now shows the same text as a quote; `choose` takes the first match and so the
  // message itself.
  await choose(xiaoman, '到楼下了', '撤回');
  await expect(xiaoman.getByText('你撤回了一条消息').last()).toBeVisible();
  await expect(chenyu.getByText('对方撤回了一条消息').last()).toBeVisible();
  // The line that replaces a recalled message has another height, and the list has to stay at its
  // end all the same.
  await expect.poll(() => gap(chenyu)).toBe(0);
});

test('what is written after a flight to the east comes last', async ({
  browser,
  contextOptions,
  service,
}) => {
  // The browser takes one zone from its tester only.
  const context = await browser.newContext({ ...contextOptions, timezoneId: undefined });
  const page = await context.newPage();
  // The zone is changed through Chromium's own protocol, as a context's zone is otherwise fixed
  // when it is made.
  const device = await context.newCDPSession(page);
  const travelTo = async (timezoneId: string) => {
    await device.send('Emulation.setTimezoneOverride', { timezoneId: '' });
    await device.send('Emulation.setTimezoneOverride', { timezoneId });
  };
  await travelTo('Asia/Shanghai');
  await chatting(page, service, 'demo1', '陈屿');
  await say(page, '要起飞了');
  await expect(rowWith(page, '要起飞了')).toContainText('已发送');
  // Clocks in Tokyo are an hour ahead of Shanghai. If messages were put in order by the local
  // reading, this one, sent at 12:00 but read as 13:00, would come after the answer of 12:01.
  await travelTo('Asia/Tokyo');
  await say(page, '到了');
  // The answer may be written only once this has reached the service, or their order would be
  // open.
  await expect(rowWith(page, '到了')).toContainText('已发送');
  await service.say('demo2', 1, '好快');
  await expect(page.locator('[data-message]').last()).toContainText('好快');
  await expect(page.locator('[data-message]').nth(-2)).toContainText('到了');
  await context.close();
});

test('a finger at the lower edge of an entry of the message menu takes that entry', async ({
  page,
  service,
}) => {
  await chatting(page, service, 'demo1', '陈屿');
  const message = rowWith(page, '七点半，我先去排号');
  await message.getByText('七点半').click({ button: 'right' });
  // The menu has to stand still before it is measured.
  await atRest(page);
  const reply = page.getByRole('menuitem', { name: '回复' });
  const { height } = (await reply.boundingBox())!;
  // The offset counts from the middle: for an entry 48 px high it is 21 px down, which leaves 3 px
  // to the lower edge.
  await new Finger(page).tap(await Finger.over(reply, [0, height / 2 - 3]));
  await expect(page.getByRole('textbox', { name: '输入消息' })).toBeFocused();
  // A tap that landed on a neighbouring entry could have taken the message away.
  await expect(message).toBeVisible();
});

test('a menu that stayed open acts on what has become of its message', async ({
  page,
  secondPhone,
  service,
}) => {
  const [xiaoman, chenyu] = await Promise.all([
    chatting(page, service, 'demo1', '陈屿'),
    chatting(secondPhone, service, 'demo2', '林小满'),
  ]);
  // Opens the menu and leaves it, unlike `choose`, so that the message can change beneath it.
  const openMenu = (phone: Page, text: string) =>
    rowWith(phone, text).getByText(text).click({ button: 'right' });
  await say(xiaoman, '说错了');
  await openMenu(chenyu, '说错了');
  await choose(xiaoman, '说错了', '撤回');
  await expect(chenyu.getByText('对方撤回了一条消息').last()).toBeVisible();
  // The menu was opened before the recall, so the entry is still there; choosing it has to find
  // out what became of the message.
  await chenyu.getByRole('menuitem', { name: '转发' }).click();
  await expect(chenyu.getByText('消息已撤回')).toBeVisible();

  // With the link cut again and again and the present one dropped, the next message stays unsent
  // and its menu opens on that state.
  await service.control('rule', { path: '/ws', cut: true, times: 1000 });
  await service.control('drop', { uid: 1 });
  await say(xiaoman, '在路上');
  await openMenu(xiaoman, '在路上');
  // A rule without `cut` lets the link stand again, and the waiting message goes out.
  await service.control('rule', { path: '/ws' });
  await expect(rowWith(xiaoman, '在路上')).not.toContainText('发送中');
  // The menu dates from before the message was sent, yet the deletion has to reach the one that
  // the service now has.
  await xiaoman.getByRole('menuitem', { name: '删除' }).click();
  const history = async () => {
    // Signing demo1 in here ends the session of the page. That is why the page is looked at first
    // and the history asked for last.
    const token = await service.tokenOf('demo1');
    const { list } = (await service.call(token, '/api/im/message/history?peer_uid=2&limit=2')) as {
      list: { content: { text: string } }[];
    };
    return list.map(({ content }) => content.text);
  };
  await expect(rowWith(xiaoman, '在路上')).toHaveCount(0);
  expect(await history()).not.toContain('在路上');
});

test.describe('with a mouse and a keyboard', () => {
  // Replaces the phone's settings for this group, so the app finds a device without touch.
  test.use({ isMobile: false, hasTouch: false });

  test('menus and emoji leave the focus to the field', async ({ page, service }) => {
    await chatting(page, service, 'demo1', '陈屿');
    const field = page.getByRole('textbox', { name: '输入消息' });
    await field.click();
    // Choosing from a menu takes a click elsewhere, after which the keys typed next still have to
    // land in the field.
    await choose(page, '火锅？', '复制');
    await expect(field).toBeFocused();
    await page.keyboard.type('走');
    await page.getByRole('button', { name: '表情', exact: true }).click();
    await page.getByRole('button', { name: '微笑', exact: true }).click();
    await page.keyboard.type('吧');
    await page.keyboard.press('Enter');
    await expect(rowWith(page, '走').getByAltText('[微笑]')).toBeVisible();
    await expect(rowWith(page, '走')).toContainText('吧');
  });

  test('after a look at something else one types on', async ({ page, service }) => {
    await chatting(page, service, 'demo1', '陈屿');
    const field = page.getByRole('textbox', { name: '输入消息' });
    // Both buttons lead to a page that takes the field away; Escape leads back, and typing can go
    // on without a click.
    for (const name of ['陈屿', '聊天详情']) {
      await page.getByTestId('chat').getByRole('button', { name, exact: true }).last().click();
      await expect(field).toHaveCount(0);
      await page.keyboard.press('Escape');
      await expect(field).toBeFocused();
    }
    await choose(page, '火锅？', '多选');
    await page.getByRole('button', { name: '取消选择' }).click();
    await expect(field).toBeFocused();
  });

  test('a chat can be written in and its messages handled by keys alone', async ({ page, service }) => {
    await chatting(page, service, 'demo1', '陈屿');
    // Nobody has clicked: with a keyboard at hand the field has the focus at once. On a phone it
    // must not, as a later test checks.
    await expect(page.getByRole('textbox', { name: '输入消息' })).toBeFocused();
    await page.keyboard.type('收到');
    await page.keyboard.press('Enter');
    await expect(rowWith(page, '收到')).toBeVisible();

    const menu = page.getByRole('menu');
    // Two steps back from the field lead into the messages.
    for (let stops = 0; stops < 2; stops++) await page.keyboard.press('Shift+Tab');
    // The keys' counterpart to a right click, on whatever has the focus.
    await page.keyboard.press('Shift+F10');
    await expect(menu).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(menu).toHaveCount(0);
    // Works without tabbing again only if closing the menu gave the focus back to the message.
    await page.keyboard.press('Shift+F10');
    await menu.getByRole('menuitem', { name: '多选' }).press('Enter');
    await expect(page.getByText('已选择 1 条')).toBeVisible();
    // Enter turns the selection of the focused message round, here from one to none.
    await page.keyboard.press('Enter');
    await expect(page.getByText('已选择 0 条')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(page.getByRole('textbox', { name: '输入消息' })).toBeVisible();
    // The field is back, but the focus stays with the message where the user was.
    await expect(page.locator('[data-message]').locator(':focus')).toHaveCount(1);
  });
});

test('a group mentions, counts its readers and silences', async ({ page, secondPhone, service }) => {
  const [xiaoman, chenyu] = await Promise.all([
    chatting(page, service, 'demo1', designers),
    chatting(secondPhone, service, 'demo2', designers),
  ]);
  const field = xiaoman.getByRole('textbox', { name: '输入消息' });
  // Typed as a key, since it is the sign itself that opens the list of members.
  await field.pressSequentially('@');
  await expect(xiaoman.getByRole('dialog')).toHaveCSS('outline-style', 'none');
  await xiaoman.getByRole('dialog').getByText('陈屿').click();
  await xiaoman.getByRole('dialog').getByRole('button', { name: '完成(1)' }).click();
  // `fill` would replace the content and with it the mention just put in.
  await field.pressSequentially('带上水');
  await xiaoman.getByRole('button', { name: '发送', exact: true }).click();
  await expect(rowWith(chenyu, '@陈屿 带上水')).toContainText('林小满');
  // The one reader is the second phone, which has the group open.
  await expect(rowWith(xiaoman, '@陈屿 带上水')).toContainText('1人已读');

  // demo6 may silence members here and has no page in this test, so signing in disturbs nobody.
  const token = await service.tokenOf('demo6');
  const groups = (await service.call(token, '/api/im/group/list')) as { name: string; group_id: string }[];
  const { group_id } = groups.find(({ name }) => name === designers)!;
  await service.call(token, '/api/im/group/members/mute', { group_id, user_id: 2, mute: true });
  await expect(chenyu.getByText('禁言中')).toBeVisible();
  await expect(chenyu.getByRole('textbox', { name: '输入消息' })).toHaveCount(0);
  await expect(chenyu.getByText('你已被禁言')).toBeVisible();
});

test('somebody who is no friend any more asks to be one, and can write again', async ({ page, service }) => {
  const token = await service.tokenOf('demo2');
  // The friendship is ended from the other side and before demo1 signs in, so the page learns of
  // it through the message it fails to send.
  await service.call(token, '/api/im/friend/delete', { friend_id: 1 });
  await chatting(page, service, 'demo1', '陈屿');
  await say(page, '还在吗');
  await page.getByRole('button', { name: '发送朋友验证' }).click();
  await page.getByLabel('发送朋友验证申请').fill('是我，小满');
  await page.getByRole('button', { name: '发送', exact: true }).click();
  await expect(page.getByText('好友申请已发送')).toBeVisible();

  const [apply] = (await service.call(token, '/api/im/friend/apply/list')) as Record<string, unknown>[];
  expect(apply).toMatchObject({ from_uid: 1, message: '是我，小满', status: 'pending' });
  await service.call(token, '/api/im/friend/apply/handle', { apply_id: apply!.apply_id, action: 'accept' });
  // Waiting for this line makes sure that the page knows of the new friendship before it writes
  // again.
  await expect(page.getByTestId('messages').getByText('以上是打招呼的消息')).toBeVisible();
  await say(page, '又见面了');
  await expect(rowWith(page, '又见面了')).toContainText('已发送');
});

test('what was missed while offline comes without a gap', async ({ page, service }) => {
  await chatting(page, service, 'demo1', '陈屿');
  await page.context().setOffline(true);
  // Ends the link that stands, while being offline keeps the app from making another.
  await service.control('drop', { uid: 1 });
  await expect(page.getByText('连接中…')).toBeVisible();
  await say(page, '地铁里没信号');
  await expect(rowWith(page, '地铁里没信号')).toContainText('发送中');

  const token = await service.tokenOf('demo2');
  // The calls come from the test and not from the browser, so they get through. Each waits for the
  // one before, which makes the numbers the true order.
  for (let number = 1; number <= 100; number++)
    await service.call(token, '/api/im/chat/send', {
      to_uid: 1,
      msg_type: 'text',
      content: { text: `第${number}条` },
    });
  await page.context().setOffline(false);
  // Either word will do, as the message may be read as soon as it is sent.
  await expect(rowWith(page, '地铁里没信号')).toContainText(/已发送|已读/);
  await expect(rowWith(page, '第100条')).toBeVisible();

  // Reaching the top makes the app fetch older messages, which moves the top further away, so this
  // scrolls until the first one is there. The exact match keeps `第1条` apart from `第10条` and
  // `第100条`.
  await expect(async () => {
    await scrollTo(page, 1e6);
    expect(await page.getByText('第1条', { exact: true }).count()).toBe(1);
  }).toPass();
  const numbers = await page
    .locator('[data-message]')
    .getByText(/^第\d+条$/)
    .allTextContents();
  // Equality with the whole row of numbers rules out gaps, doubles and a wrong order at once.
  expect(numbers).toEqual(Array.from({ length: 100 }, (_, index) => `第${index + 1}条`));
});

test('nothing moves for somebody who reads', async ({ page, service }) => {
  await service.control('fill', { conversation_id: 'p_1_2', count: 120 });
  await chatting(page, service, 'demo1', '陈屿');
  const rows = page.locator('[data-message]');
  // The list has to be long enough before the scroll, or it would stop short of 1500.
  await expect.poll(() => rows.count()).toBeGreaterThanOrEqual(30);
  await scrollTo(page, 1500);
  const before = await places(page);
  // An empty look would equal any later one, so some rows must have been in sight.
  expect(Object.keys(before).length).toBeGreaterThan(3);

  const token = await service.tokenOf('demo2');
  for (const text of ['新消息一', '新消息二'])
    await service.call(token, '/api/im/chat/send', { to_uid: 1, msg_type: 'text', content: { text } });
  // Exact, because `12条新消息` would contain the name too.
  const toNewest = page.getByRole('button', { name: '2条新消息', exact: true });
  await expect(toNewest).toBeVisible();
  expect(await places(page, before)).toEqual(before);

  // As a picture does whose measures nobody has stated.
  await rowWith(page, '新消息一').evaluate((row) => row.style.setProperty('padding-bottom', '77px'));
  await frames(page, 2);
  expect(await places(page, before)).toEqual(before);

  // Older history arrives above.
  const count = await rows.count();
  // The greatest possible distance: a content of 5000 px in an area of 700 gives 4300. The scroll
  // to 300 px short of it comes near enough to the top to have older messages fetched.
  const extent = await page.getByTestId('messages').evaluate((area) => area.scrollHeight - area.clientHeight);
  await scrollTo(page, extent - 300);
  // Taken right after the scroll, before the older messages arrive; the rows seen now are then
  // compared with themselves.
  const higher = await places(page);
  await expect.poll(() => rows.count()).toBeGreaterThan(count);
  expect(await places(page, higher)).toEqual(higher);

  await toNewest.click();
  await expect(rowWith(page, '新消息二')).toBeInViewport();
  await expect.poll(() => gap(page)).toBe(0);
});

test('new messages move nothing under a finger that has begun to scroll up', async ({ page, service }) => {
  await service.control('fill', { conversation_id: 'p_1_2', count: 60 });
  await chatting(page, service, 'demo1', '陈屿');
  await expect.poll(() => page.locator('[data-message]').count()).toBeGreaterThanOrEqual(30);
  const finger = new Finger(page);
  const [x, y] = await Finger.over(page.getByTestId('messages'));
  await finger.down([x, y]);
  // A finger moving down draws older messages into sight. It stays on the screen, since correcting
  // the position during a touch is the case in question.
  await finger.slide([x, y], [x, y + 90]);
  // Less than the 90 px of the finger, as part of its way passes before the list begins to follow.
  await expect.poll(() => gap(page)).toBeGreaterThan(30);
  await frames(page, 4);
  const before = await places(page);
  for (const text of ['手指下一', '手指下二']) await service.say('demo2', 1, text);
  // The row is there but lies below what can be seen, so only its presence is asked for.
  await expect(rowWith(page, '手指下二')).toBeAttached();
  await frames(page, 4);
  expect(await places(page, before)).toEqual(before);
  // The finger still moves the list.
  await finger.slide([x, y + 90], [x, y + 140]);
  await frames(page, 4);
  const [id, top] = Object.entries<number>(before)[0]!;
  // After 50 px more of the finger, a row that lay at 200 has to be below 230. This shows that
  // holding the list still has not cut it off from the touch.
  expect((await places(page))[id]).toBeGreaterThan(top + 30);
  await finger.lift();
});

/** What browsers do when a keyboard of 300 px comes. */
for (const [way, area] of [
  ['makes the window shorter', undefined],
  ['lies over the window', { height: 544, pageTop: 0 }],
  ['lies over the window, which moves up behind it', { height: 544, pageTop: 300 }],
] as const)
  test(`title bar and input stay in sight when the keyboard ${way}`, async ({ page, service }) => {
    // A keyboard lying over the window leaves the window's size alone and changes only the visual
    // viewport, so that is replaced by an object the test can set. It has to be there before the
    // app first looks.
    if (area)
      await page.addInitScript(() => {
        const fake = Object.assign(new EventTarget(), { height: 844, pageTop: 0, scale: 1 });
        Object.defineProperty(window, 'visualViewport', { value: fake });
      });
    const setArea = (state: object) =>
      page.evaluate((state) => {
        // The new values are in place before the event, as with a real viewport.
        Object.assign(visualViewport!, state).dispatchEvent(new Event('resize'));
      }, state);
    /** From the top of what can be seen. */
    const places = async (top: number) => {
      // Gives the top of the title bar and the lower end of the input, both counted from the upper
      // edge of what is visible. With `pageTop` 300, a title at 300 and an input ending at 844
      // give 0 and 544.
      const title = await page.getByTestId('chat').locator('header').boundingBox();
      const input = await page.getByRole('region', { name: '输入' }).boundingBox();
      return [title!.y - top, input!.y + input!.height - top];
    };
    await signIn(page, service);
    await openChat(page, '陈屿');
    await page.getByRole('textbox', { name: '输入消息' }).click();
    await (area ? setArea(area) : page.setViewportSize({ width: 390, height: 544 }));
    // Of 844 px the keyboard takes 300, so the two ends have to be 544 apart.
    await expect.poll(() => places(area?.pageTop ?? 0)).toEqual([0, 544]);
    await (area ? setArea({ height: 844, pageTop: 0 }) : page.setViewportSize({ width: 390, height: 844 }));
    await expect.poll(() => places(0)).toEqual([0, 844]);
  });

test('a chat opens at the newest message, and keyboard and sheet leave it there', async ({
  page,
  service,
}) => {
  // The chat is opened once and left, so the opening that is measured finds its messages already
  // known.
  await signIn(page, service);
  await openChat(page, '陈屿');
  await page.getByRole('button', { name: '返回' }).last().click();
  await expect(page.getByTestId('chat')).toHaveCount(0);

  // Every frame of the opening shows the same messages in the same places.
  const looks = page.evaluate(async () => {
    const seen = new Set<string>();
    // Frames count only once the list exists, so the 60 are not used up by waiting for the chat.
    for (let framesLeft = 60; framesLeft > 0; ) {
      await new Promise(requestAnimationFrame);
      const area = document.querySelector('[data-testid=messages]');
      const rows = area?.querySelectorAll<HTMLElement>('[data-message]');
      const last = rows?.[rows.length - 1];
      if (!area) continue;
      framesLeft--;
      const bottom = area.getBoundingClientRect().bottom;
      // Newest message and its distance from the lower edge as one text. A frame that shows the
      // list still empty yields `undefined` and so a second entry.
      seen.add(
        `${last?.dataset.message} ${Math.round(bottom - (last?.getBoundingClientRect().bottom ?? 0))}`,
      );
    }
    return [...seen];
  });
  await openChat(page, '陈屿');
  expect(await looks).toHaveLength(1);
  // It would call the keyboard.
  await expect(page.getByRole('textbox', { name: '输入消息' })).not.toBeFocused();

  const last = page.locator('[data-message]').last();
  // The space between the newest message and the input: a bar at 780 and a row at 700 that is 68
  // high leave 12. It must stay the same whatever opens below.
  const room = async () => {
    const [row, bar] = await Promise.all([
      last.boundingBox(),
      page.getByRole('region', { name: '输入' }).boundingBox(),
    ]);
    return Math.round(bar!.y - row!.y - row!.height);
  };
  const closed = await room();
  await page.getByRole('button', { name: '表情' }).click();
  await expect(page.getByRole('button', { name: '键盘' })).toBeVisible();
  await expect.poll(room).toBe(closed);
  // The phone's own keyboard takes the sheet's place and makes the page shorter.
  await page.getByRole('textbox', { name: '输入消息' }).click();
  // The test's browser has no keyboard on the screen, so the window is made shorter as one would
  // do.
  await page.setViewportSize({ width: 390, height: 560 });
  await expect(last).toBeInViewport();
  await expect.poll(room).toBe(closed);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByRole('button', { name: '表情' }).click();
  // A touch on the messages puts the sheet away.
  await page.getByTestId('messages').click({ position: { x: 195, y: 20 } });
  await expect(page.getByRole('button', { name: '表情' })).toBeVisible();
  await expect.poll(room).toBe(closed);

  // The phone's back button closes one thing at a time.
  await page.getByRole('button', { name: '表情' }).click();
  await page.goBack();
  await expect(page.getByRole('button', { name: '表情' })).toBeVisible();
  await expect.poll(room).toBe(closed);
  await page.goBack();
  await expect(page.getByTestId('chat')).toHaveCount(0);
});

test('a way leads up to the first unread message until that has been seen', async ({ page, service }) => {
  await signIn(page, service);
  const token = await service.tokenOf('demo2');
  const pill = page.getByRole('button', { name: /条新消息$/ });
  // Both ways run in the same chat, so each has its own word in the texts. The chat is left at the
  // end of a round, so that the next messages count as unread.
  for (const wayUp of ['tap', 'scroll']) {
    const sent: { msg_id: string }[] = [];
    for (let number = 1; number <= 30; number++) {
      // The last message quotes the fourteenth, which has index 13. For the others `quote` is
      // false, and spreading that adds nothing.
      const quote = number === 30 && { msg_id: sent[13]!.msg_id, text: `${wayUp}14` };
      const content = { text: `${wayUp}${number}`, ...(quote && { quote }) };
      const message = { to_uid: 1, msg_type: 'text', content };
      sent.push((await service.call(token, '/api/im/chat/send', message)) as { msg_id: string });
    }
    await openChat(page, '陈屿');
    await expect(pill).toBeVisible();
    // Looking at another message leaves the way up.
    const messages = page.getByTestId('messages');
    // The quote leads to the fourteenth message, which is above the screen but still below the
    // first unread one.
    await messages.getByRole('button', { name: `${wayUp}14` }).click();
    await expect(messages.getByText(`${wayUp}14`, { exact: true }).first()).toBeInViewport();
    await atRest(page);
    await expect(pill).toBeVisible();
    if (wayUp === 'tap') await pill.click();
    else await scrollTo(page, 1600);
    // Exact, as `tap1` is also the beginning of `tap10`. Once this message is in sight, the button
    // has served its purpose and goes.
    await expect(messages.getByText(`${wayUp}1`, { exact: true })).toBeInViewport();
    await expect(pill).toHaveCount(0);
    await page.getByRole('button', { name: '返回' }).last().click();
    await expect(page.getByTestId('chat')).toHaveCount(0);
  }
});

test('a notice hides neither the first messages of its group nor the way to select them', async ({
  page,
  service,
}) => {
  const { token } = await service.logIn('demo2');
  const group = { name: '早餐会', member_ids: [1] };
  const { group_id } = (await service.call(token, '/api/im/group/create', group)) as { group_id: string };
  await service.call(token, '/api/im/group/profile', { group_id, notice: '明天九点' });
  // Enough messages to fill more than a screen, so that the first line of the group has to be
  // scrolled to.
  await service.control('fill', { conversation_id: `g_${group_id}`, count: 25 });
  await signIn(page, service);
  await openChat(page, group.name);
  const notice = page.getByText('群公告：明天九点');
  await expect(notice).toBeVisible();
  // An element that isn't there counts as hidden. With a notice from 56 to 96, one that starts at
  // 96 is below it and one at 90 isn't.
  const isBelowNotice = async (element: Locator) => {
    const [box, above] = [await element.boundingBox(), await notice.boundingBox()];
    return !!box && !!above && box.y >= above.y + above.height;
  };
  await say(page, '收到');
  await choose(page, '收到', '多选');
  await scrollTo(page, 100_000);
  // Older messages may still be on their way after the scroll, so the place is asked for until it
  // fits.
  await expect.poll(() => isBelowNotice(page.getByText('群聊已创建，快来打个招呼吧'))).toBe(true);
  expect(await isBelowNotice(page.getByRole('button', { name: '选到这里' }))).toBe(true);
});
