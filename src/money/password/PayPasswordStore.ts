import type { JsonMap } from '@/base';
import { ApiException, type ImApiService } from '@/service';

type Api = Pick<
  ImApiService,
  'payPasswordStatus' | 'setPayPassword' | 'resetPayPassword' | 'verifyPayPassword'
>;

export type PayPasswordPurpose = Parameters<ImApiService['verifyPayPassword']>[1];

export const unsetRefusal = '请先设置支付密码';

/** What the service says of the user's pay password. The password itself is only passed on. */
export class PayPasswordStore {
  /** Undefined until the service has answered. */
  knownHasPassword: boolean | undefined;
  fingerprintEnabled = false;
  private generation = 0;

  constructor(private readonly api: Api) {}

  /** Asks the service. Never fails: without an answer everything stays as it was. */
  async init(): Promise<void> {
    await this.take(this.api.payPasswordStatus()).catch(() => {});
  }

  /** `isReset` replaces a password. The service wants the old one, or the account's, shortly before. */
  async setPassword(pin: string, isReset: boolean): Promise<void> {
    if (!isValidPin(pin)) throw new TypeError('invalid pin');
    await this.take(isReset ? this.api.resetPayPassword(pin) : this.api.setPayPassword(pin));
  }

  /** False for a wrong password; any other refusal is passed on, also that there is none. */
  async verify(pin: string, purpose?: PayPasswordPurpose): Promise<boolean> {
    const { generation } = this;
    if (!isValidPin(pin)) return false;
    try {
      await this.api.verifyPayPassword(pin, purpose);
      return true;
    } catch (error) {
      if (!(error instanceof ApiException) || !error.message.includes('支付密码')) throw error;
      if (!error.message.includes(unsetRefusal)) return false;
      if (generation === this.generation) this.knownHasPassword = false;
      throw error;
    }
  }

  /** The next user's password is another one. */
  reset(): void {
    this.generation++;
    this.knownHasPassword = undefined;
    this.fingerprintEnabled = false;
  }

  private async take(answer: Promise<JsonMap>): Promise<void> {
    const { generation } = this;
    const { has_password, fingerprint_enabled } = await answer;
    if (generation !== this.generation) return;
    this.knownHasPassword = has_password === true;
    this.fingerprintEnabled = fingerprint_enabled === true;
  }
}

function isValidPin(pin: string): boolean {
  return /^\d{6}$/.test(pin);
}
