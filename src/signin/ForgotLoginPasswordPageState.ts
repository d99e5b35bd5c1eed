/*
 * Holds the form that resets a password by SMS code and runs its three actions: sending the code,
 * submitting, and binding a number first. Sending and submitting have separate busy flags, so one
 * doesn't block the other. A sent code starts the cooldown, which writes its seconds into the
 * state. After an await, isShown decides whether the page may still toast or close.
 */
import {
  type Clock,
  clamp,
  errorText,
  isMobile,
  type JsonMap,
  longToastMs,
  PageState,
  type Toast,
} from '@/base';
import { Countdown } from './Countdown';
import { codeSentText, readCodeReply } from './codeReply';
import { digitsOf } from './mobile';
import { newPasswordError } from './newPasswordError';

interface ForgotPasswordState {
  /** The bound number, which can't be typed here. */
  mobile: string;
  code: string;
  newPassword: string;
  confirmPassword: string;
  submitting: boolean;
  sendingCode: boolean;
  /** Seconds until another code may be requested. */
  cooldown: number;
  /** The code as a service without phones gives it. */
  devCode: string;
}

interface ForgotPasswordParts {
  clock: Clock;
  sendForgotPasswordSms: (mobile: string) => Promise<JsonMap>;
  forgotPassword: (mobile: string, code: string, password: string) => Promise<void>;
  /** Opens the binding of a number and waits until it closes. */
  bindMobile: () => Promise<unknown>;
  /** The number of the signed-in user, asked of the service when it isn't known here. */
  findMobile: () => Promise<string>;
  toast: Toast;
  close: (isReset: true) => void;
}

export class ForgotLoginPasswordPageState extends PageState<ForgotPasswordState> {
  private readonly cooldown: Countdown;

  constructor(
    private readonly parts: ForgotPasswordParts,
    mobile: string,
  ) {
    super({
      mobile: mobile.trim(),
      code: '',
      newPassword: '',
      confirmPassword: '',
      submitting: false,
      sendingCode: false,
      cooldown: 0,
      devCode: '',
    });
    // The field is the timer, while the state's value of the same name is the seconds it last
    // reported.
    this.cooldown = new Countdown(parts.clock, (cooldown) => this.update({ cooldown }));
  }

  override leave(): void {
    super.leave();
    // Cancels the pending tick, so the timer doesn't go on for a page that was left.
    this.cooldown.stop();
  }

  setCode = (text: string): void => this.update({ code: digitsOf(text, 8) });
  setNewPassword = (newPassword: string): void => this.update({ newPassword });
  setConfirmPassword = (confirmPassword: string): void => this.update({ confirmPassword });

  async sendCode(): Promise<void> {
    const { sendingCode, cooldown, mobile } = this.state;
    if (sendingCode || cooldown > 0) return;
    if (!isMobile(mobile)) return this.toast('请先绑定有效的中国大陆手机号');
    // The previous devCode is cleared at once, so it isn't on display while a new code is on its
    // way.
    this.update({ sendingCode: true, devCode: '' });
    try {
      const { interval, devCode } = readCodeReply(await this.parts.sendForgotPasswordSms(mobile));
      if (!this.isShown) return;
      // The service proposes the wait, but it is held between 1 and 120 seconds: 300 becomes 120,
      // and 0 becomes 1. A failed request never gets here and can be repeated at once.
      this.cooldown.start(clamp(interval, 1, 120));
      if (devCode) this.setCode(devCode);
      this.update({ devCode });
      this.toast(codeSentText(devCode));
    } catch (error) {
      this.toast(errorText(error));
    } finally {
      this.update({ sendingCode: false });
    }
  }

  async submit(): Promise<void> {
    const { submitting, mobile, code } = this.state;
    if (submitting) return;
    const password = this.state.newPassword.trim();
    const isRepeated = password === this.state.confirmPassword.trim();
    // The checks follow the order of the form, and the first message wins: a code of 5 digits is
    // reported even if the passwords differ as well.
    const error =
      (!isMobile(mobile) && '请先绑定手机号') ||
      (code.length < 6 && '请填写 6 位验证码') ||
      newPasswordError(password) ||
      (!isRepeated && '两次输入的新密码不一致');
    if (error) return this.toast(error);
    this.update({ submitting: true });
    try {
      // Sends the trimmed password, the same text that was checked above.
      await this.parts.forgotPassword(mobile, code, password);
      if (!this.isShown) return;
      this.toast('密码已重置，请使用新密码登录');
      this.parts.close(true);
    } catch (error) {
      this.toast(errorText(error));
    } finally {
      this.update({ submitting: false });
    }
  }

  async goBindMobile(): Promise<void> {
    await this.parts.bindMobile();
    // The result of the binding page is ignored; the number is looked up instead, unless this page
    // was left meanwhile. An empty answer keeps the number already held.
    const mobile = this.isShown ? await this.parts.findMobile() : '';
    if (mobile) this.update({ mobile });
  }

  private toast(message: string): void {
    if (this.isShown) this.parts.toast(message, longToastMs);
  }
}
