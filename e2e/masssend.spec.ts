import { expect, type LocalService, openSettings, signIn, test } from './app';

const words = '周六晚上七点聚餐，地点见下';
const friends = ['陈屿', '苏晚晴', '周牧野', '顾南枝', '江川'];

type Sent = { msg_type: string; content: { text?: string } };

/** What of the set stands in a chat, as one of those has it who got it. */
async function arrived(service: LocalService, [username, chat]: string[]): Promise<string[]> {
  const token = await service.tokenOf(username!);
  const { list } = (await service.call(token, `/api/im/message/history?${chat}&limit=30`)) as {
    list: Sent[];
  };
  const from = list.findIndex(({ content }) => content.text === words);
  return from < 0 ? [] : list.slice(from).map(({ msg_type }) => msg_type);
}

test('one set of messages reaches five friends and two groups once each, and goes out again', async ({
  page,
  service,
}) => {
  // The messages go out at a pace of their own.
  test.slow();
  const groups = ['云顶徒步小队', '304 宿舍'];
  const token = await service.tokenOf('demo3');
  const known = (await service.call(token, '/api/im/group/list')) as { group_id: string; name: string }[];
  const groupChats = known
    .filter(({ name }) => groups.includes(name))
    .map(({ group_id }) => ['demo3', `group_id=${group_id}`]);
  const friendChats = [2, 3, 4, 5, 6].map((uid) => [`demo${uid}`, 'peer_uid=1']);
  const arrivals = async (chats: string[][]) => {
    const all: string[][] = [];
    // One after another: each sign-in of an account ends the one before.
    for (const chat of chats) all.push(await arrived(service, chat));
    return all;
  };
  const set = ['text', 'file', 'user_card'];

  await signIn(page, service, 'demo1');
  await openSettings(page);
  await page.getByRole('button', { name: '群发助手' }).click();
  await page.getByRole('button', { name: '新建群发' }).click();
  await page.getByRole('textbox', { name: '输入消息' }).fill(words);
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '文件', exact: true }).click();
  const menu = { name: '菜单.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-') };
  await (await choosing).setFiles(menu);
  await page.getByRole('button', { name: '名片', exact: true }).click();
  await page.getByRole('button', { name: '苏晚晴' }).click();
  await page.getByRole('button', { name: '完成(1)' }).click();
  await page.getByRole('button', { name: '选择好友' }).click();
  for (const name of friends) await page.getByRole('button', { name }).click();
  await page.getByRole('button', { name: '完成(5)' }).click();
  // The page goes while the fifth message is on its way.
  let count = 0;
  await page.route('**/api/im/chat/send', (route) => (++count < 5 ? route.continue() : undefined));
  await page.getByRole('button', { name: '发送(5)' }).click();

  // The moments below the page are articles too.
  const records = page.getByRole('article').filter({ hasText: words });
  await expect(records).toContainText('发送中 4/15');
  await page.unrouteAll();
  await page.reload();
  const home = page.getByTestId('home');
  await home.getByRole('button', { name: '群发助手' }).click();
  await expect(records).toContainText('已全部发送', { timeout: 90_000 });
  expect(await arrivals(friendChats)).toEqual(friendChats.map(() => set));

  await records.getByRole('button', { name: '再次发送' }).click();
  await page.getByRole('button', { name: '群聊', exact: true }).click();
  await page.getByRole('button', { name: '选择群聊' }).click();
  for (const name of groups) await page.getByRole('button', { name }).last().click();
  await page.getByRole('button', { name: '确定(2)' }).click();
  await page.getByRole('button', { name: '发送(2)' }).click();
  await expect(records.first()).toContainText('2 个群聊');
  await expect(records.first()).toContainText('已全部发送');
  expect(await arrivals(groupChats)).toEqual([set, set]);

  await records.first().getByRole('button', { name: '再次发送' }).click();
  await page.getByRole('button', { name: '发送(2)' }).click();
  await expect(records).toHaveCount(3);
  await expect(records.first()).toContainText('已全部发送');
  expect(await arrivals([...groupChats, ...friendChats])).toEqual([
    ...groupChats.map(() => [...set, ...set]),
    ...friendChats.map(() => set),
  ]);
});
