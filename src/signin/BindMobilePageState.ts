/*
 * Holds the state of the two steps that bind a mobile number: typing it, then confirming it by a
 * texted code. The first step requests the code and hands the number and devCode to the second
 * through verify, whose result comes back to close the first step too. Both turn away a new
 * request while busy and check isShown after awaiting, so a page already left neither toasts nor
 * closes. The second step starts its resend wait on entry, because the first has just sent a code.
 */
import { type Clock, errorText, isMobile, type JsonMap, longToastMs, PageState, type Toast } from '@/base';
import { Countdown } from './Countdown';
import { codeSentText, readCodeReply } from './codeReply';
import { digitsOf } from './mobile';

/** Whether the account gets its first number or another one. */
export type BindMode = 'bind' | 'change';

export interface DialRegion {
  name: string;
  code: string;
}

export const dialRegions: readonly DialRegion[] = [
  { name: '中国大陆', code: '+86' },
  { name: '中国香港', code: '+852' },
  { name: '中国澳门', code: '+853' },
];

interface InputParts {
  sendBindMobileSms: (mobile: string, mode: BindMode) => Promise<JsonMap>;
  /** Opens the next step. True when the number was bound there. */
  verify: (mobile: string, devCode: string) => Promise<boolean | undefined>;
  toast: Toast;
  close: (isBound: true) => void;
}

export class BindMobileInputPageState extends PageState<{
  mobile: string;
  busy: boolean;
  region: DialRegion;
}> {
  constructor(
    private readonly parts: InputParts,
    private readonly mode: BindMode,
  ) {
    // The assertion holds because dialRegions is a literal with entries; its first one is also the
    // region that next() lets through.
    super({ mobile: '', busy: false, region: dialRegions[0]! });
  }

  setMobile = (mobile: string): void => this.update({ mobile });
  setRegion = (region: DialRegion): void => this.update({ region });

  async next(): Promise<void> {
    const { mobile, busy, region } = this.state;
    if (busy || !isMobile(mobile)) return;
    // Other regions can be selected but stop here, before an SMS is requested.
    if (region.code !== '+86') return this.parts.toast('当前仅支持中国大陆手机号绑定', longToastMs);
    this.update({ busy: true });
    try {
      const { devCode } = readCodeReply(await this.parts.sendBindMobileSms(mobile, this.mode));
      // Busy lasts while the verify step is open, since finally runs after it resolves, so a
      // second tap can't send another code meanwhile. A falsy result leaves this page open with
      // its number.
      if (this.isShown && (await this.parts.verify(mobile, devCode))) this.parts.close(true);
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error), longToastMs);
    } finally {
      this.update({ busy: false });
    }
  }
}

interface VerifyParts {
  clock: Clock;
  sendBindMobileSms: (mobile: string, mode: BindMode) => Promise<JsonMap>;
  bindMobile: (mobile: string, code: string, mode: BindMode) => Promise<unknown>;
  toast: Toast;
  close: (isBound: true) => void;
}

const resendSeconds = 60;

export class BindMobileVerifyPageState extends PageState<{ code: string; busy: boolean; countdown: number }> {
  private readonly countdown: Countdown;

  constructor(
    private readonly parts: VerifyParts,
    private readonly mode: BindMode,
    private readonly mobile: string,
    private readonly devCode: string,
  ) {
    // Starting at 60 rather than 0 keeps resend() closed even before enter() starts the timer.
    super({ code: digitsOf(devCode, 6), busy: false, countdown: resendSeconds });
    this.countdown = new Countdown(parts.clock, (countdown) => this.update({ countdown }));
  }

  override enter(): void {
    super.enter();
    this.countdown.start(resendSeconds);
    if (this.devCode) this.toast(codeSentText(this.devCode));
  }

  override leave(): void {
    super.leave();
    this.countdown.stop();
  }

  setCode = (text: string): void => this.update({ code: digitsOf(text, 6) });

  async submit(): Promise<void> {
    const { code, busy } = this.state;
    // digitsOf is given a limit of 6, so a shorter text means an unfinished code.
    if (busy || code.length < 6) return;
    await this.whileBusy(async () => {
      await this.parts.bindMobile(this.mobile, code, this.mode);
      if (!this.isShown) return;
      this.toast(this.mode === 'change' ? '手机号已更换' : '手机号绑定成功');
      this.parts.close(true);
    });
  }

  async resend(): Promise<void> {
    const { countdown, busy } = this.state;
    if (busy || countdown > 0) return;
    await this.whileBusy(async () => {
      const { devCode } = readCodeReply(await this.parts.sendBindMobileSms(this.mobile, this.mode));
      if (!this.isShown) return;
      // Restarted after the reply has been read, so a failed request leaves the countdown at 0 and
      // can be retried at once.
      this.countdown.start(resendSeconds);
      if (devCode) this.setCode(devCode);
      this.toast(codeSentText(devCode));
    });
  }

  /**
   * A failure of the work ends as a toast instead of a rejection, and busy is cleared either way.
   */
  private async whileBusy(work: () => Promise<void>): Promise<void> {
    this.update({ busy: true });
    try {
      await work();
    } catch (error) {
      this.toast(errorText(error));
    } finally {
      this.update({ busy: false });
    }
  }

  private toast(message: string): void {
    if (this.isShown) this.parts.toast(message, longToastMs);
  }
}
