import { longToastMs, systemClock } from '@/base';
import { nav } from '@/nav';
import { fingerprint, preferences } from '@/platform';
import { imApi } from '@/service';
import { onSessionEnd, sessionController, sessionSlots } from '@/session';
import { VemoToast } from '@/ui';
import { OpenOrders } from './OpenOrders';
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
export * from './OpenPayments';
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
  watchTop: () => nav.watchTop(),
  watchPage: () => nav.watchTopPage(),
  toast: (message) => VemoToast.show(message, longToastMs),
});

/** See `PayPasswordGate.ask`. */
export const ensurePayPassword: PayPasswordGate['ask'] = (...question) => gate.ask(...question);

/** What every page that pays works with. */
export const paymentParts = {
  ensurePayPassword,
  blockIfMinorMode: (tell: (message: string) => void) => sessionSlots.blockIfMinorMode(tell),
  orders: new OpenOrders({
    clock: systemClock,
    preferences,
    storedEntries: () => preferences.storedEntries(),
    orderStatus: imApi.orderStatus,
    viewerUid: () => sessionController.myUid,
  }),
  onPaid: () => sessionSlots.paid(),
  toast: (message: string) => VemoToast.show(message, longToastMs),
};

onSessionEnd(() => {
  walletUiPrefs.reset();
  payPasswordStore.reset();
});
