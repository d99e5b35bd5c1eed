/*
 * Runs a registration in two steps: the profile is checked and the number accepted, then the code
 * is verified, the profile submitted and the new account signed in. Requests run inside whileBusy,
 * which holds the busy flag and turns failures into the error text, while the public methods
 * refuse to start when busy is set. A Countdown limits repeated codes. The ticket last submitted
 * is kept between attempts, so finish() can be repeated after a lost answer, until back() clears
 * it.
 */
import { type Clock, errorText, firstOf, isMobile, PageState, requiredInt, type Toast, textOf } from '@/base';
import type { LocalFile } from '@/platform';
import { SavedAccount } from '@/service';
import { Countdown } from './Countdown';
import { codeSentText, readCodeReply } from './codeReply';
import { digitsOf } from './mobile';
import type { RegisterService } from './RegisterService';

interface RegisterState {
  step: 'profile' | 'verify';
  avatarUrl: string;
  nickname: string;
  region: string;
  mobile: string;
  password: string;
  agreed: boolean;
  code: string;
  busy: boolean;
  /** Seconds until another code may be requested. */
  countdown: number;
  error: string | null;
}

interface RegisterParts {
  clock: Clock;
  service: Pick<RegisterService, 'checkPhone' | 'sendSms' | 'verifyCode' | 'submit'>;
  pickAvatar: () => Promise<LocalFile | undefined>;
  uploadAvatar: (file: LocalFile) => Promise<string>;
  pickRegion: () => Promise<string | undefined>;
  findInviteCode: () => Promise<string>;
  signIn: (account: SavedAccount) => Promise<void>;
  toast: Toast;
  /** Leaves the sign-in pages. */
  showHome: () => void;
}

const codeLength = 6;

export class RegisterWizardPageState extends PageState<RegisterState> {
  private readonly countdown: Countdown;
  /** Of the profile last submitted, which may have made the account although no answer came. */
  private submittedTicket = '';

  constructor(private readonly parts: RegisterParts) {
    super({
      step: 'profile',
      avatarUrl: '',
      nickname: '',
      region: '',
      mobile: '',
      password: '',
      agreed: false,
      code: '',
      busy: false,
      countdown: 0,
      error: null,
    });
    // Created after super() because the callback writes into this page's state.
    this.countdown = new Countdown(parts.clock, (countdown) => this.update({ countdown }));
  }

  override leave(): void {
    super.leave();
    this.countdown.stop();
  }

  setNickname = (nickname: string): void => this.update({ nickname });
  setMobile = (mobile: string): void => this.update({ mobile });
  setPassword = (password: string): void => this.update({ password });
  setAgreed = (agreed: boolean): void => this.update({ agreed });
  setCode = (text: string): void => this.update({ code: digitsOf(text, codeLength) });

  async pickAvatar(): Promise<void> {
    if (this.state.busy) return;
    const file = await this.parts.pickAvatar();
    // Nothing changes when no file was picked or the page was left while the picker was open.
    if (!file || !this.isShown) return;
    await this.whileBusy(async () => this.update({ avatarUrl: await this.parts.uploadAvatar(file) }));
  }

  async pickRegion(): Promise<void> {
    if (this.state.busy) return;
    const region = (await this.parts.pickRegion())?.trim();
    // A cancelled or blank choice keeps the region chosen before.
    if (region) this.update({ region, error: null });
  }

  /** Checks the profile and the number, and goes on to the code. */
  async goVerify(): Promise<void> {
    if (this.state.busy) return;
    const error = this.profileError();
    if (error) return this.update({ error });
    await this.whileBusy(async () => {
      await this.parts.service.checkPhone(this.state.mobile);
      if (!this.isShown) return;
      // Comes after the check, so a refused number stays on the profile, and before the request,
      // so a failed message leaves the user where a new code can be asked for.
      this.update({ step: 'verify', code: '' });
      // Calls requestCode directly: sendCode would return at once, as busy is set here and an
      // earlier countdown may still run.
      await this.requestCode(false);
    });
  }

  async sendCode(voice = false): Promise<void> {
    const { busy, countdown } = this.state;
    if (!busy && countdown < 1) await this.whileBusy(() => this.requestCode(voice));
  }

  async finish(): Promise<void> {
    const { busy, code } = this.state;
    if (busy) return;
    if (code.length !== codeLength) return this.update({ error: '请输入 6 位验证码' });
    await this.whileBusy(async () => {
      // If either step fails, showHome is skipped and the code stays in place for another
      // finish().
      await this.parts.signIn(await this.register());
      this.parts.showHome();
    });
  }

  /** Back to the profile. False when the page itself should close. */
  back(): boolean {
    const { busy, step } = this.state;
    if (step === 'profile') return false;
    // True without a change of step: the press is used up, and the running request keeps the step
    // it belongs to.
    if (busy) return true;
    // The profile can be edited from here on, and an old ticket must not stand in for the new
    // registration.
    this.submittedTicket = '';
    // The countdown is left running, so 50 remaining seconds are still 50 on the profile.
    this.update({ step: 'profile', code: '', error: null });
    return true;
  }

  private async register(): Promise<SavedAccount> {
    const { service, findInviteCode } = this.parts;
    const { mobile, code, avatarUrl, region } = this.state;
    const nickname = this.state.nickname.trim();
    // The rejection handler is the second argument of then(), so it handles a failed verifyCode
    // but not an error thrown while reading its reply.
    const ticket = await service.verifyCode(mobile, code, this.state.password.trim()).then(
      (verified) => textOf(verified.register_ticket),
      (error: unknown) => {
        // The number counts as taken once the account is made: the ticket that made it still signs in to it.
        if (this.submittedTicket) return this.submittedTicket;
        throw error;
      },
    );
    const inviteCode = await findInviteCode();
    // Stored before the request, because a lost answer rejects it and a line after it would not
    // run.
    this.submittedTicket = ticket;
    const reply = await service.submit({ ticket, nickname, avatar: avatarUrl, region, inviteCode });
    const username = textOf(firstOf(reply, 'vemo_id', 'username')).trim();
    // An id that is not an integer throws here, which finish() shows as an error before anyone is
    // signed in.
    return new SavedAccount(requiredInt(reply.id, 'id'), textOf(reply.token), username, nickname, avatarUrl);
  }

  private async requestCode(voice: boolean): Promise<void> {
    const { interval, devCode } = readCodeReply(await this.parts.service.sendSms(this.state.mobile, voice));
    // Without this check a reply that arrives after leave() would start a new timer.
    if (!this.isShown) return;
    // A new reply restarts the wait: with 50 seconds left and an interval of 60, the countdown
    // goes back to 60.
    this.countdown.start(interval);
    if (devCode) this.setCode(devCode);
    this.parts.toast(codeSentText(devCode, voice ? '语音验证码已发送' : undefined), 3000);
  }

  private async whileBusy(work: () => Promise<void>): Promise<void> {
    // Set synchronously, so a second call made before the work ends is turned away by its busy
    // check. The previous error goes at the same moment.
    this.update({ busy: true, error: null });
    try {
      await work();
    } catch (error) {
      this.update({ error: errorText(error) });
    } finally {
      this.update({ busy: false });
    }
  }

  /**
   * Returns the first problem in the order of the checks, or null when the profile can be sent.
   */
  private profileError(): string | null {
    const { agreed, region, mobile } = this.state;
    const nickname = this.state.nickname.trim();
    if (!agreed) return '请先同意用户协议';
    if (!nickname) return '请填写昵称';
    // Counts UTF-16 units of the trimmed name, so 17 emoji of two units each are 34 and too long.
    if (nickname.length > 32) return '昵称不能超过32个字';
    if (!region) return '请选择所在地区（到市）';
    if (!isMobile(mobile)) return '请填写正确的手机号码';
    const password = this.state.password.trim();
    const hasGoodLength = password.length >= 8 && password.length <= 16;
    // One Latin letter and one digit are enough, and other characters may be mixed in: 'a1-_-_-_'
    // passes with exactly 8, 'abc1234' fails with 7.
    if (!hasGoodLength || !/[A-Za-z]/.test(password) || !/\d/.test(password)) {
      return '密码须 8-16 位字母+数字组合';
    }
    return null;
  }
}
