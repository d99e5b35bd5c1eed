/*
 * Runs whole sessions against a fake service, fake sockets and a fake clock, and checks what the
 * controller, the conversation list and the device hold afterwards. A new `TestSession` is made
 * before each test. Its `replies` answer requests by path, `held` keeps answers back until a test
 * lets them go, and `push` delivers packets as the service would. Timers wait for `clock.advance`,
 * so calls that need time are started with `void` and the clock is moved after them.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type FakeClock, settle } from '@/base/testing';
import { jsonReply } from '@/platform/testing';
import { ApiException, SavedAccount } from '@/service';
import type { ConversationList } from './lists/ConversationList';
import type { SessionController } from './SessionController';
import { onSignIn, sessionSlots } from './sessionSlots';
import { type Data, pathOf, TestSession, time, uidOf } from './testing';

/**
 * A conversation as the service lists it. The prefix "g_" makes it a group, and `more` comes last
 * so that it can replace any default.
 */
const row = (id: string, minute: number, more: Data = {}) => ({
  conversation_id: id,
  chat_type: id.startsWith('g_') ? 'group' : 'private',
  title: id,
  last_msg: { preview: `preview of ${id}`, from_uid: 5 },
  updated_at: time(minute),
  ...more,
});
/**
 * A message from user 5 unless `more` says otherwise. The tests sign in as user 1, so by default
 * it comes from somebody else.
 */
const message = (id: string, conversationId: string, minute: number, more: Data = {}) => ({
  msg_id: id,
  from_uid: 5,
  conversation_id: conversationId,
  chat_type: conversationId.startsWith('g_') ? 'group' : 'private',
  msg_type: 'text',
  content: { text: `text of ${id}` },
  created_at: time(minute),
  ...more,
});

let test: TestSession;
let clock: FakeClock;
let controller: SessionController;
let conversationList: ConversationList;
/** What the service has for each user, by the token "token-<id>". */
let rowsOf: Record<string, unknown[]>;

beforeEach(() => {
  test = new TestSession();
  ({ clock, controller, conversationList } = test);
  rowsOf = { 'token-1': [row('p_1_5', 10), row('g_7', 5, { muted: true })], 'token-2': [row('p_2_5', 10)] };
  // Looks the rows up at each request, so a test changes what the service says by assigning to
  // `rowsOf`.
  test.replies['/api/im/conversation/list'] = (request) => rowsOf[request.headers.token ?? ''];
  // This row has minute 0, older than the others, which is why it stands last in lists such as
  // p_2_5, fh_2.
  test.replies['/api/im/conversation/open'] = (request) => row(`fh_${uidOf(request)}`, 0);
  // The slots are one object for all tests, so fresh mocks are needed each time for the call
  // counts to start at zero.
  Object.assign(sessionSlots, { toast: vi.fn(), alertIncoming: vi.fn() });
});

const signIn = () => test.signIn();
const push = (type: string, data: Data, more?: Data) => test.push(type, data, more);
const calls = (path: string) => test.calls(path);
const ids = () => conversationList.state.conversations.map((item) => item.conversationId);
const find = (id: string) => conversationList.findConversation(id);

describe('the session', () => {
  it('comes back from the device while the service is away', async () => {
    await signIn();
    // Leaves the account without signing it out. Putting its token back then gives the device the
    // state of a restart with a saved session.
    await controller.addAnotherAccount();
    await test.tokenStorage.saveSession('token-1', 1, 'user1');
    test.isOffline = true;
    void controller.bootstrap();
    await clock.advance(100);
    // The start must not wait for the service, which gives no answer here. The row can only come
    // from what the first sign-in left behind.
    expect(controller.state.bootstrapping).toBe(false);
    expect(ids()).toContain('p_1_5');
  });

  it('works from memory on a device that refuses to write', async () => {
    const store = test.preferences.write.bind(test.preferences);
    // Stores first and fails afterwards: later reads find the value, while whoever waits for the
    // write gets an error.
    test.preferences.write = async (changes) => {
      await store(changes);
      throw new Error('full');
    };
    await signIn();
    // Neither the sign-in nor the link may depend on a write that succeeds.
    expect([controller.myUid, test.im.isUp]).toEqual([1, true]);
    await controller.addAnotherAccount();
    await test.tokenStorage.saveSession('token-1', 1, 'user1');
    void controller.bootstrap();
    await clock.advance(100);
    expect(controller.myUid).toBe(1);
  });

  it('belongs to the later one of two sign-ins, with nothing of the other', async () => {
    await signIn();
    expect(ids()).toContain('p_1_5');
    // Signs in over the running session, without a sign-out in between.
    void controller.loginWithToken(new SavedAccount(2, 'token-2', 'user2', '', ''));
    await clock.advance(5000);
    // The whole list is compared, so a row left over from user 1, such as g_7, would fail the
    // test.
    expect([controller.myUid, ids()]).toEqual([2, ['p_2_5', 'fh_2']]);
  });

  it('never shows one account what was asked for another', async () => {
    await signIn();
    // An array under a path holds its answers back and collects the functions that release them.
    test.held.set('/api/im/conversation/list', []);
    test.held.set('/api/user/info', []);
    void controller.refreshHome();
    void controller.refreshProfile();
    await settle();
    // The functions are taken out before the map is cleared. After that, the requests of the new
    // account are answered at once, and only the old ones stay open.
    const late = [...test.held.values()].flat();
    test.held.clear();
    void controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''));
    await clock.advance(1000);
    // Only now do the answers for user 1 arrive, when user 2 is already shown.
    for (const letGo of late) letGo();
    await clock.advance(5000);
    expect(ids()).toEqual(['p_2_5', 'fh_2']);
    expect([controller.state.session?.nickname, await test.tokenStorage.nickname]).toEqual([
      '用户2',
      '用户2',
    ]);
    // A late profile must not rename the wrong saved account either: each keeps its own nickname.
    expect((await test.tokenStorage.listAccounts()).map((saved) => saved.nickname)).toEqual([
      '用户2',
      '用户1',
    ]);
  });

  it('asks with the token of the account that it shows, from the first moment on', async () => {
    await signIn();
    // Asks at every change of state, with the shown user in the path. The token of the same
    // request tells whose session really asked.
    controller.subscribe(() => void test.apiClient.get(`/api/asked/by/${controller.myUid}`));
    void controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''));
    await clock.advance(1000);
    const asked = test.transport.requests.filter(({ url }) => url.includes('/asked/by/'));
    // One single entry means that path and token agreed at every notification. The set hides how
    // often listeners were told, which doesn't matter here.
    expect(new Set(asked.map((request) => `${pathOf(request)} ${uidOf(request)}`))).toEqual(
      new Set(['/api/asked/by/2 2']),
    );
  });

  it('shows what the user changed although the profile cannot be fetched, and never to another account', async () => {
    await signIn();
    test.isOffline = true;
    // The profile can't be fetched while offline, so the new number can only come from the change
    // itself. The nickname must survive beside it.
    await controller.changeProfile({ mobile: '139' }, async () => {});
    expect(controller.state.session).toMatchObject({ nickname: '用户1', mobile: '139' });
    test.isOffline = false;
    // The account switches while the change is still being saved. When the save ends, its number
    // 138 belongs to user 1 and must not appear at user 2.
    await controller.changeProfile({ mobile: '138' }, async () => {
      void controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''));
      await clock.advance(1000);
    });
    expect(controller.state.session).toMatchObject({ id: 2, mobile: '' });
  });

  describe('takes a change whose answer was lost for made', () => {
    const noAnswer = new ApiException(-1, 'no answer', true);
    // Shared by the tests of this group, so it is reset before each one; otherwise calls and
    // unused one-time answers would carry over.
    const save = vi.fn(async () => {});
    const change = () => controller.changeProfile({ vemo_id: 'xiaoman' }, save);

    beforeEach(async () => {
      await signIn();
      save.mockReset();
    });

    it('at once when the service can say so', async () => {
      save.mockImplementationOnce(async () => {
        // The profile carries the new id only from here on, as if the service had made the change
        // and just its answer was lost.
        test.replies['/api/user/info'] = () => ({ vemo_id: 'xiaoman' });
        throw noAnswer;
      });
      await change();
      expect(controller.state.session?.parleyId).toBe('xiaoman');
    });

    it('the next time, without making it twice', async () => {
      save.mockRejectedValueOnce(noAnswer);
      // While offline the question whether the change was made stays open too, so the caller gets
      // the original error.
      test.isOffline = true;
      await expect(change()).rejects.toBe(noAnswer);
      test.isOffline = false;
      test.replies['/api/user/info'] = () => ({ vemo_id: 'xiaoman' });
      // Now the profile already has the id, so this call succeeds without saving again.
      await change();
      expect(save).toHaveBeenCalledOnce();
    });

    it('but not one that was refused, or never arrived', async () => {
      const refusal = new ApiException(400, '该澜朵号已被使用');
      save.mockRejectedValueOnce(noAnswer).mockRejectedValueOnce(refusal);
      await expect(change()).rejects.toBe(noAnswer);
      await expect(change()).rejects.toBe(refusal);
      // Still has to save: one attempt got no answer and the other was refused, and the profile
      // never showed the new id. That makes three saves for three calls.
      await change();
      expect(save).toHaveBeenCalledTimes(3);
    });
  });

  describe('asks again for its user’s account and switches', () => {
    // The bound mobile comes from the profile and the switch from the features, so one comparison
    // shows whether both have been loaded.
    const what = () => [controller.state.session?.boundMobile, test.features.enabled('me_favorites')];

    beforeEach(async () => {
      test.replies['/api/user/info'] = () => ({ username: 'user1', mobile: '138' });
      test.replies['/api/im/client/features'] = () => ({ features: { me_favorites: { status: 'off' } } });
      // A saved token lets `bootstrap` begin the session without a sign-in, which would need the
      // network.
      await test.tokenStorage.saveSession('token-1', 1, 'user1');
    });

    it('when it began without a network, as soon as there is one', async () => {
      test.isOffline = true;
      void controller.bootstrap();
      await clock.advance(5000);
      // Without an answer the mobile is unknown and the feature counts as on. The service's "off"
      // is therefore visible once it arrives.
      expect(what()).toEqual([undefined, true]);
      test.isOffline = false;
      // Opening the link is what makes the session ask again; no call of the test does so.
      test.sockets.last.open();
      await clock.advance(100);
      expect(what()).toEqual(['138', false]);
    });

    it.each(['/api/user/info', '/api/im/client/features'])('after one failure of %s', async (path) => {
      const reply = test.replies[path]!;
      test.replies[path] = () => {
        throw new Error('no answer');
      };
      // Stands for another part that loads at sign-in. It shows whether one failed request makes
      // the others load again.
      const other = { reload: vi.fn(async () => true), reloaded: vi.fn() };
      onSignIn(other);
      void controller.bootstrap();
      await clock.advance(100);
      test.sockets.last.open();
      await clock.advance(100);
      test.replies[path] = reply;
      // Two seconds are the first pause of a `Refresher` after a failure, so the repetition falls
      // within this step.
      await clock.advance(2000);
      expect(what()).toEqual(['138', false]);
      const asked = calls(path).length;
      // A minute covers even the longest pause between attempts. An unchanged count shows that
      // success ended the repetition.
      await clock.advance(60_000);
      expect(calls(path)).toHaveLength(asked);
      // One `reload` without arguments and one `reloaded` with user 1: the failure of the other
      // request didn't repeat them.
      expect([other.reload.mock.calls, other.reloaded.mock.calls]).toEqual([[[]], [[1]]]);
    });
  });

  it('has its link and lists however slow the rest is', async () => {
    // These answers are never released, so the sign-in has to finish without them.
    for (const path of ['/api/user/info', '/api/im/client/features', '/api/im/friend/list'])
      test.held.set(path, []);
    await signIn();
    expect(test.im.isUp).toBe(true);
    expect(ids()).toContain('p_1_5');
  });

  it('stays as it is when the service refuses the other account', async () => {
    await signIn();
    test.revoked.add('token-2');
    // The switch fails for the caller, and the old session must still be whole, with its user and
    // its open link. So the new account has to be checked before the old one is given up.
    await expect(controller.switchAccount(new SavedAccount(2, 'token-2', '', '', ''))).rejects.toThrow(
      '失效',
    );
    expect(controller.myUid).toBe(1);
    expect(test.sockets.last.isOpen).toBe(true);
  });

  it('stays as it is for who has gone back before the service answers', async () => {
    await signIn();
    // The callback says that the user no longer wants the switch. The call then ends without an
    // error and without changing the account.
    await controller.switchAccount(new SavedAccount(2, 'token-2', 'user2', '', ''), () => false);
    expect(controller.myUid).toBe(1);
    expect(test.sockets.last.isOpen).toBe(true);
  });

  it('ends once, however many calls are refused', async () => {
    await signIn();
    test.revoked.add('token-1');
    // Both requests are refused with the same token, so each of them could end the session. The
    // single logout call and the single message below show that only one does.
    await Promise.all([controller.refreshHome(), controller.refreshProfile()]);
    await clock.advance(10_000);
    expect(controller.state.session).toBeNull();
    expect(calls('/api/login/logout')).toHaveLength(1);
    expect(sessionSlots.toast).toHaveBeenCalledExactlyOnceWith('登录已过期，请重新登录', 2000);
    expect(await test.tokenStorage.token).toBeUndefined();
  });

  it('keeps a new sign-in that follows a slow sign-out', async () => {
    await signIn();
    // The answer to the logout is held and never released, so the new sign-in begins while the old
    // sign-out is unfinished.
    test.held.set('/api/login/logout', []);
    void controller.logout();
    await clock.advance(10);
    void controller.login('user1', 'secret');
    await clock.advance(10_000);
    expect(controller.myUid).toBe(1);
    // The same user signs in again, so comparing user ids alone couldn't tell the sessions apart.
    // The token must survive what the sign-out still does.
    expect(await test.tokenStorage.token).toBe('token-1');
  });

  it('leaves an account saved when another one is added', async () => {
    await signIn();
    await controller.addAnotherAccount();
    expect(controller.state.session).toBeNull();
    expect(await test.tokenStorage.token).toBeUndefined();
    expect((await test.tokenStorage.listAccounts()).map((saved) => saved.token)).toEqual(['token-1']);
    // The service isn't told to end the session, since the account stays in the list with its
    // token.
    expect(calls('/api/login/logout')).toHaveLength(0);
  });

  // A blank reason and a missing one lead to different messages, so the two cases can't be merged.
  it.each([
    [{ event: 'auth_failed' }, { msg: 'bad token' }, '登录已过期，请重新登录'],
    [{ event: 'force_logout', reason: ' ' }, {}, '账号已退出登录'],
    [{ event: 'force_logout' }, {}, '账号已在其它设备退出'],
  ])('ends by the packet %j', async (data, more, reason) => {
    await signIn();
    await push('sys', data, more);
    expect(controller.state.session).toBeNull();
    expect(sessionSlots.toast).toHaveBeenCalledWith(reason, 2000);
  });
});

describe('the home lists', () => {
  it('refresh once more for all who ask while a refresh runs', async () => {
    await signIn();
    const before = calls('/api/im/conversation/list').length;
    test.held.set('/api/im/conversation/list', []);
    const first = controller.refreshHome();
    // Lets the first request reach the service before the others ask. Otherwise there would be
    // nothing running for them to wait behind.
    await settle();
    const letGo = test.held.get('/api/im/conversation/list') ?? [];
    // The held answer stays with the test, while the next request is answered without delay.
    test.held.clear();
    const others = Promise.all([1, 2, 3, 4].map(() => controller.refreshHome()));
    rowsOf['token-1'] = [row('p_1_9', 20)];
    letGo[0]?.();
    await Promise.all([first, others]);
    // Five calls make two requests: the one that was running, and one more shared by the four that
    // came during it.
    expect(calls('/api/im/conversation/list').length - before).toBe(2);
    expect(ids()).toEqual(['p_1_9']);
  });

  it('keep a conversation read while the service still counts its messages', async () => {
    await signIn();
    await push('chat.message', message('m1', 'p_1_5', 20));
    expect(find('p_1_5')?.unread).toBe(1);
    await conversationList.markConversationRead('p_1_5');
    // The service still reports 3 unread, but the row is no newer than the message of minute 20
    // that was read here. The local reading wins.
    rowsOf['token-1'] = [row('p_1_5', 20, { unread: 3 })];
    await controller.refreshHome();
    expect(find('p_1_5')?.unread).toBe(0);
  });

  it('count no more what was read on another device, when the user comes back', async () => {
    rowsOf['token-1'] = [row('p_1_5', 20, { unread: 2 })];
    await signIn();
    expect(find('p_1_5')?.unread).toBe(2);
    test.lifecycle.setForeground(false);
    // The count disappears at the service while the app is in the background, and nothing is
    // marked read on this device. Coming back must therefore fetch the list again.
    rowsOf['token-1'] = [row('p_1_5', 20)];
    test.lifecycle.setForeground(true);
    await clock.advance(3000);
    expect(find('p_1_5')?.unread).toBe(0);
  });

  it('have the service forget what it counted for the open chat', async () => {
    await signIn();
    // The count at the service goes away only when this path is called. The test thus shows the
    // call by its effect.
    test.replies['/api/im/conversation/read'] = () => {
      rowsOf['token-1'] = [row('p_1_5', 20)];
      return {};
    };
    conversationList.setActiveConversation('p_1_5');
    await push('chat.message', message('m1', 'p_1_5', 20));
    // The service counts the message although its chat is open. Refreshing must report it as read,
    // or the count would still be in the rows after the chat is closed.
    rowsOf['token-1'] = [row('p_1_5', 20, { unread: 1 })];
    await controller.refreshHome();
    conversationList.setActiveConversation(null);
    await controller.refreshHome();
    expect(find('p_1_5')?.unread).toBe(0);
  });

  it('keep what changed while the service’s answer was on its way', async () => {
    await signIn();
    const waiting: (() => void)[] = [];
    test.held.set('/api/im/conversation/list', waiting);
    const refresh = controller.refreshHome();
    // The request has to be on its way before the two changes below, so that its answer knows
    // nothing of them.
    await settle();
    await push('chat.message', message('m1', 'p_1_5', 20));
    await conversationList.markConversationUnread('g_7');
    waiting[0]?.();
    await refresh;
    // The answer has p_1_5 at minute 10 and no unread messages. The pushed message and the local
    // mark must both outlast it.
    expect(find('p_1_5')).toMatchObject({ unread: 1, preview: 'text of m1' });
    expect(find('g_7')?.unread).toBe(1);
  });

  it('go back to what the service says when it refuses a change', async () => {
    await signIn();
    const restore = vi.fn();
    // The spy hands back a function that undoes the background. It must run exactly once when the
    // service refuses the change.
    const keep = vi.spyOn(sessionSlots, 'setChatBackground').mockReturnValue(restore);
    test.transport.next(jsonReply({ code: 400, msg: '不行' }));
    const change = conversationList.updateConversationPref('g_7', { pinned: true, background: 'a.png' });
    await expect(change).rejects.toThrow('不行');
    expect(find('g_7')?.pinned).toBe(false);
    expect(keep).toHaveBeenCalledWith(1, 'g_7', 'a.png');
    expect(restore).toHaveBeenCalledOnce();
    // Before each test only `toast` and `alertIncoming` are replaced, so this spy has to be taken
    // off here.
    keep.mockRestore();
  });
});

describe('a pushed message', () => {
  const mention = (content: Data) => message('m1', 'g_7', 20, { content: { text: '@', ...content } });

  // The group starts below p_1_5, with minute 5 against 10, and is muted. A message of minute 20
  // moves it to the top in every case; only the counts differ.
  it.each([
    ['moves its row up and counts', message('m1', 'g_7', 20), { unread: 1, mentionUnread: 0 }],
    ['counts a mention in a muted group', mention({ at_uids: [1] }), { unread: 1, mentionUnread: 1 }],
    [
      'of one’s own is only shown',
      message('m1', 'g_7', 20, { from_uid: 1 }),
      { unread: 0, mentionUnread: 0 },
    ],
    [
      'for the chat alone is only shown',
      message('m1', 'g_7', 20, { msg_type: 'system', content: { event: 'red_packet_claimed' } }),
      { unread: 0, mentionUnread: 0 },
    ],
  ])('%s', async (_what, data, counts) => {
    await signIn();
    await push('chat.message', data);
    expect(ids()[0]).toBe('g_7');
    expect(find('g_7')).toMatchObject({ ...counts, updatedAt: time(20) });
  });

  it('for somebody else’s eyes leaves no trace', async () => {
    await signIn();
    // User 1 isn't among those who may see the message, so preview, count and alert must stay as
    // if it had never come.
    await push('chat.message', message('m1', 'g_7', 20, { visible_uids: [9] }));
    expect(find('g_7')).toMatchObject({ unread: 0, preview: 'preview of g_7' });
    expect(sessionSlots.alertIncoming).not.toHaveBeenCalled();
  });

  it('that the row counts already, or a change of an older one, leaves the row alone', async () => {
    await signIn();
    // The row stands at minute 21 with 2 unread. A message of minute 20 is older, and one of
    // exactly 21 is taken as counted already, so the limit itself is included.
    rowsOf['token-1'] = [row('p_1_5', 21, { unread: 2 })];
    await controller.refreshHome();
    await push('chat.message', message('m1', 'p_1_5', 20));
    await push('chat.message', message('m2', 'p_1_5', 21));
    await push('chat.message_update', message('m1', 'p_1_5', 20));
    expect(find('p_1_5')).toMatchObject({ unread: 2, preview: 'preview of p_1_5', updatedAt: time(21) });
  });

  it('that changes is kept as it is now, if it is kept at all', async () => {
    await signIn();
    await push('chat.message', message('m1', 'p_1_5', 20));
    // The update of m1 replaces the kept text, while the one for an unknown message must not add
    // it to the store.
    for (const id of ['m1', 'unknown'])
      await push('chat.message_update', message(id, 'p_1_5', 20, { content: { text: '新' } }));
    expect(test.messages.loadSync('p_1_5').map(({ msgId, text }) => [msgId, text])).toEqual([['m1', '新']]);
  });

  it('that is recalled changes the row only when it is the newest', async () => {
    await signIn();
    for (const [id, minute] of [
      ['m1', 20],
      ['m2', 21],
    ] as const)
      await push('chat.message', message(id, 'p_1_5', minute));
    // m1 is older than m2, so the row keeps the preview of m2 although m1 is recalled in the
    // store.
    await push('chat.recalled', { msg_id: 'm1', conversation_id: 'p_1_5' });
    expect(find('p_1_5')).toMatchObject({ preview: 'text of m2', updatedAt: time(21) });
    // The packet names no sender, so the 5 shows that the kept message is altered and not replaced
    // by the packet.
    expect(
      test.messages.loadSync('p_1_5').map((kept) => [kept.msgId, kept.isRecalled, kept.fromUid]),
    ).toEqual([
      ['m1', true, 5],
      ['m2', false, 5],
    ]);
    // The answer to one's own recall, with code 0, works like a recall by somebody else. The row
    // changes its text but keeps minute 21, so it doesn't move.
    await push('chat.recall_result', { msg_id: 'm2', conversation_id: 'p_1_5' }, { code: 0 });
    expect(find('p_1_5')).toMatchObject({ preview: '[已撤回]', updatedAt: time(21) });
    await push('chat.recalled', { msg_id: 'unknown', conversation_id: 'p_1_5' });
    expect(test.messages.loadSync('p_1_5')).toHaveLength(2);
  });

  // In the second case the refusal carries no id, so it can only be matched with the recall that
  // is under way.
  it.each([
    ['refuses', { msg_id: 'm1' }],
    ['refuses without saying which', null],
  ])('stands again when the service %s the recall', async (_what, data) => {
    await signIn();
    await push('chat.sent', message('m1', 'p_1_5', 20, { from_uid: 1 }));
    const [original] = test.messages.loadSync('p_1_5');
    const shown = original!.copyWith({ status: 'recalled', content: { text: '' } });
    // The original is handed over together with what is shown meanwhile, because the refusal has
    // to bring it back unchanged.
    test.recalls.begin(original!, shown);
    conversationList.applyMessageRecalled(shown);
    expect(find('p_1_5')?.preview).toBe('[已撤回]');
    test.sockets.last.receive({ type: 'chat.recall_result', code: 403, data });
    expect(find('p_1_5')?.preview).toBe('text of m1');
    expect(test.messages.loadSync('p_1_5')).toEqual([original]);
  });
});

it('repeats a recall that the lost link left without an answer, until there is one', async () => {
  await signIn();
  await push('chat.sent', message('m1', 'p_1_5', 20, { from_uid: 1 }));
  const [original] = test.messages.loadSync('p_1_5');
  test.recalls.begin(original!, original!.copyWith({ status: 'recalled', content: { text: '' } }));
  test.im.recall('m1');
  // Counts the recalls of the newest socket alone, after a loss and a new connection. What earlier
  // sockets sent doesn't count.
  const recallsAfterLoss = async () => {
    test.sockets.last.drop();
    await clock.advance(5000);
    test.sockets.last.open();
    await clock.advance(1000);
    return test.sockets.last.sent.filter((frame) => frame.includes('chat.recall')).length;
  };
  // One and not two: the recall must not go out once from a queue and once more as an unanswered
  // one.
  expect(await recallsAfterLoss()).toBe(1);
  await push('chat.recall_result', { msg_id: 'm1', conversation_id: 'p_1_5' }, { code: 0 });
  expect(await recallsAfterLoss()).toBe(0);
});

it('sends a recall made without a link after a restart, and says so when it comes too late', async () => {
  await signIn();
  await push('chat.sent', message('m1', 'p_1_5', 20, { from_uid: 1 }));
  test.sockets.last.drop();
  const [original] = test.messages.loadSync('p_1_5');
  test.recalls.begin(original!, original!.copyWith({ status: 'recalled', content: { text: '' } }));
  test.im.recall('m1');

  // Taken before `test` is replaced, since the new session starts with preferences of its own.
  const { preferences } = test;
  test.im.dispose();
  // `signIn` and `push` look `test` up when they are called, so from here on they act on the new
  // session. `controller`, `clock` and `conversationList` still belong to the old one.
  test = new TestSession();
  // Only the unanswered recalls are carried over, so the frame below can't come from a queue or
  // from stored messages.
  for (const key of preferences.keys().filter((name) => name.startsWith('im_recall_')))
    await test.preferences.set(key, preferences.getString(key)!);
  await signIn();
  expect(test.sockets.last.sent.filter((frame) => frame.includes('chat.recall'))).toHaveLength(1);
  await push('chat.recall_result', { msg_id: 'm1' }, { code: 400, msg: 'recall timeout' });
  expect(sessionSlots.toast).toHaveBeenCalledExactlyOnceWith('已超过撤回时限', 4000);
  // A refusal is an answer too: the recall is forgotten and won't be repeated at the next
  // connection.
  expect(test.recalls.ids).toEqual([]);
});

it('tells listeners of a burst of packets once per frame', async () => {
  await signIn();
  const listener = vi.fn();
  conversationList.subscribe(listener);
  for (let i = 0; i < 50; i++) {
    // Each message is one millisecond newer than the last. With equal times the row would take the
    // later ones as counted already.
    const created_at = new Date(Date.parse(time(20)) + i).toISOString();
    test.sockets.last.receive({
      type: 'chat.message',
      data: message(`m${i}`, 'p_1_5', 20, { created_at }),
    });
  }
  // The first packet is told at once, and the other 49 wait together for the next frame. After 20
  // ms there are two calls in all, and no message is missing from the count.
  expect(listener).toHaveBeenCalledTimes(1);
  await clock.advance(20);
  expect(listener).toHaveBeenCalledTimes(2);
  expect(find('p_1_5')?.unread).toBe(50);
});
