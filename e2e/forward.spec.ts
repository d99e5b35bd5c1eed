/*
 * Follows favourites from keeping to sending: ten kept messages are forwarded to three friends,
 * and one message is kept from a chat, starred, tagged, searched for and sent on. The first test
 * puts its favourites straight into the service and reads the friends' histories from there, then
 * opens the merged record on a second phone. The second test does everything on the page. Both go
 * through the same list of cards and the same menu.
 */
import type { Page } from '@playwright/test';
import { expect, type LocalService, me, signIn, test } from './app';

const samples = '/api/static/samples';
const inner = {
  title: '里面的记录',
  source_chat_type: 'private',
  items: [{ from_uid: 3, from_name: '苏晚晴', msg_type: 'text', content: { text: '最里面的话' } }],
};
/**
 * The order matters, as the histories of the friends are compared with this list entry by entry.
 * It mixes kinds of content, among them a record that will end up inside another record.
 */
const mixed: [string, object][] = [
  ['text', { text: '第一条' }],
  ['image', { url: `${samples}/sunrise.jpg`, width: 1080, height: 810 }],
  ['file', { url: `${samples}/hike.pdf`, name: '路线.pdf', size: 129_559 }],
  ['location', { lat: 30.25, lng: 120.14, name: '西湖', address: '杭州', zoom: 16 }],
  ['user_card', { user_id: 3, nickname: '苏晚晴', username: 'demo3', avatar: '' }],
  ['text', { text: '第六条' }],
  ['chat_history', inner],
  ['image', { url: `${samples}/cat.jpg`, width: 960, height: 960 }],
  ['text', { text: '第九条' }],
  ['text', { text: '第十条' }],
];
/**
 * The name is what the page shows in the choice of chats, the second entry the account whose
 * history is read.
 */
const friends = [
  ['陈屿', 'demo2'],
  ['苏晚晴', 'demo3'],
  ['周牧野', 'demo4'],
] as const;

/** Keeps the messages in the name of the first sample account, which has to sign in afterwards. */
async function keep(service: LocalService): Promise<void> {
  const token = await service.tokenOf('demo1');
  for (const [index, [msg_type, content]] of mixed.entries()) {
    // Padded to two digits, the ids keep their order as strings too: "02" comes before "10", while
    // "2" would come after it.
    const msg_id = String(index + 1).padStart(2, '0');
    await service.call(token, '/api/im/favorite/add', { msg_id, msg_type, content, from_uid: 2 });
  }
}

async function openFavorites(page: Page): Promise<void> {
  await me(page).click();
  await page.getByRole('button', { name: '收藏', exact: true }).click();
}

/** The feed has a list too, in another tab. */
const cards = (page: Page) =>
  page.getByRole('listitem').getByRole('button').and(page.locator(':not([aria-hidden] *)'));

/** One that is closing still stands beside the dialog. */
const pickFromMenu = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('menuitem', { name }).click();

async function forwardTo(page: Page, mode: string, names: readonly string[]): Promise<void> {
  await page.getByRole('button', { name: '转发', exact: true }).click();
  await page.getByRole('button', { name: mode }).click();
  for (const name of names) await page.getByRole('button', { name }).last().click();
  // The button's name holds the number of chosen chats, so it is found only when every choice has
  // been counted.
  await page.getByRole('button', { name: `完成(${names.length})` }).click();
}

test('ten messages go to three chats one by one, and then as one record with another inside', async ({
  page,
  secondPhone,
  service,
}) => {
  await keep(service);
  await signIn(page, service);
  await openFavorites(page);
  await cards(page).first().click({ button: 'right' });
  await pickFromMenu(page, '多选');
  // The first card was selected by opening the menu on it, so the clicks begin at the second.
  // Another click on the first could take it out again.
  for (let at = 1; at < mixed.length; at++) await cards(page).nth(at).click();
  await expect(page.getByRole('heading', { name: '已选择 10 项' })).toBeVisible();

  const names = friends.map(([name]) => name);
  await forwardTo(page, '逐条转发', names);
  await expect(page.getByText('已逐条转发 10 条消息到 3 个聊天')).toBeVisible();
  // No cards are picked anew, so this relies on the selection still being there after the first
  // forwarding.
  await forwardTo(page, '合并转发', names);
  await expect(page.getByText('已合并转发到 3 个聊天')).toBeVisible();

  for (const [, username] of friends) {
    const token = await service.tokenOf(username);
    // Ten single messages and one record make eleven. The twelfth is asked for to see what stands
    // before them.
    const history = await service.call(token, '/api/im/message/history?peer_uid=1&limit=12');
    const { list } = history as {
      list: { msg_type: string; content: { text?: string; items?: object[] } }[];
    };
    // Only texts are compared by their words. For other kinds both sides give undefined, and the
    // type alone is compared.
    const sent = mixed.map(([type, content]) => [type, 'text' in content ? content.text : undefined]);
    expect(list.slice(-11).map(({ msg_type, content }) => [msg_type, content.text])).toEqual([
      ...sent,
      ['chat_history', undefined],
    ]);
    expect(list.at(-1)!.content.items).toHaveLength(10);
    // A history of just eleven messages has nothing at this place, which passes as well.
    expect(list.at(-12)?.content.text, 'nothing arrives twice').not.toBe('第一条');
  }

  await signIn(secondPhone, service, 'demo2');
  await secondPhone.getByTestId('home').getByText('林小满').first().click();
  await secondPhone.locator('[data-message]').last().getByText('收藏的聊天记录').click();
  await expect(secondPhone.getByText('第十条').last()).toBeVisible();
  await secondPhone.getByRole('article').getByRole('button', { name: inner.title }).click();
  await expect(secondPhone.getByRole('heading', { name: inner.title })).toBeVisible();
  await expect(secondPhone.getByText('最里面的话', { exact: true })).toBeVisible();
});

test('a message is kept, starred, tagged, found and sent', async ({ page, service }) => {
  await service.say('demo2', 1, '周六八点南门集合');
  await signIn(page, service);
  const home = page.getByTestId('home');
  await home.getByText('陈屿').first().click();
  // A locator is looked up anew at each use. This one first finds the message in the chat with its
  // sender, and at the end the copy in the chat it was sent to.
  const message = page.locator('[data-message]').filter({ hasText: '周六八点南门集合' });
  await message.getByText('周六八点').click({ button: 'right' });
  await pickFromMenu(page, '收藏');
  await expect(page.getByText('已收藏')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).click();

  await openFavorites(page);
  const card = cards(page).filter({ hasText: '南门集合' });
  await card.click({ button: 'right' });
  await pickFromMenu(page, '星标');
  await expect(card.getByRole('img', { name: '已加星标' })).toBeVisible();
  await card.click({ button: 'right' });
  await pickFromMenu(page, '编辑标签');
  // The tags are parted by a full-width comma here, although the field speaks of spaces. The exact
  // match on "周末" below holds only if the two became separate tags.
  await page.getByPlaceholder('多个标签用空格分隔').fill('徒步，周末');
  await page.getByRole('button', { name: '保存' }).click();
  await expect(card.getByText('周末', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '搜索' }).click();
  await page.getByPlaceholder('搜索').fill('南门');
  await expect(cards(page)).toHaveCount(1);
  await page.getByRole('button', { name: '返回' }).click();

  await home.getByText('澜朵', { exact: true }).last().click();
  await home.getByText('苏晚晴').first().click();
  await page.getByRole('button', { name: '更多' }).last().click();
  await page.getByRole('button', { name: '收藏', exact: true }).click();
  // The search was left before, so the card is picked by its text from the favourites offered
  // within the chat.
  await cards(page).filter({ hasText: '南门集合' }).click();
  await page.getByRole('button', { name: '发送', exact: true }).click();
  await expect(message).toBeVisible();
  await expect(message.getByText('已发送')).toBeVisible();
});
