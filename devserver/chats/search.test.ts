/*
 * Tries both searches against a running service, with user 2 writing to user 1 in the chat p_1_2.
 * All tests share that service, its messages and its clock, so they use rare characters of their
 * own to keep their finds apart.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
let me: Awaited<ReturnType<typeof signedIn>>;
let peer: typeof me;
beforeAll(async () => {
  service = await startTestService();
  me = await signedIn(service, 1);
  peer = await signedIn(service, 2);
});
afterAll(() => service.close());

type Found = { content: { text: string } }[];
const say = async (text: string): Promise<string> =>
  (await peer.api('chat/send', { to_uid: 1, msg_type: 'text', content: { text } })).msg_id;
const textsOf = (list: Found) => list.map(({ content }) => content.text);
const inChat = async (query: string, by = me): Promise<string[]> =>
  textsOf(await by.api(`conversation/search?conversation_id=p_1_2&${query}`));
const anywhere = async (keyword: string, by = me): Promise<string[]> =>
  textsOf((await by.api(`search?keyword=${encodeURIComponent(keyword)}`)).messages);

describe('a search', () => {
  // Mixes scripts, cases, quotes, an emoji and the signs % and _, which mean something in SQL
  // patterns.
  const tea = '龘茶馆 "Blue Ïris" 100% a_b😀';
  beforeAll(() => say(tea));

  // Parts may be a single character, run across a space or differ in case, beyond ASCII as well: ï
  // finds Ï.
  it.each(['龘', '茶馆', '馆 "b', 'BLUE ï', '0% a_', '😀', '"', '龘茶馆 "Blue'])('finds %s', async (part) => {
    const found = [await anywhere(part), await inChat(`keyword=${encodeURIComponent(part)}`)];
    for (const texts of found) expect(texts).toContain(tea);
  });

  // The characters must stand side by side, and * and OR are searched for as plain text, not as
  // query syntax.
  it.each(['龘馆', '茶馆*', 'Blue OR', '龘茶馆"'])('doesn’t find %s', async (part) => {
    expect(await anywhere(part)).toEqual([]);
  });
});

it('finds by kind and by time', async () => {
  await say('看 https://example.com/a');
  await say('www.example.com 也行');
  const first = await say('鱲一');
  // The sent message gives back only its id, so its time is read from the history.
  const { created_at } = (await me.api(`message/history?peer_uid=2&around_msg_id=${first}&limit=1`)).list[0];
  // Puts a minute between the two messages. The clock stays ahead for the tests below.
  await service.call('/__control/clock', { offset_ms: 60_000 });
  await say('鱲二');
  expect(await inChat(`category=${encodeURIComponent('链接')}`)).toEqual([
    'www.example.com 也行',
    '看 https://example.com/a',
  ]);
  // Both ends of the span are inclusive, so one instant finds its message.
  expect(await inChat(`time_from=${created_at}&time_to=${created_at}`)).toEqual(['鱲一']);
  // The newest come first, which puts the oldest of the span at the end.
  expect((await inChat(`time_from=${created_at}`)).slice(-2)).toEqual(['鱲二', '鱲一']);
  expect(await inChat('time_from=2999-01-01T00:00:00.000Z')).toEqual([]);
});

it('gives only what the asker may see', async () => {
  const hidden = await say('麤甲');
  await say('麤乙');
  expect(await anywhere('麤')).toEqual(['麤乙', '麤甲']);
  await me.api('message/hide', { conversation_id: 'p_1_2', msg_ids: [hidden] });
  expect([await anywhere('麤'), await inChat('keyword=麤')]).toEqual([['麤乙'], ['麤乙']]);
  // Clearing the history empties it for this user alone; the peer still finds both messages.
  await me.api('conversation/pref', { conversation_id: 'p_1_2', clear_history: true });
  expect([await anywhere('麤'), await inChat('keyword=麤')]).toEqual([[], []]);
  expect(await anywhere('麤', peer)).toHaveLength(2);

  const stranger = await signedIn(service, 12);
  expect(await anywhere('麤', stranger)).toEqual([]);
  // Naming a foreign conversation is refused, whereas the search across chats just finds nothing.
  expect((await stranger.refused('conversation/search?conversation_id=p_1_2&keyword=麤')).code).not.toBe(200);
});
