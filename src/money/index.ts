import { nav } from '@/nav';
import { fingerprint } from '@/platform';
import { imApi } from '@/service';
import { onSessionEnd } from '@/session';
import { PayPasswordGate } from './password/PayPasswordGate';
import { PayPasswordStore } from './password/PayPasswordStore';
import type { PayPasswordSheetMode } from './password/PayPinState';
import {
  type PayPasswordSheetOptions,
  showPayPasswordSheet as showSheet,
} from './password/showPayPasswordSheet';
import { WalletUiPrefs } from './password/WalletUiPrefs';

export * from './amount/AmountRow';
export * from './amount/amountText';
export * from './amount/MoneyAmountKeypad';
export * from './PaymentState';
export * from './useStayWhilePaying';

export const walletUiPrefs = new WalletUiPrefs(imApi);
export const payPasswordStore = new PayPasswordStore(imApi);

/** Asks for six digits. Gives true, or with `returnPin` the digits. */
export const showPayPasswordSheet = (
  mode: PayPasswordSheetMode,
  title: string,
  options?: PayPasswordSheetOptions,
) => showSheet(payPasswordStore, mode, title, options);

const gate = new PayPasswordGate({
  passwords: payPasswordStore,
  prefs: walletUiPrefs,
  fingerprint,
  showSheet: showPayPasswordSheet,
  watchPage: () => nav.watchTopPage(),
});

/** See `PayPasswordGate.ask`. */
export const ensurePayPassword = (subtitle: string, amountFen?: number): Promise<string | undefined> =>
  gate.ask(subtitle, amountFen);

onSessionEnd(() => {
  walletUiPrefs.reset();
  payPasswordStore.reset();
});
