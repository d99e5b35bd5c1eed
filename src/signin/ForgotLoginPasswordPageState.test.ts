/*
 * Drives the reset page's state with fake parts and a fake clock. The tests cover the message for
 * each kind of submission, the wait that follows a sent code, and the pick-up of a number bound
 * along the way.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { ForgotLoginPasswordPageState } from './ForgotLoginPasswordPageState';
import { mobile, shown } from './testing';

let clock: FakeClock;
// A new clock per test keeps timers left by one countdown out of the next.
beforeEach(() => {
  clock = new FakeClock();
});

describe('resetting the password', () => {
  function open(number = mobile) {
    const parts = {
      sendForgotPasswordSms: vi.fn(async (): Promise<JsonMap> => ({})),
      forgotPassword: vi.fn(async () => {}),
      bindMobile: vi.fn(async () => {}),
      findMobile: vi.fn(async () => mobile),
      toast: vi.fn(),
      close: vi.fn(),
    };
    // The fakes are returned beside the page, so a test can inspect their calls or change a reply.
    return { page: shown(new ForgotLoginPasswordPageState({ ...parts, clock }, number)), ...parts };
  }

  // Columns are message, code, password and repetition. The last row shows that a code of 8 digits
  // passes and that "abc123 " is trimmed before it is compared and sent.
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
    const isDone = message.startsWith('密码已重置');
    // A rejected input must not reach the service at all.
    expect(forgotPassword.mock.calls).toEqual(isDone ? [[mobile, code, 'abc123']] : []);
    expect(close.mock.calls).toEqual(isDone ? [[true]] : []);
  });

  // A reply without an interval leads to 60 seconds; 300 is cut down to 120, and 0 is raised to 1.
  it.each<[JsonMap, number]>([
    [{}, 60],
    [{ interval: 300 }, 120],
    [{ interval: 0 }, 1],
  ])('waits after %j for %i seconds', async (reply, seconds) => {
    const { page, sendForgotPasswordSms } = open();
    sendForgotPasswordSms.mockResolvedValueOnce(reply);
    await page.sendCode();
    // The clock needn't move, because the countdown reports its full length as soon as it starts.
    expect(page.state.cooldown).toBe(seconds);
  });

  it('takes over a number bound on the way', async () => {
    // This number isn't a valid mobile number, so sendCode stops at the toast; findMobile then
    // supplies the valid one.
    const { page, toast } = open('12345678');
    await page.sendCode();
    expect(toast).toHaveBeenCalledWith('请先绑定有效的中国大陆手机号', 4000);
    await page.goBindMobile();
    expect(page.state.mobile).toBe(mobile);
  });
});
