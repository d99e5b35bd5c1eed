import { type Clock, PageState } from '@/base';
import type { Vibration } from '@/platform';
import { ApiException, isOwnRefusal } from '@/service';
import type { PayPasswordPurpose, PayPasswordStore } from './PayPasswordStore';

/** `setup` chooses a first password, or a new one for a forgotten one; `change` follows the entry of the old one. */
export type PayPasswordSheetMode = 'setup' | 'verify' | 'change';

interface PayPin {
  title: string;
  step: 'verify' | 'set' | 'confirm';
  digits: string;
  error: string;
}

interface PayPinParts {
  clock: Clock;
  passwords: Pick<PayPasswordStore, 'verify' | 'setPassword' | 'knownHasPassword'>;
  vibration: Vibration;
  /** Closes the sheet with the six digits, or with nothing when there is no password to enter. */
  done: (pin?: string) => void;
}

const completionMs = 80;

/** The six digits as they are typed, once or twice, until the service has taken them. */
export class PayPinState extends PageState<PayPin> {
  private firstEntry = '';
  /** The service was asked to set the password, and the answer was lost. */
  private mayBeSet = false;
  /** From the sixth digit until its outcome is known. */
  private isBusy = false;
  private cancelCompletion = () => {};

  constructor(
    private readonly parts: PayPinParts,
    private readonly mode: PayPasswordSheetMode,
    title: string,
    private readonly forceReset: boolean,
    private readonly purpose?: PayPasswordPurpose,
  ) {
    super({ title, step: mode === 'verify' ? 'verify' : 'set', digits: '', error: '' });
  }

  override leave(): void {
    super.leave();
    this.cancelCompletion();
  }

  /** A digit, or "del". */
  onKey = (key: string): void => {
    const { digits } = this.state;
    if (this.isBusy) return;
    if (key === 'del') return this.update({ digits: digits.slice(0, -1), error: '' });
    this.update({ digits: digits + key, error: '' });
    if (digits.length < 5) return;
    this.isBusy = true;
    this.cancelCompletion = this.parts.clock.after(completionMs, () => void this.complete());
  };

  private async complete(): Promise<void> {
    const { digits: pin, step } = this.state;
    try {
      if (step === 'verify') await this.verify(pin);
      else if (step === 'set') this.askAgain(pin);
      else await this.confirm(pin);
    } catch (error) {
      if (step === 'verify' && this.isShown && this.parts.passwords.knownHasPassword === false)
        return this.parts.done();
      const message = error instanceof ApiException ? error.message : '';
      this.retry(message && message.length <= 40 ? message : '操作失败，请重试');
    }
  }

  private async verify(pin: string): Promise<void> {
    if (await this.parts.passwords.verify(pin, this.purpose)) return this.finish(pin);
    this.refuse('支付密码错误，请重试');
  }

  private askAgain(pin: string): void {
    this.firstEntry = pin;
    this.update({ step: 'confirm', title: '请再次填写以确认' });
    this.retry('');
  }

  private async confirm(pin: string): Promise<void> {
    if (pin !== this.firstEntry) {
      this.firstEntry = '';
      this.update({ step: 'set', title: this.mode === 'change' ? '请输入新支付密码' : '请设置支付密码' });
      return this.refuse('两次输入不一致，请重新设置');
    }
    try {
      await this.parts.passwords.setPassword(pin, this.forceReset || this.mode === 'change');
    } catch (error) {
      if (!isOwnRefusal(error)) this.mayBeSet = true;
      else if (this.mayBeSet && (await this.isSet(pin))) return this.finish(pin);
      throw error;
    }
    this.finish(pin);
  }

  private isSet(pin: string): Promise<boolean> {
    return this.parts.passwords.verify(pin).catch(() => false);
  }

  private finish(pin: string): void {
    if (!this.isShown) return;
    this.parts.vibration.vibrate(10);
    this.parts.done(pin);
  }

  private refuse(error: string): void {
    if (this.isShown) this.parts.vibration.vibrate(40);
    this.retry(error);
  }

  private retry(error: string): void {
    this.isBusy = false;
    this.update({ digits: '', error });
  }
}
