/*
 * Plays both steps of binding a number on their states alone, with mocks for the service and a
 * clock set by hand. The first test covers the input step up to its closing; the second follows
 * one code through a refusal, a resend and the final success.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { ApiException } from '@/service';
import { BindMobileInputPageState, BindMobileVerifyPageState, dialRegions } from './BindMobilePageState';
import { mobile, shown } from './testing';

let clock: FakeClock;
// A new clock for each test, so time advanced in one does not carry over.
beforeEach(() => {
  clock = new FakeClock();
});

describe('binding a mobile number', () => {
  it('asks for a code for mainland numbers only, and closes when the number is bound', async () => {
    const parts = {
      sendBindMobileSms: vi.fn(async (): Promise<JsonMap> => ({ dev_code: '123456' })),
      verify: vi.fn(async (): Promise<boolean | undefined> => undefined),
      toast: vi.fn(),
      close: vi.fn(),
    };
    const page = shown(new BindMobileInputPageState(parts, 'change'));
    // Too short for a mobile number. It must lead to neither a request nor a toast, which the
    // single toast expected below confirms.
    page.setMobile('12345678');
    await page.next();
    page.setMobile(mobile);
    // The number is now valid, but the region is not the mainland, so the step ends in the toast
    // and sends nothing.
    page.setRegion(dialRegions[1]!);
    await page.next();
    expect(parts.toast.mock.calls).toEqual([['当前仅支持中国大陆手机号绑定', 4000]]);
    expect(parts.sendBindMobileSms).not.toHaveBeenCalled();
    page.setRegion(dialRegions[0]!);
    await page.next();
    expect(parts.verify).toHaveBeenCalledWith(mobile, '123456');
    // The first `verify` gives undefined, as when the user goes back from the code page. The input
    // page stays open and can try again.
    expect(parts.close).not.toHaveBeenCalled();
    parts.verify.mockResolvedValueOnce(true);
    await page.next();
    expect(parts.close).toHaveBeenCalledWith(true);
  });

  it('takes the code, keeps it after a refusal, and sends another after a minute', async () => {
    const parts = {
      sendBindMobileSms: vi.fn(async (): Promise<JsonMap> => ({ interval: 5, dev_code: '654321' })),
      bindMobile: vi.fn(async () => {}),
      toast: vi.fn(),
      close: vi.fn(),
    };
    // The page opens with the code 123456 filled in already and says so in a toast.
    const page = shown(new BindMobileVerifyPageState({ ...parts, clock }, 'bind', mobile, '123456'));
    // Too early: the first countdown is still running, so no request may go out.
    await page.resend();
    expect(parts.sendBindMobileSms).not.toHaveBeenCalled();
    parts.bindMobile.mockRejectedValueOnce(new ApiException(400, '验证码错误'));
    await page.submit();
    // The refused code stays in the field, and the page is ready for another try.
    expect(page.state).toMatchObject({ code: '123456', busy: false });
    await clock.advance(60_000);
    await page.resend();
    // The countdown starts again at 60, although the reply names an interval of 5. The new code
    // replaces the old one.
    expect(page.state).toMatchObject({ code: '654321', countdown: 60 });
    // Five digits are one short, so submitting neither binds nor closes.
    page.setCode('65432');
    await page.submit();
    expect(parts.close).not.toHaveBeenCalled();
    page.setCode('654321');
    await page.submit();
    expect(parts.bindMobile).toHaveBeenLastCalledWith(mobile, '654321', 'bind');
    // The full list in order. It also shows that the early resend and the short code passed
    // without a message.
    expect(parts.toast.mock.calls.map(([message]) => message)).toEqual([
      '模拟验证码已填入：123456',
      '验证码错误',
      '模拟验证码已填入：654321',
      '手机号绑定成功',
    ]);
    expect(parts.close).toHaveBeenCalledWith(true);
  });
});
