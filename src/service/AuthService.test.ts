/*
 * Tests signing in and out, restoring a session and the list of saved accounts, with
 * `AuthService`, `TokenStorage` and `ApiClient` working together for real. Only the edges are
 * fakes: preferences in memory, a transport with prepared replies and a clock that is moved by
 * hand. The current session and the saved accounts lie under separate keys of the same
 * preferences, so several tests check which keys are left.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ParseError } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { HttpFailure } from '@/platform';
import { FakeTransport, jsonReply, MemoryPreferences } from '@/platform/testing';
import { ApiClient } from './ApiClient';
import { AuthService } from './AuthService';
import { SavedAccount } from './SavedAccount';
import { TokenStorage } from './TokenStorage';
import { UserSession } from './UserSession';

let preferences: MemoryPreferences;
let storage: TokenStorage;
let transport: FakeTransport;
let clock: FakeClock;
let auth: AuthService;

/**
 * Builds the whole chain again over the given preferences. A test calls it once more to begin with
 * stored data, which also drops earlier requests and replies.
 */
function start(stored: ConstructorParameters<typeof MemoryPreferences>[0] = {}): void {
  preferences = new MemoryPreferences(stored);
  storage = new TokenStorage(preferences);
  transport = new FakeTransport();
  clock = new FakeClock();
  auth = new AuthService(new ApiClient(transport, storage), storage, clock);
}

beforeEach(() => start());

/**
 * Reads the body of the latest request, so it must follow the call it is about.
 */
const sentBody = () => JSON.parse(transport.requests.at(-1)?.body as string);

describe('the saved accounts', () => {
  // Bob signs in after Ann and goes to the front. Ann's second sign-in replaces her token with
  // 't3' but leaves her in second place, with the nickname and avatar of the first.
  it('keep their place and what a new sign-in leaves empty; new ones come first', async () => {
    await storage.saveSession('t1', 1, 'ann', { nickname: 'Ann', avatar: 'a.png' });
    await storage.saveSession('t2', 2, 'bob');
    await storage.saveSession('t3', 1, 'ann');
    expect(await storage.listAccounts()).toEqual([
      new SavedAccount(2, 't2', 'bob'),
      new SavedAccount(1, 't3', 'ann', 'Ann', 'a.png'),
    ]);
    // The current session doesn't take the nickname over from the saved account.
    expect(await storage.nickname).toBeUndefined();
  });

  // The four changes start without waiting for one another, yet must act in the order of their
  // calls. If each read the list before the others had written it, accounts would be lost or user
  // 1 would come back.
  it('survive changes that overlap', async () => {
    await Promise.all([
      storage.upsertAccount(new SavedAccount(1, 'a')),
      storage.saveSession('b', 2, 'bob'),
      storage.upsertAccount(new SavedAccount(3, 'c')),
      storage.removeAccount(1),
    ]);
    expect((await storage.listAccounts()).map(({ userId }) => userId)).toEqual([3, 2]);
  });

  // Bob signed in last, so `clear` drops his session and his saved account. Ann's account stays
  // for switching back.
  it('lose only the user who signs out', async () => {
    await storage.saveSession('t1', 1, 'ann');
    await storage.saveSession('t2', 2, 'bob');
    await storage.clear();
    expect(preferences.keys()).toEqual(['im_accounts']);
    expect(await storage.listAccounts()).toEqual([new SavedAccount(1, 't1', 'ann')]);
  });

  // Unlike `clear`, `clearSession` removes the session's keys and leaves the user's own account in
  // the list.
  it('keep the user who only leaves', async () => {
    await storage.saveSession('t1', 1, 'ann');
    await storage.clearSession();
    expect(preferences.keys()).toEqual(['im_accounts']);
    expect(await storage.listAccounts()).toEqual([new SavedAccount(1, 't1', 'ann')]);
  });

  // An entry needs a numeric id other than 0 and a token; others are skipped without harm to their
  // neighbours. An id given as text doesn't count, and a map or broken JSON gives an empty list
  // instead of an error.
  it.each([
    ['[7, {"userId": 5, "token": "t"}, {"userId": 0, "token": "t"}, {"userId": 6}]', [5]],
    ['[{"userId": "5", "token": "t"}]', []],
    ['{"userId": 5}', []],
    ['[{"userId"', []],
  ])('are read from %s', async (text, ids) => {
    start({ im_accounts: text });
    expect((await storage.listAccounts()).map(({ userId }) => userId)).toEqual(ids);
  });
});

describe('signing in', () => {
  // The reply holds only id and token, so the typed mobile number becomes the username.
  it('stores the session under what was typed', async () => {
    transport.next(jsonReply({ code: 200, data: { id: 7, token: 't' } }));
    expect(await auth.loginMobile('13800000001', '1234')).toEqual(
      new UserSession({ id: 7, token: 't', username: '13800000001' }),
    );
    expect(sentBody()).toEqual({ scene: 'mobile', client: 6, mobile: '13800000001', code: '1234' });
    expect([await storage.token, await storage.userId, await storage.username]).toEqual([
      't',
      7,
      '13800000001',
    ]);
  });

  // An id as text, a missing token and missing data each fail as a `ParseError`. Nothing may be
  // written before the reply has been read in full, or half a session would stay behind.
  it.each([{ id: '7', token: 't' }, { id: 7 }, null])('stores nothing from a reply of %j', async (data) => {
    transport.next(jsonReply({ code: 200, data }));
    await expect(auth.loginAccount('ann', 'pw')).rejects.toBeInstanceOf(ParseError);
    expect(preferences.keys()).toEqual([]);
  });
});

// A token without a user id is no session. Restoring gives undefined and leaves the stored key as
// it is.
it('restores a whole session only, and refreshes its saved account', async () => {
  start({ im_token: 't' });
  expect(await auth.restore()).toBeUndefined();
  expect(preferences.keys()).toEqual(['im_token']);

  start({ im_token: 't', im_user_id: 7, im_username: 'ann' });
  expect(await auth.restore()).toEqual(new UserSession({ id: 7, token: 't', username: 'ann' }));
  // No accounts were stored here, so the entry was written by `restore` itself.
  expect(await storage.listAccounts()).toEqual([new SavedAccount(7, 't', 'ann')]);
});

// The first reply is a refusal and rejects. A lost connection says nothing about the token, so the
// second check passes.
it("fails a saved account's token only when the service refuses it", async () => {
  await storage.saveSession('mine', 7, 'ann');
  transport.next(jsonReply({ code: 333, msg: 'x' }), new HttpFailure('connection'));
  await expect(auth.checkToken('saved')).rejects.toThrow('x');
  await auth.checkToken('saved');
  transport.next(() => new Promise(() => {}));
  const slow = auth.checkToken('saved');
  // The third reply never comes, and the check gives up after 3000 ms. The clock has to move
  // before `slow` is awaited, or the test would hang.
  await clock.advance(3000);
  await slow;
  // The checks carry the token they were given, not 'mine' of the current session.
  expect(transport.requests.map(({ headers }) => headers.token)).toEqual(['saved', 'saved', 'saved']);
});

// The reply never comes, so `logout` can't be waiting for it. The request still carries 't'
// although the storage is already empty, which means that the token has to be fetched before it is
// cleared.
it('signs out at once, however long the service takes to hear of it', async () => {
  await storage.saveSession('t', 7, 'ann');
  transport.next(() => new Promise(() => {}));
  await auth.logout();
  expect(await storage.token).toBeUndefined();
  await settle();
  expect(transport.requests.map(({ headers }) => headers.token)).toEqual(['t']);
});

it('sends a new password without the blanks around it', async () => {
  transport.next(jsonReply({ code: 200 }));
  await auth.forgotPassword(' 138 ', ' 12 ', ' pw ');
  expect(sentBody()).toEqual({ mobile: '138', code: '12', password: 'pw' });
});

// The id stays 7 whatever the profile says, a null nickname keeps the old one, and the number 1
// becomes the text '1'.
it('takes from a profile what it holds', () => {
  const session = new UserSession({ id: 7, token: 't', username: 'ann', nickname: 'Ann' });
  const filled = session.copyWithProfile({ id: 8, sex: 1, nickname: null, vemo_id: 'ann_7' });
  expect(filled).toEqual(
    new UserSession({ id: 7, token: 't', username: 'ann', nickname: 'Ann', sex: '1', vemoId: 'ann_7' }),
  );
  // A blank `vemoId` counts as none, so `parleyId` falls back to the username.
  expect([filled.parleyId, filled.copyWithProfile({ vemoId: ' ' }).parleyId]).toEqual(['ann_7', 'ann']);
});
