/*
 * Tests what members, admins and owners of a group may do, and how soon the others see it. The
 * tests prepare roles, mutes and messages through service.call with a member's token, or act on
 * one phone and watch another. Some hold a request back to see what happens when its answer comes
 * late. Most work with one prepared group, whose id is looked up by name and whose seven members
 * are the starting point for the counts. Service.control steers the service itself, for example
 * its clock.
 */
import type { Page } from '@playwright/test';
import { expect, type LocalService, signIn, test } from './app';
import { atRest, holdBack } from './waits';

const groupName = '云顶徒步小队';
/**
 * Pages that lie under the current one can stay in the document with buttons of the same name. The
 * last match belongs to the page opened latest. A string matches as a substring, so short names
 * need care.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const back = (page: Page) => button(page, '返回').click();

/**
 * The account behind the token must belong to the group, as the lookup goes through its own list.
 * With no match, reading group_id throws.
 */
async function groupIdOf(service: LocalService, token: string): Promise<string> {
  const groups = (await service.call(token, '/api/im/group/list')) as { group_id: string; name: string }[];
  return groups.find(({ name }) => name === groupName)!.group_id;
}

/**
 * Expects the home page and the group with its seven members, so it can't serve after somebody has
 * joined or left, nor for another group.
 */
async function openInfo(page: Page): Promise<void> {
  await page.getByTestId('home').getByText(groupName).first().click();
  await page.getByTestId('messages').waitFor();
  await button(page, '群设置').click();
  await expect(page.getByText('聊天信息(7)')).toBeVisible();
}

/** Two members look at the group's page, each on a phone of their own. */
async function meet(service: LocalService, ...members: [page: Page, username: string][]): Promise<void> {
  // The phones run side by side, but on each one the sign-in must finish before the group can be
  // opened.
  await Promise.all(
    members.map(async ([page, username]) => {
      await signIn(page, service, username);
      await openInfo(page);
    }),
  );
}

test('a member becomes an admin and a member again, at once on their own phone', async ({
  page: owner,
  secondPhone: member,
  service,
}) => {
  await meet(service, [owner, 'demo1'], [member, 'demo2']);
  await expect(member.getByRole('button', { name: '群管理' })).toHaveCount(0);
  // A right click opens the menu of a member, as a long press would on a phone.
  await button(owner, '陈屿').click({ button: 'right' });
  await button(owner, '设为管理员').click();
  // The member's page has been open all along and isn't reloaded, so the new role must reach it by
  // itself.
  await expect(button(member, '群管理')).toBeVisible();
  await button(owner, '陈屿').click({ button: 'right' });
  await button(owner, '取消管理员').click();
  await expect(member.getByRole('button', { name: '群管理' })).toHaveCount(0);
});

test('an admin silences a member and lets them speak again', async ({
  page: admin,
  secondPhone: member,
  service,
}) => {
  await meet(service, [admin, 'demo4'], [member, 'demo2']);
  // Whether one may write shows where the chat has its input, so the member leaves the group's
  // page for the chat.
  await back(member);
  await button(admin, '群管理').click();
  // Anchored at the start so that a name with '禁言' further in, such as '定时全体禁言', doesn't match.
  await button(admin, /^禁言/).click();
  await admin.getByRole('switch', { name: '陈屿' }).click();
  await expect(member.getByRole('button', { name: '禁言中' })).toBeVisible();
  await admin.getByRole('switch', { name: '陈屿' }).click();
  await expect(member.getByRole('button', { name: '禁言中' })).toBeHidden();
});

test('a notice reaches the members, who check in under it', async ({
  page: owner,
  secondPhone: member,
  service,
}) => {
  await meet(service, [owner, 'demo1'], [member, 'demo2']);
  await back(member);
  await button(owner, /^群公告/).click();
  await owner.getByRole('textbox', { name: '群公告' }).fill('周日八点，东门集合');
  await owner.getByRole('switch', { name: '设为开课签到' }).click();
  await owner.getByRole('checkbox').check();
  await button(owner, '完成').click();
  // The member sits in the chat, where the notice arrives as a message. Tapping it leads to the
  // page with the check-in.
  await member.getByText('群公告：周日八点，东门集合').click();
  await expect(member.getByRole('heading', { name: '群公告' })).toBeVisible();
  await button(member, '点击签到').click();
  await expect(button(member, '已签到')).toBeDisabled();
  await button(member, '查看签到记录').click();
  await expect(member.getByText('当前场次已签到 1 人')).toBeVisible();
  // Attached is enough here, because the owner hasn't gone back to the chat, which may be covered
  // by other pages.
  await expect(owner.getByTestId('messages').getByText('我来签到听课了！')).toBeAttached();
});

test('a task silences everybody when its time has come', async ({
  page: owner,
  secondPhone: member,
  service,
}) => {
  await meet(service, [owner, 'demo1'], [member, 'demo2']);
  await back(member);
  await button(owner, '群管理').click();
  await button(owner, /^定时任务/).click();
  await button(owner, '新建').click();
  await button(owner, /^任务类型/).click();
  await button(owner, '定时全体禁言').click();
  await button(owner, '创建').click();
  // The task must be known to the service before its clock is moved, or there would be nothing to
  // fall due.
  await expect(owner.getByText('待执行')).toBeVisible();
  // Puts the service's clock six minutes ahead, 360,000 ms, in place of waiting. The task was
  // created with the time the form proposed, so the jump has to reach beyond that.
  await service.control('clock', { offset_ms: 6 * 60_000 });
  await expect(member.getByRole('button', { name: '全体禁言中' })).toBeVisible();
  // One step back from the tasks is the management page, whose switch must agree with what the
  // task did.
  await back(owner);
  await expect(owner.getByRole('switch', { name: '全体禁言' })).toBeChecked();
});

test('a group passes to another owner, who alone can dissolve it', async ({
  page: owner,
  secondPhone: admin,
  service,
}) => {
  await meet(service, [owner, 'demo1'], [admin, 'demo4']);
  // Taken before the transfer, so that the change to '解散群聊' at the end is known to come from it.
  await expect(button(admin, '退出群聊')).toBeVisible();
  await button(owner, '群管理').click();
  await button(owner, '群主转让').click();
  await button(owner, '周牧野').click();
  await button(owner, '确定转让').click();
  await expect(button(owner, '退出群聊')).toBeVisible();
  await expect(button(admin, '解散群聊')).toBeVisible();
});

test('not even the owner changes what the platform has locked', async ({ page, service }) => {
  await signIn(page, service, 'demo6');
  // openInfo() doesn't fit here, as it is tied to the other group and its number of members.
  await page.getByTestId('home').getByText('产品设计部').first().click();
  await button(page, '群设置').click();
  await button(page, '群管理').click();
  await expect(page.getByRole('switch', { name: '禁止成员导出聊天记录' })).toBeDisabled();
});

test('whoever opens another chat while a group is being left stays there', async ({ page, service }) => {
  await signIn(page, service, 'demo2');
  // Leaves the open group but keeps the request from getting through, and returns the function
  // that lets it go. The caller can thus move about while the leaving is still pending.
  const quit = async () => {
    const letQuit = await holdBack(page, '**/api/im/group/quit');
    await button(page, '退出群聊').click();
    await page.getByRole('dialog').getByRole('button', { name: '退出' }).click();
    // The busy button shows that the app is waiting for the answer. Without this check, the steps
    // that follow might run before the request was made.
    await expect(page.locator('button[aria-busy]')).toBeDisabled();
    return letQuit;
  };
  await openInfo(page);
  let letQuit = await quit();
  // Two steps back, from the group's page to its chat and from there to the home page.
  await back(page);
  await back(page);
  await page.getByTestId('home').getByText('林小满').first().click();
  await page.getByTestId('messages').waitFor();
  await letQuit();
  // The row goes once the answer has been dealt with, so what follows looks at the chat after the
  // moment when it could have been closed by mistake.
  await expect(page.getByTestId('home').getByText(groupName)).toHaveCount(0);
  await page.getByRole('textbox', { name: '输入消息' }).fill('在吗');
  await button(page, '发送').click();
  await expect(page.getByTestId('messages').getByText('在吗')).toBeInViewport();

  // Here the chat lies over the pages of the group.
  await back(page);
  await page.getByTestId('home').getByText('产品设计部').first().click();
  await button(page, '群设置').click();
  letQuit = await quit();
  // This time the other chat is reached through a member of the group, so the pages of the group
  // remain beneath it.
  await button(page, '林小满').click();
  await button(page, '发消息').click();
  await page.getByRole('heading', { name: '林小满' }).last().waitFor();
  await letQuit();
  await expect(page.getByTestId('home').getByText('产品设计部')).toHaveCount(0);
  // The message was written in the first half of the test, and finding it in sight shows that this
  // chat is still in front.
  await expect(page.getByTestId('messages').getByText('在吗')).toBeInViewport();
  // Two steps back uncover what lay below, where the group now tells that one no longer belongs to
  // it.
  await back(page);
  await back(page);
  await expect(page.getByText('你不在该群聊中')).toBeInViewport();
});

test('a choice that waits for the service isn’t offered over the chat that one has gone back to', async ({
  page,
  service,
}) => {
  await signIn(page, service, 'demo1');
  await openInfo(page);
  await button(page, '群管理').click();
  const letAnswer = await holdBack(page, '**/api/im/vip/status');
  // Listening starts before the click, since a request sent earlier than the listener would be
  // missed. The promise is awaited after the click for the same reason.
  const isAsked = page.waitForRequest('**/api/im/vip/status');
  await button(page, /^防刷屏/).click();
  await isAsked;
  await back(page);
  await back(page);
  // The answer comes while the chat is in front, two pages away from the choice that had asked for
  // it.
  await letAnswer();
  await page.getByRole('textbox', { name: '输入消息' }).fill('在吗');
  await button(page, '发送').click();
  // An absent dialog passes at once, even if it were about to open. Sending a message first and
  // waiting for it gives a late dialog time to appear.
  await expect(page.getByTestId('messages').getByText('在吗')).toBeInViewport();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a message that was recalled leaves no trace with others while the group shows none', async ({
  page,
  secondPhone: reader,
  service,
}) => {
  await Promise.all([signIn(page, service, 'demo2'), signIn(reader, service, 'demo3')]);
  const owner = await service.tokenOf('demo1');
  const group_id = await groupIdOf(service, owner);
  // Sets as the owner whether the group shows recalled messages. The writer and the reader are
  // other members, so both learn of the change from outside.
  const showRecalls = (show_recall: boolean) =>
    service.call(owner, '/api/im/group/settings', { group_id, settings: { show_recall } });
  await showRecalls(false);
  const say = (text: string) =>
    service.call(owner, '/api/im/chat/send', { group_id, msg_type: 'text', content: { text } });
  // A message that stays, by which the reader's chat is known to have loaded and which the preview
  // must fall back to.
  await say('周日见');

  const home = (phone: Page) => phone.getByTestId('home');
  const messages = (phone: Page) => phone.getByTestId('messages');
  const openChat = async (phone: Page) => {
    await home(phone).getByText(groupName).first().click();
    await expect(messages(phone).getByText('周日见')).toBeVisible();
  };
  await Promise.all([page, reader].map(openChat));
  const write = async (text: string) => {
    await page.getByRole('textbox', { name: '输入消息' }).fill(text);
    await button(page, '发送').click();
  };
  const recall = async (text: string) => {
    await messages(page).getByText(text).click({ button: 'right' });
    await page.getByRole('menuitem', { name: '撤回' }).click();
  };
  // The wording that others would see. The writer's own phone says '你撤回了一条消息' instead, so the two
  // can't be confused.
  const line = '陈屿撤回了一条消息';
  const expectNoTrace = async () => {
    // '发错了' is also part of '又发错了', so this one check covers both recalled messages.
    await expect(messages(reader).getByText('发错了')).toHaveCount(0);
    await expect(messages(reader).getByText(line)).toHaveCount(0);
  };

  await write('发错了');
  // The reader must have had the message on screen, or its absence later would prove nothing.
  await expect(messages(reader).getByText('发错了')).toBeVisible();
  await recall('发错了');
  // Once the writer's phone shows the recall, the service has been asked, and the reader can be
  // checked.
  await expect(messages(page).getByText('你撤回了一条消息')).toBeVisible();
  await expectNoTrace();
  await back(reader);
  await expect(home(reader).getByText('周日见')).toBeVisible();
  await expect(home(reader).getByText('[已撤回]')).toHaveCount(0);

  // A phone that holds the message, and was away when it was recalled.
  await write('又发错了');
  // Seen in the preview first, so that the phone really holds the message before it goes away.
  await expect(home(reader).getByText('又发错了')).toBeVisible();
  // Leaving for an empty page ends the running app, while what the browser has stored for the
  // app's address remains.
  await reader.goto('about:blank');
  await recall('又发错了');
  await expect(messages(page).getByText('你撤回了一条消息')).toHaveCount(2);
  await reader.goto(service.url);
  await expect(home(reader).getByText('周日见')).toBeVisible();
  await openChat(reader);
  await expectNoTrace();

  await showRecalls(true);
  // Both recalls now show, the one that came live and the one that was missed. They were merely
  // hidden, and the setting works on an open chat in either direction.
  await expect(messages(reader).getByText(line)).toHaveCount(2);
  await showRecalls(false);
  await expectNoTrace();
});

test('an invitation is asked again until it is answered, and a muted admin stays silent', async ({
  page,
  service,
}) => {
  const owner = await service.tokenOf('demo1');
  const invited = await service.tokenOf('demo9');
  const group_id = await groupIdOf(service, owner);
  // With this preference, being added by the owner leads to a question instead of a membership.
  await service.call(invited, '/api/im/privacy/prefs', { group_invite_confirm: true });
  await service.call(owner, '/api/im/group/members/add', { group_id, member_ids: [9] });
  await signIn(page, service, 'demo9');
  const question = page.getByRole('dialog').getByText(`邀请你加入群聊「${groupName}」`);
  await expect(question).toBeVisible();
  await service.control('drop', { uid: 9 });
  await page.reload();
  // The question was left unanswered, so it must come back after the reload.
  await expect(question).toBeVisible();
  await button(page, '加入').click();
  await page.getByTestId('home').getByText(groupName).first().click();

  const field = page.getByRole('textbox', { name: '输入消息' });
  await expect(field).toBeVisible();
  // The role comes before the mute, so that the mute falls on somebody who is already an admin and
  // must still hold.
  await service.call(owner, '/api/im/group/members/role', { group_id, user_id: 9, role: 'admin' });
  await service.call(owner, '/api/im/group/members/mute', { group_id, user_id: 9, mute: true });
  await expect(button(page, '禁言中')).toBeVisible();
  await service.call(owner, '/api/im/group/members/mute', { group_id, user_id: 9, mute: false });
  await expect(field).toBeVisible();
});

test('what somebody wrote keeps their name when they leave, and one who can’t come keeps nobody away', async ({
  page,
  service,
}) => {
  const [owner, leaver] = await Promise.all(['demo1', 'demo2'].map((name) => service.tokenOf(name)));
  const group_id = await groupIdOf(service, owner!);
  const farewell = { group_id, msg_type: 'text', content: { text: '后会有期' } };
  // Written before leaving, while the account may still write to the group.
  await service.call(leaver!, '/api/im/chat/send', farewell);
  await service.call(leaver!, '/api/im/group/quit', { group_id });
  // After this, demo2 is neither a member nor a friend of demo1, so the name beside the message
  // can't come from either list.
  await service.call(owner!, '/api/im/friend/delete', { friend_id: 2 });

  await signIn(page, service, 'demo1');
  await page.getByTestId('home').getByText(groupName).first().click();
  const row = page.locator('[data-message]', { hasText: '后会有期' });
  await expect(row).toContainText('陈屿');
  await expect(row.getByRole('button', { name: '陈屿' })).toBeVisible();

  await button(page, '群设置').click();
  await expect(page.getByText('聊天信息(6)')).toBeVisible();
  await button(page, '添加成员').click();
  for (const name of ['乔一', 'Ada', '7号小厨']) {
    await page.getByPlaceholder('搜索').fill(name);
    // Asks for a button that isn't pressed, which leaves out one that already stands for a chosen
    // person.
    await page.getByRole('button', { name, pressed: false }).click();
  }
  await button(page, '完成(3)').click();
  // One of the three is refused by name, and the other two join all the same: six members and two
  // make the eight below.
  await expect(page.getByRole('dialog')).toContainText('乔一还不是你的好友，无法邀请进群');
  await button(page, '知道了').click();
  await expect(page.getByText('聊天信息(8)')).toBeVisible();
});

test('an admin mutes and removes another, who comes back muted', async ({
  page: admin,
  secondPhone: other,
  service,
}) => {
  const owner = await service.tokenOf('demo1');
  const group_id = await groupIdOf(service, owner);
  // Makes demo2 an admin as well, so that one admin acts on another.
  await service.call(owner, '/api/im/group/members/role', { group_id, user_id: 2, role: 'admin' });
  await Promise.all([signIn(admin, service, 'demo4'), signIn(other, service, 'demo2')]);
  const openChat = () => other.getByTestId('home').getByText(groupName).first().click();
  await Promise.all([openInfo(admin), openChat()]);
  await button(admin, '陈屿').click({ button: 'right' });
  await button(admin, '禁言').click();
  await expect(button(other, '禁言中')).toBeVisible();
  await button(admin, '陈屿').click({ button: 'right' });
  await button(admin, '移除').click();
  await expect(admin.getByText('聊天信息(6)')).toBeVisible();
  await service.call(owner, '/api/im/group/members/add', { group_id, member_ids: [2] });
  // Loads the app afresh, so the mute shown next comes from the service and not from what the page
  // remembered. It has outlasted the removal.
  await other.goto(service.url);
  await openChat();
  await expect(button(other, '禁言中')).toBeVisible();
});

test('all members of a large group open below those in sight', async ({ page, service }) => {
  const group_id = await groupIdOf(service, await service.tokenOf('demo1'));
  // Fills the group so far that its page shows a part of the members and a button for the rest.
  await service.control('crowd', { count: 93, group_id });
  await signIn(page, service);
  await page.getByTestId('home').getByText(groupName).first().click();
  await button(page, '群设置').click();
  const more = button(page, /更多群成员/);
  await more.waitFor();
  // Whatever the mouse can't reach while the page comes in, the runner tries to reach by scrolling.
  await atRest(page);
  await more.hover();
  // The height of one member on the screen. It shrinks when the page scrolls up beneath the
  // pointer, which rests on the button.
  const place = async () => (await button(page, '陈屿').boundingBox())!.y;
  const before = await place();
  await page.mouse.wheel(0, 40);
  // Scrolling takes effect some time after the wheel event, hence the polling.
  await expect.poll(place).toBeLessThan(before);
  await more.click();
  await expect(more).toHaveCount(0);
  // The rest must unfold beneath, without moving the members seen before out of sight.
  await expect(button(page, '陈屿')).toBeInViewport();
});
