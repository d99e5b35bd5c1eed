/*
 * Pins down the search within one chat, the search of everything, and the helpers that name
 * writers and chats and split text at hits. Both searches run against a service that holds its
 * requests, so a test can answer or fail them by index, late or out of order. Pauses in typing are
 * played on a fake clock, and the tests await settle() before they look at what an answer did.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { FriendUser } from '@/service';
import { ConversationSearch } from './chat/ConversationSearch';
import { kindLabel, senderAvatar, senderName } from './chat/foundMessage';
import { chatOf, friendName } from './everywhere/findings';
import { GlobalSearch } from './everywhere/GlobalSearch';
import { splitAtHits } from './MarkedText';

/** A service that answers when the test says so. */
function heldService() {
  // Requests stand in the order in which they were made, so calls[0] is the oldest. The never type
  // lets one fake fit the API of either search; in return the tests cast their answers.
  const calls: { asked: unknown; answer: (value: never) => void; fail: (error: Error) => void }[] = [];
  const ask = (asked: unknown) =>
    new Promise<never>((answer, fail) => {
      calls.push({ asked, answer, fail });
    });
  return { calls, ask };
}

const toast = vi.fn();
// All tests share the one toast, so a call left over from an earlier test could otherwise satisfy
// a later expectation.
beforeEach(() => toast.mockClear());

describe('the search of a chat', () => {
  let clock: FakeClock;
  let service: ReturnType<typeof heldService>;
  let search: ConversationSearch;
  let day: Date | undefined;
  const rows = (...ids: string[]) => ids.map((msg_id) => ({ msg_id })) as never;
  const shown = () => search.state.results.map(({ msg_id }) => msg_id);

  beforeEach(() => {
    clock = new FakeClock();
    service = heldService();
    search = new ConversationSearch('p_1_2', {
      clock,
      toast,
      api: { conversationSearch: service.ask },
      members: { ensureDiskLoaded: async () => {}, loadSync: () => new Map() },
      // Reads the variable when asked, so a test can set the day after the search was built.
      // Undefined plays a picker that gave no day.
      pickDay: async () => day,
    });
    search.enter();
  });

  it('asks once the typing pauses, and for nothing that is gone by then', async () => {
    search.type('周');
    await clock.advance(200);
    // Typing again restarts the pause. Nothing is asked 279 ms after this line, although 479 ms
    // have passed since the first word; one more millisecond sends a single request, with the
    // keyword trimmed.
    search.type('周末 ');
    await clock.advance(279);
    expect(service.calls).toHaveLength(0);
    await clock.advance(1);
    expect(service.calls.map(({ asked }) => asked)).toEqual([{ conversationId: 'p_1_2', keyword: '周末' }]);
    search.type('x');
    // Blanks call off the request that "x" was about to make, so the count stays at one even after
    // a full second.
    search.type('  ');
    await clock.advance(1000);
    expect(service.calls).toHaveLength(1);
    expect(search.state.loading).toBe(false);
  });

  it.each<[string, () => void]>([
    ['a newer search', () => void search.submit()],
    ['more typing', () => search.type('周末')],
    ['an emptied field', () => search.type('')],
    ['the link that clears', () => search.clear()],
    ['a category without a search', () => void search.choose('交易')],
  ])('drops an answer that comes after %s', async (_what, next) => {
    search.type('周');
    // Submitting asks at once: the clock never moves in this test, yet calls[0] is there to be
    // answered.
    void search.submit();
    next();
    // Taken after the step that outdates the request. The toBe below compares identity, so a late
    // answer that merely replaced the state with an equal object would fail too.
    const before = search.state;
    service.calls[0]!.answer(rows('old'));
    await settle();
    expect(search.state).toBe(before);
  });

  it('keeps what is shown until the next answer, and shows nothing under words that found none', async () => {
    void search.choose('文件');
    expect(service.calls[0]!.asked).toEqual({ conversationId: 'p_1_2', category: '文件' });
    service.calls[0]!.answer(rows('a'));
    await settle();
    expect(search.state).toMatchObject({ label: '文件', loading: false });
    search.type('周');
    expect(search.state.label).toBe('');
    void search.submit();
    // A failure empties the list: the results of "文件" must not stay on screen as if they had been
    // found for "周".
    service.calls[1]!.fail(new Error('网络异常'));
    await settle();
    expect(shown()).toEqual([]);
    expect(toast).toHaveBeenCalledWith('网络异常', 4000);
  });

  it('asks for the whole of a day, as the device counts it', async () => {
    void search.choose('日期');
    await settle();
    expect(service.calls).toHaveLength(0);
    // Month 4 is May. The hour of 15 must not matter: the range runs from local midnight to the
    // last millisecond of that day. The expected strings are built from local dates as well, so
    // the test holds in any time zone.
    day = new Date(2024, 4, 1, 15);
    void search.choose('日期');
    await settle();
    expect(search.state.label).toBe('2024-05-01');
    expect(service.calls[0]!.asked).toEqual({
      conversationId: 'p_1_2',
      timeFrom: new Date(2024, 4, 1).toISOString(),
      timeTo: new Date(2024, 4, 1, 23, 59, 59, 999).toISOString(),
    });
  });
});

describe('the writer of a found message', () => {
  const writers = (isGroup: boolean) => ({
    me: { id: 1, avatar: 'me.png' },
    findFriend: (uid: number) =>
      uid === 2
        ? new FriendUser({ id: 2, nickname: '陈屿', avatar: 'uploads/default_avatar.png' })
        : undefined,
    members: new Map([[2, { name: '小陈', avatar: 'member.png' }]]),
    chat: { isGroup, title: '标题', avatar: 'peer.png' },
  });

  // These rows fix an order of precedence. The user is "我" whatever nickname was sent, and for
  // others a nickname in the message beats the friend's name, which beats the member's. In the
  // second row the name is the friend's while the picture is the member's. An unknown writer gets
  // a name made from the uid in a group, but the title of the chat in a private one.
  it.each<[JsonMap, boolean, string, string]>([
    [{ from_uid: 1, from_nickname: '小满' }, true, '我', 'me.png'],
    [{ from_uid: '2', from_nickname: ' ' }, true, '陈屿', 'member.png'],
    [{ from_uid: 2, from_nickname: '屿', from_avatar: 'sent.png' }, true, '屿', 'sent.png'],
    [{ from_uid: 1234 }, true, '用户1234', ''],
    [{ from_uid: 1234 }, false, '标题', 'peer.png'],
    [{ from_uid: 'x' }, true, '标题', ''],
  ])('%o in a group (%s) is %s', (row, isGroup, name, avatar) => {
    expect(senderName(row, writers(isGroup))).toBe(name);
    // Only the last part of the path is compared, so the result doesn't depend on the base that a
    // picture's address is resolved against.
    expect(senderAvatar(row, writers(isGroup)).split('/').at(-1)).toBe(avatar);
  });

  it('a message without words is named by its kind', () => {
    expect([kindLabel('voice'), kindLabel('user_card')]).toEqual(['[语音]', '[user_card]']);
  });
});

describe('the search of everything', () => {
  it('shows the newest answer only, and asks nothing for blanks', async () => {
    const { calls, ask } = heldService();
    const search = new GlobalSearch({ globalSearch: ask }, toast);
    search.enter();
    void search.search('a');
    void search.search(' b ');
    // The second request is answered first, and the first one only after it. The late answer must
    // not replace what was found for "b".
    calls[1]!.answer({ groups: [{ group_id: 'b' }] } as never);
    await settle();
    calls[0]!.answer({ friends: [{ id: 1 }] } as never);
    await settle();
    const found = { keyword: 'b', friends: [], groups: [{ group_id: 'b' }], messages: [] };
    expect(search.state).toEqual({ loading: false, findings: found });

    void search.search('c');
    // Stopping drops the answer to "c" but keeps the findings of "b". The blank search further
    // down does clear them, and makes no fourth request.
    search.stop();
    calls[2]!.answer({} as never);
    await settle();
    expect(search.state.findings).toEqual(found);
    await search.search('  ');
    expect([search.state.findings, calls.length]).toEqual([null, 3]);
  });

  // The signed-in user is 1 throughout. The helper row has that same uid as its peer, so it shows
  // that the conversation id decides before the uids do.
  it.each<[JsonMap, object]>([
    [
      { peer_uid: 0, from_uid: 1, to_uid: 42 },
      { kind: 'private', peerUid: 42, name: '聊天' },
    ],
    [
      { peer_uid: 0, from_uid: 7, to_uid: 1, peer_name: ' 江川 ' },
      { kind: 'private', peerUid: 7, name: '江川' },
    ],
    [
      { chat_type: 'group', group_id: 'g', from_uid: 7 },
      { kind: 'group', groupId: 'g', name: '群聊' },
    ],
    [{ conversation_id: 'fh_1', peer_uid: 1, from_uid: 1 }, { kind: 'file-helper' }],
    [{}, { kind: 'unknown' }],
  ])('%o stands in %o', (message, chat) => expect(chatOf(message, 1)).toMatchObject(chat));

  it('calls friends by the first name there is', () => {
    // An empty nickname counts as present, so the username is never reached. A null one is passed
    // over, as the next line shows.
    expect(friendName({ remark: ' ', nickname: '', username: 'x' })).toBe('');
    expect(friendName({ nickname: null, id: 5 })).toBe('5');
  });
});

// Plain text and hits take turns, with the hits at odd positions, so a text that starts or ends
// with a hit gets an empty string there. Case is ignored in the comparison but kept in the parts,
// signs such as + are taken literally, and an empty keyword leaves the text whole.
it.each([
  ['A+b a+B', 'a+b', ['', 'A+b', ' ', 'a+B', '']],
  ['<b>1</b>', '</', ['<b>1', '</', 'b>']],
  ['a-b', '-', ['a', '-', 'b']],
  ['abc', '', ['abc']],
])('finds in %j the hits of %j', (text, keyword, parts) => expect(splitAtHits(text, keyword)).toEqual(parts));
