/*
 * Runs the registration wizard from the profile to the signed-in home against mocked service
 * calls, pickers and session, with a FakeClock for the countdown. open() returns a page with its
 * mocks and fill() types a profile that passes the checks. The tests then follow goVerify, back
 * and finish, and compare the state with the calls made. Several of them break one reply on
 * purpose to see which step, code and ticket survive for the next attempt.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { localFile } from '@/platform';
import { ApiException, SavedAccount } from '@/service';
import { RegisterWizardPageState } from './RegisterWizardPageState';
import { mobile, shown } from './testing';

let clock: FakeClock;
beforeEach(() => {
  clock = new FakeClock();
});

describe('registering', () => {
  function open() {
    // With these replies a registration goes through. dev_code fills in the code by itself, so
    // tests can call finish() without typing one.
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
      uploadAvatar: vi.fn(async () => '/uploads/me.jpg'),
      pickRegion: vi.fn(async (): Promise<string | undefined> => ' 浙江省 杭州市 '),
      findInviteCode: vi.fn(async () => ''),
      signIn: vi.fn(async () => {}),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    return { page: shown(new RegisterWizardPageState({ ...parts, clock })), ...parts };
  }

  // No avatar is chosen here, as the wizard does not require one. The region has to come through
  // the picker because there is no setter for it.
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
    // ' abcd1234 ' was typed: the spaces are cut before the password is sent.
    expect(service.verifyCode.mock.calls).toEqual([[mobile, '123456', 'abcd1234']]);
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
    // The name is the trimmed vemo_id, 'vm7', which wins over the username 'u7' in the same reply.
    expect(signIn.mock.calls).toEqual([[new SavedAccount(7, 'token', 'vm7', '安', '/uploads/me.jpg')]]);
    expect(showHome).toHaveBeenCalledOnce();
  });

  it('names the first thing that is missing', async () => {
    const { page, pickRegion, service } = open();
    // Returns the error after one attempt. Each input below repairs one fault, so the next message
    // in the order of checks appears.
    const next = async () => {
      await page.goVerify();
      return page.state.error;
    };
    expect(await next()).toBe('请先同意用户协议');
    page.setAgreed(true);
    page.setNickname('  ');
    expect(await next()).toBe('请填写昵称');
    // Length counts UTF-16 units: an emoji takes two, so 17 of them make 34 and exceed the limit
    // of 32.
    page.setNickname('😀'.repeat(17));
    expect(await next()).toBe('昵称不能超过32个字');
    page.setNickname('安');
    // A blank choice is ignored, so the region is still missing afterwards.
    pickRegion.mockResolvedValueOnce('  ');
    await page.pickRegion();
    expect(await next()).toBe('请选择所在地区（到市）');
    await page.pickRegion();
    expect(await next()).toBe('请填写正确的手机号码');
    page.setMobile(mobile);
    // In turn: no digit, no letter, 7 characters, 18 characters, and no Latin letter.
    for (const password of ['abcdefgh', '12345678', 'abc1234', 'a1'.repeat(9), '中文密码12345']) {
      page.setPassword(password);
      expect(await next()).toBe('密码须 8-16 位字母+数字组合');
    }
    expect(service.checkPhone).not.toHaveBeenCalled();
    // Exactly 8 characters with one letter and one digit; other signs are allowed.
    page.setPassword('a1-_-_-_');
    expect(await next()).toBeNull();
  });

  it('stays with the profile when the number is refused, and with the code when that is not sent', async () => {
    const { page, service } = open();
    await fill(page);
    service.checkPhone.mockRejectedValueOnce(new ApiException(400, '该手机号已注册'));
    await page.goVerify();
    expect(page.state).toMatchObject({ step: 'profile', error: '该手机号已注册', busy: false });
    service.sendSms.mockRejectedValueOnce(new ApiException(-1, '网络异常'));
    await page.goVerify();
    // The number was accepted, so the step has changed although the message failed. The countdown
    // has not started, which is why the voice request below can go out at once.
    expect(page.state).toMatchObject({ step: 'verify', error: '网络异常', countdown: 0, busy: false });
    await page.sendCode(true);
    expect(service.sendSms).toHaveBeenLastCalledWith(mobile, true);
  });

  it('sends a new code at once to whoever comes back from the profile', async () => {
    const { page, service } = open();
    await fill(page);
    await page.goVerify();
    await clock.advance(10_000);
    // 50 of the 60 seconds are left, so this request is ignored.
    await page.sendCode();
    expect(service.sendSms).toHaveBeenCalledOnce();
    expect(page.back()).toBe(true);
    expect(page.state).toMatchObject({ step: 'profile', code: '', countdown: 50 });
    expect(page.back()).toBe(false);
    // The move from the profile does not look at the countdown, since the number may have changed.
    // The new reply starts it again at 60.
    await page.goVerify();
    expect(service.sendSms).toHaveBeenCalledTimes(2);
    expect(page.state.countdown).toBe(60);
  });

  // One row makes the request fail, the other returns an id that cannot be read. Both must leave
  // the wizard ready for a second finish().
  it.each<[string, (parts: ReturnType<typeof open>) => void]>([
    ['报名失败', ({ service }) => service.submit.mockRejectedValueOnce(new ApiException(500, '报名失败'))],
    ['id is not an integer', ({ service }) => service.submit.mockResolvedValueOnce({ id: 'x' })],
  ])('can be finished again after "%s"', async (error, breakIt) => {
    const opened = open();
    const { page, showHome } = opened;
    await fill(page);
    await page.goVerify();
    // Queued for a single call, so the second finish() meets the default reply.
    breakIt(opened);
    await page.finish();
    expect(page.state).toMatchObject({ step: 'verify', error, code: '123456', busy: false });
    await page.finish();
    expect(showHome).toHaveBeenCalledOnce();
  });

  it('signs in to the account that was made although the answer was lost', async () => {
    const { page, service, showHome } = open();
    await fill(page);
    await page.goVerify();
    // The ticket is remembered before this request fails. On the next finish() verifyCode is
    // refused, and the remembered ticket is submitted again.
    service.submit.mockRejectedValueOnce(new ApiException(-1, '网络异常'));
    await page.finish();
    const taken = new ApiException(400, '该手机号已注册，请直接登录');
    service.verifyCode.mockRejectedValueOnce(taken);
    await page.finish();
    expect(service.submit).toHaveBeenLastCalledWith(expect.objectContaining({ ticket: 'ticket' }));
    expect(showHome).toHaveBeenCalledOnce();

    // What is typed anew is another registration.
    page.back();
    await page.goVerify();
    // The same refusal now reaches the user, because back() has cleared the ticket.
    service.verifyCode.mockRejectedValueOnce(taken);
    await page.finish();
    expect(page.state.error).toBe(taken.message);
  });
});
