/*
 * Holds what the sign-in page shows and runs its two ways in, by account and password or by mobile
 * number and code. Setters write typed text into the shared state; submit checks consent, hands
 * over to the form of the current mode, and both forms end in signIn. Requesting a code runs
 * beside that, with its own busy flag and a Countdown that writes the remaining seconds back into
 * the state. Failures end up as text in the one error field.
 */
import { accountIn, type Clock, errorText, isMobile, type JsonMap, PageState, type Toast } from '@/base';
import { Countdown } from './Countdown';
import { codeSentText, readCodeReply } from './codeReply';
import { digitsOf } from './mobile';

interface LoginState {
  mode: 'account' | 'mobile';
  account: string;
  password: string;
  mobile: string;
  code: string;
  agreed: boolean;
  submitting: boolean;
  sendingCode: boolean;
  /** Seconds until another code may be requested. */
  countdown: number;
  error: string | null;
}

interface LoginParts {
  clock: Clock;
  login: (account: string, password: string) => Promise<void>;
  loginMobile: (mobile: string, code: string) => Promise<void>;
  sendLoginSms: (mobile: string) => Promise<JsonMap>;
  toast: Toast;
  /** Leaves the sign-in pages. */
  showHome: () => void;
}

export class LoginPageState extends PageState<LoginState> {
  private readonly countdown: Countdown;

  constructor(private readonly parts: LoginParts) {
    super({
      mode: 'account',
      account: '',
      password: '',
      mobile: '',
      code: '',
      agreed: true,
      submitting: false,
      sendingCode: false,
      countdown: 0,
      error: null,
    });
    // Created after super() because the callback writes into this page's state.
    this.countdown = new Countdown(parts.clock, (countdown) => this.update({ countdown }));
  }

  override leave(): void {
    super.leave();
    // A countdown still running would otherwise keep its timer on the clock after the page is
    // gone.
    this.countdown.stop();
  }

  setMode(mode: LoginState['mode']): void {
    // The mode is fixed while a sign-in runs. Choosing the current mode again changes nothing, so
    // an error on display stays.
    if (!this.state.submitting && mode !== this.state.mode) this.update({ mode, error: null });
  }

  setAccount = (account: string): void => this.update({ account });
  setPassword = (password: string): void => this.update({ password });
  setMobile = (mobile: string): void => this.update({ mobile });
  /**
   * submitMobile tests just for fewer than 6 characters and relies on this step to keep longer
   * input out.
   */
  setCode = (text: string): void => this.update({ code: digitsOf(text, 6) });
  setAgreed = (agreed: boolean): void => this.update({ agreed });

  /** The keyboard's "done" gets here while the button is disabled, too. */
  async submit(): Promise<void> {
    const { submitting, agreed, mode } = this.state;
    if (submitting) return;
    if (!agreed) return this.update({ error: '请先阅读并同意用户协议与隐私政策' });
    await (mode === 'mobile' ? this.submitMobile() : this.submitAccount());
  }

  async sendLoginCode(): Promise<void> {
    const { countdown, sendingCode, submitting, mobile } = this.state;
    if (countdown > 0 || sendingCode || submitting) return;
    if (!isMobile(mobile)) return this.update({ error: '请先填写正确的手机号' });
    // Set before the first await, so a second tap during the request returns at the guard above.
    this.update({ sendingCode: true, error: null });
    try {
      const { interval, devCode } = readCodeReply(await this.parts.sendLoginSms(mobile));
      // The page may have been left during the request. Starting the countdown then would create a
      // timer after leave() had stopped it.
      if (!this.isShown) return;
      this.countdown.start(interval);
      if (devCode) this.setCode(devCode);
      this.parts.toast(codeSentText(devCode), 3000);
    } catch (error) {
      this.update({ error: errorText(error) });
    } finally {
      // Runs after the early return and after a failure too, so the flag cannot stay set.
      this.update({ sendingCode: false });
    }
  }

  private async submitAccount(): Promise<void> {
    const account = accountIn(this.state.account);
    // Only the value that is sent gets trimmed; the field keeps what was typed. A password of two
    // spaces becomes '' and is reported as missing.
    const password = this.state.password.trim();
    if (!account || !password) return this.update({ error: '请输入账号和密码' });
    await this.signIn(() => this.parts.login(account, password));
  }

  private async submitMobile(): Promise<void> {
    const { mobile, code } = this.state;
    if (!isMobile(mobile)) return this.update({ error: '请输入正确的手机号' });
    if (code.length < 6) return this.update({ error: '请输入 6 位短信验证码' });
    await this.signIn(() => this.parts.loginMobile(mobile, code));
  }

  private async signIn(login: () => Promise<void>): Promise<void> {
    // No await comes between the guard in submit and this line, so two quick submits cannot both
    // get through.
    this.update({ submitting: true, error: null });
    try {
      await login();
      // Inside the try, so home is shown only once the login has resolved.
      this.parts.showHome();
    } catch (error) {
      this.update({ error: errorText(error) });
    } finally {
      this.update({ submitting: false });
    }
  }
}
