/*
 * Checks the sign-in state through its public methods, with vi.fn() mocks for the network calls,
 * the toast and the way home. A fresh FakeClock before each test drives the countdown, so waiting
 * times pass without real delay. open() builds a page on that clock and returns the mocks beside
 * it. The tests type through the setters, call submit or sendLoginCode, then compare page.state
 * and the recorded calls.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { ApiException } from '@/service';
import { LoginPageState } from './LoginPageState';
import { mobile, shown } from './testing';

let clock: FakeClock;
beforeEach(() => {
  clock = new FakeClock();
});

describe('signing in', () => {
  function open() {
    // These default replies succeed. A test that needs a failure or another reply queues it with a
    // "Once" mock, after which the defaults apply again.
    const parts = {
      login: vi.fn(async () => {}),
      loginMobile: vi.fn(async () => {}),
      sendLoginSms: vi.fn(async (): Promise<JsonMap> => ({ interval: 30 })),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    return { page: shown(new LoginPageState({ ...parts, clock })), ...parts };
  }

  it('sends the trimmed account and password, once', async () => {
    const { page, login, showHome } = open();
    page.setAccount(' ann ');
    page.setPassword(' secret ');
    // Both calls start before either is awaited. The first runs synchronously as far as login()
    // and has set submitting by then, so the second returns at its guard.
    await Promise.all([page.submit(), page.submit()]);
    expect(login.mock.calls).toEqual([['ann', 'secret']]);
    expect(showHome).toHaveBeenCalledOnce();
    expect(page.state.submitting).toBe(false);
  });

  it.each([
    ['请先阅读并同意用户协议与隐私政策', 'account', { agreed: false }],
    ['请输入账号和密码', 'account', { account: 'ann', password: '  ' }],
    ['请输入正确的手机号', 'mobile', { mobile: '12800138000', code: '123456' }],
    ['请输入正确的手机号', 'mobile', { mobile: '1380013800', code: '123456' }],
    ['请输入 6 位短信验证码', 'mobile', { mobile, code: '12345' }],
  ] as const)('says "%s" (%s)', async (error, mode, typed) => {
    const { page, login, loginMobile } = open();
    page.setMode(mode);
    // A row lists just the fields it needs. The others fall back to consent given and empty text,
    // so the expected message comes from the listed input.
    const { agreed = true, account = '', password = '', mobile: number = '', code = '' } = typed as never;
    page.setAgreed(agreed);
    page.setAccount(account);
    page.setPassword(password);
    page.setMobile(number);
    page.setCode(code);
    await page.submit();
    expect(page.state.error).toBe(error);
    // An input error has to stop the submit before either of the two login calls.
    expect([login, loginMobile].flatMap(({ mock }) => mock.calls)).toEqual([]);
    // Changing the mode drops the error but keeps the text of both forms: '12345' is still in code
    // after the switch.
    page.setMode(mode === 'account' ? 'mobile' : 'account');
    expect(page.state).toMatchObject({ error: null, account, password, mobile: number, code });
  });

  it('shows a refusal and keeps what was typed', async () => {
    const { page, login, showHome } = open();
    login.mockRejectedValueOnce(new ApiException(400, '密码错误'));
    page.setAccount('ann');
    page.setPassword('wrong');
    await page.submit();
    expect(page.state).toMatchObject({ error: '密码错误', submitting: false, password: 'wrong' });
    expect(showHome).not.toHaveBeenCalled();
  });

  it('counts down to the next code', async () => {
    const { page, sendLoginSms, toast } = open();
    await page.sendLoginCode();
    expect(page.state.error).toBe('请先填写正确的手机号');
    page.setMobile(mobile);
    await page.sendLoginCode();
    expect(page.state).toMatchObject({ countdown: 30, error: null });
    await page.sendLoginCode();
    expect(sendLoginSms).toHaveBeenCalledOnce();
    expect(toast).toHaveBeenCalledWith('验证码已发送', 3000);
    // The interval of 30 started the countdown at 30, so 29 seconds later 1 is left and one more
    // second brings 0.
    await clock.advance(29_000);
    expect(page.state.countdown).toBe(1);
    await clock.advance(1000);
    expect(page.state.countdown).toBe(0);
  });

  // A missing or unreadable interval becomes 60 seconds, a numeric string counts as its number,
  // and 0 stays 0 instead of being replaced by the fallback.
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
    sendLoginSms.mockResolvedValueOnce({ dev_code: 123456 });
    page.setMobile(mobile);
    await page.sendLoginCode();
    expect(page.state.code).toBe('123456');
    expect(toast).toHaveBeenCalledWith('模拟验证码已填入：123456', 3000);
  });

  it('leaves no timer behind, whenever the code arrives', async () => {
    const { page, toast } = open();
    page.setMobile(mobile);
    await page.sendLoginCode();
    page.leave();
    expect(clock.pendingTimers).toBe(0);

    const late = open();
    late.page.setMobile(mobile);
    // Not awaited yet, so that the page is left while the request is under way. The reply then
    // finds the page gone and starts neither a timer nor a toast.
    const sending = late.page.sendLoginCode();
    late.page.leave();
    await sending;
    expect(clock.pendingTimers).toBe(0);
    expect(late.toast).not.toHaveBeenCalled();
    // This one toast belongs to the first page, whose code arrived before it was left.
    expect(toast).toHaveBeenCalledOnce();
  });
});
