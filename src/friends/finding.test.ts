/*
 * Tests the ways to find people: how typed text and phone numbers are cleaned up, the account
 * search, and the matches from the phone book. The last two share a real PendingFriendApplyStore
 * with a fake service behind it, since a row's relation depends on both the found user and the
 * store. Tests steer the service by replacing reply and relation, which are read at the time of
 * each call, and the setup before each test puts the defaults back.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { PhoneBook } from '@/platform';
import { FakeHostBridge, MemoryPreferences } from '@/platform/testing';
import { FriendUser, type PhoneContact } from '@/service';
import { PendingFriendApplyStore } from '@/session';
import { AccountSearch, shownOf } from './AccountSearch';
import { normalizeQuery } from './normalizeQuery';
import { PhoneMatches } from './PhoneMatches';
import { phoneEntries } from './phoneEntries';

// Exactly eight digits count as an account ID, with at most one separator after the letters. Seven
// or nine digits and a double hyphen therefore stay as typed, while blanks and invisible
// characters go in every case.
it.each([
  ['2024 06\u200b14', 'zr20240614'],
  ['ZR_20240614', 'zr20240614'],
  ['zr-20240614', 'zr20240614'],
  ['zr--20240614', 'zr--20240614'],
  ['zr2024061', 'zr2024061'],
  ['zr202406145', 'zr202406145'],
  [' 138 0000 0011 ', '13800000011'],
  ['\u202d+86 138-0000-0011\u202c', '13800000011'],
  ['ｚｒ２０２４０６１４', 'zr20240614'],
  ['\u200b\u200d', ''],
])('searches %j as %j', (text, query) => expect(normalizeQuery(text)).toBe(query));

// '+86 138-0000-0011' has the digits 8613800000011, of which the last eleven are compared, so the
// second contact's 13800000011 is a repeat. '10086' is dropped for having fewer than seven digits,
// and '1234567' just passes.
it('asks about each usable number once, as it was typed, and about 300 at most', () => {
  const book = [
    { name: ' 阿青 ', phones: ['+86 138-0000-0011', '10086', '1234567'] },
    { name: '许老师', phones: ['13800000011'] },
  ];
  expect(phoneEntries(book)).toEqual([
    { phone: '+86 138-0000-0011', name: '阿青' },
    { phone: '1234567', name: '阿青' },
  ]);
  const many = Array.from({ length: 400 }, (_, at) => ({ name: '', phones: [String(13_900_000_000 + at)] }));
  expect(phoneEntries(many)).toHaveLength(300);
});

let toasts: string[];
let reply: () => Promise<object>;
let relation: string;
let pending: PendingFriendApplyStore;
/**
 * Makes new users on each call with the relation of that moment, so a test can change what the
 * next lookup answers.
 */
const found = () => [new FriendUser({ id: 5, relation }), new FriendUser({ id: 6, relation: 'friend' })];
const toast = (message: string) => toasts.push(message);

beforeEach(() => {
  toasts = [];
  relation = 'none';
  reply = async () => ({ status: 'pending' });
  const api = { applyFriend: () => reply() as Promise<never>, applyList: async () => [] };
  pending = new PendingFriendApplyStore(new MemoryPreferences(), api, new FakeClock(), () => 1);
});

describe('the account search', () => {
  const create = async (searchUsers = async (_query: string) => found()) => {
    const search = new AccountSearch({ pending, toast, api: { searchUsers } });
    search.enter();
    await search.search('a');
    return search;
  };
  /** As the rows show them. */
  const relations = (search: AccountSearch) =>
    shownOf(search.state).people?.map(({ id, relation }) => (pending.contains(id) ? 'applying' : relation));

  it.each([
    [{ status: 'accepted' }, 'none', '已添加为好友'],
    [{}, 'applying', '已发送申请'],
    [new Error('你已发送过申请'), 'applying', '已发送申请，请等待对方验证'],
    [new Error('对方拒绝了你的好友申请'), 'none', '对方拒绝了你的好友申请'],
  ])('shows a request as waiting at once and then as the answer %o says', async (answer, after, text) => {
    // The test holds the answer back through this function, which leaves time to look at the rows
    // while the request is still under way.
    let answered = () => {};
    reply = () =>
      new Promise((resolve, reject) => {
        answered = () => (answer instanceof Error ? reject(answer) : resolve(answer));
      });
    const search = await create();
    const asked = search.ask(search.state.people![0]!);
    // Checked before the service has answered: the row must change with the tap itself.
    expect(relations(search)).toEqual(['applying', 'friend']);
    await settle();
    answered();
    await asked;
    expect(relations(search)).toEqual([after, 'friend']);
    expect(toasts).toEqual([text]);
  });

  // The waiting mark outlives the page, so it has to be taken back even when nobody is there to
  // read a toast.
  it('lets somebody be asked again when the request failed after the page was left', async () => {
    const search = await create();
    reply = async () => {
      search.leave();
      throw new Error('网络连接失败');
    };
    await search.ask(search.state.people![0]!);
    expect(pending.contains(5)).toBe(false);
    expect(toasts).toEqual([]);
  });

  it('shows people only under the words that found them, and there again without a new search', async () => {
    let searches = 0;
    const search = await create(async (query) => {
      searches++;
      if (query === 'a') return found();
      throw new Error('网络异常');
    });
    expect(relations(search)).toHaveLength(2);
    // The failed search for 'b' must not leave the people found for 'a' on show.
    await search.search('b');
    expect([relations(search), toasts]).toEqual([undefined, ['网络异常']]);
    await search.search('a');
    search.changeTo('ab');
    expect(relations(search)).toBeUndefined();
    search.changeTo('a');
    // The three searches are 'a', 'b' and 'a' again; changing the text to 'ab' and back added
    // none.
    expect([relations(search)?.length, searches]).toEqual([2, 3]);
    // Emptying the field forgets the result, so the same word typed afterwards shows nobody until
    // it is searched.
    search.changeTo('');
    search.changeTo('a');
    expect(relations(search)).toBeUndefined();
  });

  it('shows only what was searched last', async () => {
    const answers: Record<string, (users: FriendUser[]) => void> = {};
    const search = await create((query) =>
      query === 'a' ? Promise.resolve([]) : new Promise((resolve) => (answers[query] = resolve)),
    );
    // The later search is answered first, and the late answer to 'slow' must then not replace user
    // 2 with user 1.
    const both = [search.search('slow'), search.search('fast')];
    answers.fast!([new FriendUser({ id: 2 })]);
    await settle();
    answers.slow!([new FriendUser({ id: 1 })]);
    await Promise.all(both);
    expect(search.state).toMatchObject({ people: [{ id: 2 }], loading: false });
  });
});

describe('the phone book', () => {
  const contacts = [{ name: '阿青', phones: ['13800000011'] }];
  const open = async (host: FakeHostBridge, matchContacts = async (_: PhoneContact[]) => found()) => {
    const matches = new PhoneMatches({
      pending,
      toast,
      phoneBook: new PhoneBook(host),
      api: { matchContacts },
    });
    matches.enter();
    await settle();
    return matches;
  };
  // The permission and the contacts are set apart, so a refusal and an allowed but empty phone
  // book can be told from each other.
  const shell = (isAllowed: boolean, readAll = () => contacts) =>
    new FakeHostBridge({ 'host/contacts': { requestPermission: () => isAllowed, readAll } });

  it.each([
    ['a refusal', shell(false), '需要通讯录权限才能查找好友'],
    ['no usable number', shell(true, () => []), '通讯录中没有可用的手机号'],
  ])('tells of %s', async (_what, host, message) => {
    expect((await open(host)).state).toEqual({ loading: false, people: null, message });
  });

  it('is read once for a request and the list after it', async () => {
    const host = shell(true);
    const matches = await open(host);
    // The relation changes before the request is answered, so the list fetched after it shows user
    // 5 as a friend.
    reply = async () => {
      relation = 'friend';
      return { status: 'accepted' };
    };
    await matches.ask(matches.state.people![0]!);
    expect(matches.state.people?.map((user) => user.relation)).toEqual(['friend', 'friend']);
    // One read in all: the reload after the request sends the stored entries to the service again.
    expect(host.calls.filter(({ method }) => method === 'readAll')).toHaveLength(1);
  });
});
