/*
 * Drives the state objects behind the sign-in pages without rendering anything. The helpers build
 * a state from mocked functions and enter it; a test then types through setters, calls an action,
 * and reads `state` or the calls the mocks received. Countdowns run on the shared `clock`, which
 * `shown` replaces for each page, so time has to be advanced after the page is opened. Failures
 * are staged with `...Once` mocks, after which the default answer applies again and a retry can
 * succeed.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { localFile } from '@/platform';
import { ApiException, SavedAccount } from '@/service';
import { AccountSwitchPageState } from './AccountSwitchPageState';
import { BindMobileInputPageState, BindMobileVerifyPageState, dialRegions } from './BindMobilePageState';
import { ForgotLoginPasswordPageState } from './ForgotLoginPasswordPageState';
import { LoginPageState } from './LoginPageState';
import { maskMobile, mobileDigits } from './mobile';
import { RegisterWizardPageState } from './RegisterWizardPageState';

const mobile = '13800138000';
const refusal = new ApiException(400, '密码错误');
/**
 * Belongs to the page opened last, because `shown` assigns a new one each time.
 */
let clock: FakeClock;

/** A page on the screen, at a fresh clock. */
function shown<State extends { enter(): void; leave(): void }>(make: () => State): State {
  // Has to come before `make`, whose callbacks read `clock` while constructing the state.
  clock = new FakeClock();
  const state = make();
  state.enter();
  return state;
}

afterEach(() => vi.restoreAllMocks());

describe('mobile numbers', () => {
  it('take the digits of what is pasted or filled in', () => {
    expect(['+86 138-0013-8000', '008613800138000', '138 0013 80001', '86'].map(mobileDigits)).toEqual([
      mobile,
      mobile,
      mobile,
      '86',
    ]);
    expect([maskMobile(mobile), maskMobile(mobile, '****'), maskMobile('123456')]).toEqual([
      '138 **** 8000',
      '138****8000',
      '123456',
    ]);
  });
});

describe('signing in', () => {
  // The same mocks go into the page and into the result, so a test can restage or inspect exactly
  // the functions the page calls.
  function open() {
    const parts = {
      login: vi.fn(async () => {}),
      loginMobile: vi.fn(async () => {}),
      sendLoginSms: vi.fn(async (): Promise<JsonMap> => ({ interval: 30 })),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    return { page: shown(() => new LoginPageState({ ...parts, clock })), ...parts };
  }

  it('sends the trimmed account and password, once', async () => {
    const { page, login, showHome } = open();
    page.setAccount(' ann ');
    page.setPassword(' secret ');
    // The second call starts while the first still waits for `login`; without a guard on
    // `submitting` the account would be sent twice.
    await Promise.all([page.submit(), page.submit()]);
    expect(login.mock.calls).toEqual([['ann', 'secret']]);
    expect(showHome).toHaveBeenCalledOnce();
    expect(page.state.submitting).toBe(false);
  });

  // Each case breaks one rule and gives the message expected for it. `12800138000` has the right
  // length of eleven digits and is still refused, while `1380013800` is one digit short. A
  // password of spaces counts as missing.
  it.each([
    ['请先阅读并同意用户协议与隐私政策', 'account', { agreed: false }],
    ['请输入账号和密码', 'account', { account: 'ann', password: '  ' }],
    ['请输入正确的手机号', 'mobile', { mobile: '12800138000', code: '123456' }],
    ['请输入正确的手机号', 'mobile', { mobile: '1380013800', code: '123456' }],
    ['请输入 6 位短信验证码', 'mobile', { mobile, code: '12345' }],
  ] as const)('says "%s" (%s)', async (error, mode, typed) => {
    const { page, login, loginMobile } = open();
    page.setMode(mode);
    // What a case leaves out falls back to an agreed page with empty fields. The cast lets every
    // field be read, though each case's type has only some of them.
    const { agreed = true, account = '', password = '', mobile: number = '', code = '' } = typed as never;
    page.setAgreed(agreed);
    page.setAccount(account);
    page.setPassword(password);
    page.setMobile(number);
    page.setCode(code);
    await page.submit();
    expect(page.state.error).toBe(error);
    // Joins the calls of both ways to sign in, so the check also fails if the wrong one was used.
    expect([login, loginMobile].flatMap(({ mock }) => mock.calls)).toEqual([]);
    // Changing the mode clears the error but must keep the text of both modes, so that switching
    // back loses nothing.
    page.setMode(mode === 'account' ? 'mobile' : 'account');
    expect(page.state).toMatchObject({ error: null, account, password, mobile: number, code });
  });

  it('shows a refusal and keeps what was typed', async () => {
    const { page, login, showHome } = open();
    // Only the next call is refused. The exception's message is what the page has to show, and
    // `submitting` must fall back to false so that the user can try again.
    login.mockRejectedValueOnce(refusal);
    page.setAccount('ann');
    page.setPassword('wrong');
    await page.submit();
    expect(page.state).toMatchObject({ error: '密码错误', submitting: false, password: 'wrong' });
    expect(showHome).not.toHaveBeenCalled();
  });

  it('counts down to the next code', async () => {
    const { page, sendLoginSms, toast } = open();
    // No number has been typed yet, so this stops at the page's own check and does not reach the
    // service.
    await page.sendLoginCode();
    expect(page.state.error).toBe('请先填写正确的手机号');
    page.setMobile(mobile);
    await page.sendLoginCode();
    expect(page.state).toMatchObject({ countdown: 30, error: null });
    // Asked during the countdown, this must do nothing; the single call counted below is the
    // earlier one.
    await page.sendLoginCode();
    expect(sendLoginSms).toHaveBeenCalledOnce();
    expect(toast).toHaveBeenCalledWith('验证码已发送', 3000);
    // After 29 of the 30 seconds 1 is left, and the last second brings the countdown to 0.
    await clock.advance(29_000);
    expect(page.state.countdown).toBe(1);
    await clock.advance(1000);
    expect(page.state.countdown).toBe(0);
  });

  // A missing or unreadable interval becomes 60, and digits in a text are read as a number. A 0 is
  // a real answer and must not be mistaken for a missing one.
  it.each<[JsonMap, number]>([
    [{}, 60],
    [{ interval: 'soon' }, 60],
    [{ interval: '30' }, 30],
    [{ interval: 0 }, 0],
  ])('reads the waiting time of %j as %i', async (reply, seconds) => {
    const { page, sendLoginSms } = open();
    sendLoginSms.mockResolvedValueOnce(reply);
    page.setMobile(mobile);
    await page.sendLoginCode();
    expect(page.state.countdown).toBe(seconds);
  });

  it('fills in the code of a service without phones', async () => {
    const { page, sendLoginSms, toast } = open();
    // The code arrives as a number here, yet the field has to hold it as text.
    sendLoginSms.mockResolvedValueOnce({ dev_code: 123456 });
    page.setMobile(mobile);
    await page.sendLoginCode();
    expect(page.state.code).toBe('123456');
    expect(toast).toHaveBeenCalledWith('模拟验证码已填入：123456', 3000);
  });

  // Covers both moments of leaving: during a running countdown, and while the request is still on
  // its way.
  it('leaves no timer behind, whenever the code arrives', async () => {
    const { page, toast } = open();
    page.setMobile(mobile);
    await page.sendLoginCode();
    page.leave();
    expect(clock.pendingTimers).toBe(0);

    // Opening another page also replaces `clock`, so the checks below count the timers of this
    // second page.
    const late = open();
    late.page.setMobile(mobile);
    const sending = late.page.sendLoginCode();
    late.page.leave();
    // The reply comes in after the page was left, so it may neither start a countdown nor show a
    // toast.
    await sending;
    expect(clock.pendingTimers).toBe(0);
    expect(late.toast).not.toHaveBeenCalled();
    // This is the first page's toast, from the code it sent before it was left.
    expect(toast).toHaveBeenCalledOnce();
  });
});

describe('registering', () => {
  function open() {
    // Answers for a registration that goes well. The spaces around `vm7`, like those around the
    // region below, let the tests see that the page trims them.
    const service = {
      checkPhone: vi.fn(async () => {}),
      sendSms: vi.fn(async (): Promise<JsonMap> => ({ interval: 60, dev_code: '123456' })),
      verifyCode: vi.fn(async (): Promise<JsonMap> => ({ register_ticket: 'ticket' })),
      submit: vi.fn(
        async (): Promise<JsonMap> => ({ token: 'token', id: 7, vemo_id: ' vm7 ', username: 'u7' }),
      ),
    };
    const parts = {
      service,
      pickAvatar: vi.fn(async () => localFile(new Blob(['x']), 'me.jpg')),
      uploadImage: vi.fn(async (): Promise<JsonMap> => ({ url: '/uploads/me.jpg', path: 'me.jpg' })),
      pickRegion: vi.fn(async (): Promise<string | undefined> => ' 浙江省 杭州市 '),
      findInviteCode: vi.fn(async () => ''),
      signIn: vi.fn(async () => {}),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    return { page: shown(() => new RegisterWizardPageState({ ...parts, clock })), ...parts };
  }

  // Fills in everything `goVerify` insists on. There is no picture, since registering works
  // without one. The region comes from the mocked picker, hence the wait.
  async function fill(page: RegisterWizardPageState, { nickname = '安', password = 'abcd1234' } = {}) {
    page.setAgreed(true);
    page.setNickname(nickname);
    await page.pickRegion();
    page.setMobile(mobile);
    page.setPassword(password);
  }

  it('goes from the profile over the code to the home', async () => {
    const { page, service, signIn, showHome, toast } = open();
    await fill(page, { nickname: ' 安 ', password: ' abcd1234 ' });
    await page.pickAvatar();
    await page.goVerify();
    expect(page.state).toMatchObject({ step: 'verify', code: '123456', countdown: 60, busy: false });
    expect(toast).toHaveBeenCalledWith('模拟验证码已填入：123456', 3000);
    await page.finish();
    // The password is trimmed before it goes to the service together with the number and the code.
    expect(service.verifyCode.mock.calls).toEqual([[mobile, '123456', 'abcd1234']]);
    // The ticket is the one `verifyCode` answered with, and the avatar is the upload's `url`, not
    // its `path`.
    expect(service.submit.mock.calls).toEqual([
      [
        {
          ticket: 'ticket',
          nickname: '安',
          avatar: '/uploads/me.jpg',
          region: '浙江省 杭州市',
          inviteCode: '',
        },
      ],
    ]);
    // The saved account mixes two sources: id, token and trimmed `vemo_id` come from the reply,
    // nickname and avatar from what was entered.
    expect(signIn.mock.calls).toEqual([[new SavedAccount(7, 'token', 'vm7', '安', '/uploads/me.jpg')]]);
    expect(showHome).toHaveBeenCalledOnce();
  });

  it('names the first thing that is missing', async () => {
    const { page, pickRegion, service } = open();
    // Tries to go on and returns the error. Each step below repairs just the fault named before
    // it, so the order of these expectations is the order of the page's checks.
    const next = async () => {
      await page.goVerify();
      return page.state.error;
    };
    expect(await next()).toBe('请先同意用户协议');
    page.setAgreed(true);
    page.setNickname('  ');
    expect(await next()).toBe('请填写昵称');
    // Each of these emoji takes two UTF-16 units, so 17 of them have a length of 34 and exceed 32,
    // though a reader sees only 17 characters.
    page.setNickname('😀'.repeat(17));
    expect(await next()).toBe('昵称不能超过32个字');
    page.setNickname('安');
    // A region made of spaces counts as none chosen.
    pickRegion.mockResolvedValueOnce('  ');
    await page.pickRegion();
    expect(await next()).toBe('请选择所在地区（到市）');
    await page.pickRegion();
    expect(await next()).toBe('请填写正确的手机号码');
    page.setMobile(mobile);
    // In turn: letters only, digits only, 7 characters, 18 characters, and digits beside
    // characters that are not Latin letters.
    for (const password of ['abcdefgh', '12345678', 'abc1234', 'a1'.repeat(9), '中文密码12345']) {
      page.setPassword(password);
      expect(await next()).toBe('密码须 8-16 位字母+数字组合');
    }
    expect(service.checkPhone).not.toHaveBeenCalled();
    // Exactly 8 characters with one letter and one digit; the other marks are allowed. The null
    // below means that the page moved on.
    page.setPassword('a1-_-_-_');
    expect(await next()).toBeNull();
  });

  it('stays with the profile when the number is refused, and with the code when that is not sent', async () => {
    const { page, service } = open();
    await fill(page);
    // This refusal comes before the step changes, so the user stays where the number can be
    // corrected.
    service.checkPhone.mockRejectedValueOnce(new ApiException(400, '该手机号已注册'));
    await page.goVerify();
    expect(page.state).toMatchObject({ step: 'profile', error: '该手机号已注册', busy: false });
    // By now the step has changed, so a failed sending leaves the user at the code. The countdown
    // stays at 0, which lets the next request go out at once.
    service.sendSms.mockRejectedValueOnce(new ApiException(-1, '网络异常'));
    await page.goVerify();
    expect(page.state).toMatchObject({ step: 'verify', error: '网络异常', countdown: 0, busy: false });
    await page.sendCode(true);
    expect(service.sendSms).toHaveBeenLastCalledWith(mobile, true);
  });

  it('sends a new code at once to whoever comes back from the profile', async () => {
    const { page, service } = open();
    await fill(page);
    await page.goVerify();
    await clock.advance(10_000);
    // With 50 of 60 seconds left, a plain request is ignored.
    await page.sendCode();
    expect(service.sendSms).toHaveBeenCalledOnce();
    // Going back empties the code but lets the countdown run on. On the first step `back` returns
    // false, as there is no earlier step to return to.
    expect(page.back()).toBe(true);
    expect(page.state).toMatchObject({ step: 'profile', code: '', countdown: 50 });
    expect(page.back()).toBe(false);
    // Passing through the profile sends again despite the 50 seconds left, and the countdown
    // restarts at 60.
    await page.goVerify();
    expect(service.sendSms).toHaveBeenCalledTimes(2);
    expect(page.state.countdown).toBe(60);
  });

  // The first case fails in the service. In the second the service answers, but the reply cannot
  // be read, which must be just as recoverable.
  it.each<[string, (parts: ReturnType<typeof open>) => void]>([
    ['报名失败', ({ service }) => service.submit.mockRejectedValueOnce(new ApiException(500, '报名失败'))],
    ['id is not an integer', ({ service }) => service.submit.mockResolvedValueOnce({ id: 'x' })],
  ])('can be finished again after "%s"', async (error, breakIt) => {
    const opened = open();
    const { page, showHome } = opened;
    await fill(page);
    await page.goVerify();
    breakIt(opened);
    await page.finish();
    // Step and code survive the failure and `busy` is released; otherwise the second `finish`
    // could not succeed.
    expect(page.state).toMatchObject({ step: 'verify', error, code: '123456', busy: false });
    await page.finish();
    expect(showHome).toHaveBeenCalledOnce();
  });
});

describe('switching accounts', () => {
  const [ann, bob] = [new SavedAccount(1, 'a', 'ann'), new SavedAccount(2, 'b', 'bob')];

  // Entering the page starts loading the list from storage, so `settle` has to let that finish
  // before a test looks at the accounts.
  async function open() {
    let accounts = [ann, bob];
    const parts = {
      storage: {
        listAccounts: async () => accounts,
        // Replaces the list that `listAccounts` hands out, so a later listing no longer has the
        // account.
        removeAccount: async (uid: number) => {
          accounts = accounts.filter(({ userId }) => userId !== uid);
        },
      },
      // Makes `ann` the current account in all these tests.
      currentUid: () => 1,
      switchAccount: vi.fn(async () => {}),
      addAnotherAccount: vi.fn(async () => {}),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    const page = shown(() => new AccountSwitchPageState(parts));
    await settle();
    return { page, ...parts };
  }

  it('switches to another account and leaves the current one alone', async () => {
    const { page, switchAccount, showHome } = await open();
    await page.switchTo(ann);
    expect(switchAccount).not.toHaveBeenCalled();
    await page.switchTo(bob);
    expect(switchAccount).toHaveBeenCalledWith(bob);
    // Choosing the current account leads home too, just without a switch, which is why there are
    // two calls.
    expect(showHome).toHaveBeenCalledTimes(2);
  });

  // Only the refused token, code 332, costs `bob` his place in the list; after other failures the
  // account may still work and has to stay. An error that is no `ApiException` gets a general
  // message instead of its own text.
  it.each([
    ['a refused token', new ApiException(332, '登录已过期'), '登录已过期', [ann]],
    ['a service in trouble', new ApiException(500, '请稍后重试'), '请稍后重试', [ann, bob]],
    ['a network that is away', new ApiException(-1, '网络异常'), '网络异常', [ann, bob]],
    ['anything else', new Error('x'), '切换失败，请重新登录该账号', [ann, bob]],
  ])('after %s the list is right', async (_, error, message, accounts) => {
    const { page, switchAccount, showHome, toast } = await open();
    switchAccount.mockRejectedValueOnce(error);
    await page.switchTo(bob);
    expect(page.state).toEqual({ accounts, loading: false, switching: false });
    expect(toast).toHaveBeenCalledWith(message, 4000);
    expect(showHome).not.toHaveBeenCalled();
  });

  it('removes any account but the current one', async () => {
    const { page, toast } = await open();
    await page.remove(ann);
    expect(toast).toHaveBeenCalledWith('不能删除当前登录账号，请先切换或退出', 4000);
    await page.remove(bob);
    expect(page.state.accounts).toEqual([ann]);
  });
});

describe('resetting the password', () => {
  // `number` is what the page is opened with, while `findMobile` answers with a valid number
  // whatever was passed.
  function open(number = mobile) {
    const parts = {
      sendForgotPasswordSms: vi.fn(async (): Promise<JsonMap> => ({})),
      forgotPassword: vi.fn(async () => {}),
      bindMobile: vi.fn(async () => {}),
      findMobile: vi.fn(async () => mobile),
      toast: vi.fn(),
      close: vi.fn(),
    };
    return { page: shown(() => new ForgotLoginPasswordPageState({ ...parts, clock }, number)), ...parts };
  }

  // The columns are message, code, new password and repeated password. In the last row the
  // trailing space is trimmed before the two passwords are compared, so they match and `abc123` is
  // sent.
  it.each([
    ['请填写 6 位验证码', '12345', 'abc123', 'abc123'],
    ['密码须为 6–20 位字母与数字组合', '123456', 'abc12', 'abc12'],
    ['密码仅支持英文字母与数字', '123456', 'abc_123', 'abc_123'],
    ['不能为纯数字或纯字母', '123456', '12345678', '12345678'],
    ['不能为纯数字或纯字母', '123456', 'abcdefgh', 'abcdefgh'],
    ['两次输入的新密码不一致', '123456', 'abc123', 'abc124'],
    ['密码已重置，请使用新密码登录', '12345678', 'abc123 ', 'abc123'],
  ])('says "%s"', async (message, code, password, repeated) => {
    const { page, forgotPassword, toast, close } = open();
    page.setCode(code);
    page.setNewPassword(password);
    page.setConfirmPassword(repeated);
    await page.submit();
    expect(toast.mock.calls).toEqual([[message, 4000]]);
    // True for the last row alone; the others must neither reach the service nor close the page.
    const isDone = message.startsWith('密码已重置');
    expect(forgotPassword.mock.calls).toEqual(isDone ? [[mobile, code, 'abc123']] : []);
    expect(close.mock.calls).toEqual(isDone ? [[true]] : []);
  });

  // The wait is held between 1 and 120 seconds: 300 becomes 120, and 0 becomes 1, unlike on the
  // login page, where 0 stays 0. Without an interval it is 60.
  it.each<[JsonMap, number]>([
    [{}, 60],
    [{ interval: 300 }, 120],
    [{ interval: 0 }, 1],
  ])('waits after %j for %i seconds', async (reply, seconds) => {
    const { page, sendForgotPasswordSms } = open();
    sendForgotPasswordSms.mockResolvedValueOnce(reply);
    await page.sendCode();
    expect(page.state.cooldown).toBe(seconds);
  });

  it('takes over a number bound on the way', async () => {
    const { page, toast } = open('12345678');
    await page.sendCode();
    expect(toast).toHaveBeenCalledWith('请先绑定有效的中国大陆手机号', 4000);
    // The mocked `bindMobile` returns nothing, so the new number has to come from asking
    // `findMobile` afterwards.
    await page.goBindMobile();
    expect(page.state.mobile).toBe(mobile);
  });
});

describe('binding a mobile number', () => {
  it('asks for a code for mainland numbers only, and closes when the number is bound', async () => {
    const parts = {
      sendBindMobileSms: vi.fn(async (): Promise<JsonMap> => ({ dev_code: '123456' })),
      verify: vi.fn(async (): Promise<boolean | undefined> => undefined),
      toast: vi.fn(),
      close: vi.fn(),
    };
    const page = shown(() => new BindMobileInputPageState(parts, 'change'));
    page.setMobile('12345678');
    // A number that is not valid stops here without a toast; the only one expected below belongs
    // to the region.
    await page.next();
    page.setMobile(mobile);
    page.setRegion(dialRegions[1]!);
    await page.next();
    expect(parts.toast.mock.calls).toEqual([['当前仅支持中国大陆手机号绑定', 4000]]);
    expect(parts.sendBindMobileSms).not.toHaveBeenCalled();
    page.setRegion(dialRegions[0]!);
    await page.next();
    expect(parts.verify).toHaveBeenCalledWith(mobile, '123456');
    // `verify` gave undefined, meaning that nothing was bound, so this page stays open. Only the
    // true staged next closes it.
    expect(parts.close).not.toHaveBeenCalled();
    parts.verify.mockResolvedValueOnce(true);
    await page.next();
    expect(parts.close).toHaveBeenCalledWith(true);
  });

  it('takes the code, keeps it after a refusal, and sends another after a minute', async () => {
    const parts = {
      sendBindMobileSms: vi.fn(async (): Promise<JsonMap> => ({ interval: 5, dev_code: '654321' })),
      bindMobile: vi.fn(async () => {}),
      refreshProfile: vi.fn(async () => {}),
      toast: vi.fn(),
      close: vi.fn(),
    };
    const page = shown(() => new BindMobileVerifyPageState({ ...parts, clock }, 'bind', mobile, '123456'));
    // The countdown already runs when the page opens, as a code has just been sent, so this
    // request is dropped.
    await page.resend();
    expect(parts.sendBindMobileSms).not.toHaveBeenCalled();
    parts.bindMobile.mockRejectedValueOnce(new ApiException(400, '验证码错误'));
    await page.submit();
    expect(page.state).toMatchObject({ code: '123456', busy: false });
    // The reply's interval of 5 is not used by this page: it waits 60 seconds before another code
    // and 60 again after it.
    await clock.advance(60_000);
    await page.resend();
    expect(page.state).toMatchObject({ code: '654321', countdown: 60 });
    // Five digits are too few, so `submit` stops quietly; the list of toasts below has no entry
    // for it.
    page.setCode('65432');
    await page.submit();
    expect(parts.close).not.toHaveBeenCalled();
    page.setCode('654321');
    await page.submit();
    expect(parts.bindMobile).toHaveBeenLastCalledWith(mobile, '654321', 'bind');
    expect(parts.toast.mock.calls.map(([message]) => message)).toEqual([
      '模拟验证码已填入：123456',
      '验证码错误',
      '模拟验证码已填入：654321',
      '手机号绑定成功',
    ]);
    expect(parts.close).toHaveBeenCalledWith(true);
  });
});
