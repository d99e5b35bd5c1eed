import type { Fingerprint } from '@/platform';
import { type PayPasswordPurpose, type PayPasswordStore, unsetRefusal } from './PayPasswordStore';
import type { PayPasswordSheetMode } from './PayPinState';
import type { PayPasswordSheetOptions } from './showPayPasswordSheet';
import type { WalletUiPrefs } from './WalletUiPrefs';

interface PayPasswordGateParts {
  passwords: Pick<PayPasswordStore, 'init' | 'knownHasPassword' | 'fingerprintEnabled'>;
  prefs: Pick<WalletUiPrefs, 'getBool'>;
  fingerprint: Pick<Fingerprint, 'check'>;
  showSheet: (
    mode: PayPasswordSheetMode,
    title: string,
    options: PayPasswordSheetOptions,
  ) => Promise<boolean | string | undefined>;
  /** Tells later whether nothing was opened or closed meanwhile. */
  watchTop: () => () => boolean;
  /** Tells later whether the page that asks is still open. */
  watchPage: () => () => boolean;
  toast: (message: string) => void;
}

const mostFreeFen = 20_000;
export const setupSubtitle = '用于转账、红包、提现等操作';

/** What every payment passes before it is asked for. */
export class PayPasswordGate {
  constructor(private readonly parts: PayPasswordGateParts) {}

  /**
   * Gives the "pay_password" of the request, which is empty where none is needed, or undefined when the user left.
   * Without an amount nothing is paid: the password is always asked for, and opens `purpose`.
   */
  async ask(subtitle: string, amountFen = 0, purpose?: PayPasswordPurpose): Promise<string | undefined> {
    const { passwords, prefs, fingerprint, showSheet, watchTop, watchPage, toast } = this.parts;
    const [isStillWanted, isOpen] = [watchTop(), watchPage()];
    await passwords.init();
    // Without an answer nobody is told to choose a password that they may have: entering it says what is wrong.
    if (passwords.knownHasPassword === false) {
      if (!isStillWanted()) return undefined;
      const isSet = await showSheet('setup', '请设置支付密码', { subtitle: setupSubtitle });
      if (isSet !== true) return undefined;
    }
    const isFree = await prefs.getBool('password_free');
    if (!isOpen()) return undefined;
    if (isFree && amountFen >= 1 && amountFen <= mostFreeFen) return '';
    // Who has gone on meanwhile isn't asked there; the page that pays waits for another tap.
    if (!isStillWanted()) return undefined;
    if (passwords.fingerprintEnabled) {
      const isPassed = await fingerprint.check('验证指纹', subtitle || '使用手机指纹完成支付', '使用密码');
      if (!isOpen()) return undefined;
      if (isPassed) return '';
    }
    const pin = await showSheet('verify', '请输入支付密码', { subtitle, returnPin: true, purpose });
    if (!isOpen()) return undefined;
    if (typeof pin === 'string') return pin;
    if (passwords.knownHasPassword !== false) return undefined;
    // Only the entry has shown that there is none.
    toast(unsetRefusal);
    return this.ask(subtitle, amountFen, purpose);
  }
}
