/*
 * Shows the pay password settings and connects their flows to the real sheet, dialogs and toasts.
 * Until it is known whether a password exists, a loading state stands in place of the rows, with a
 * retry once a request has failed. That answer also decides whether the first row changes a
 * password or sets one. A forgotten password is reset only after the login password was accepted.
 */
import { errorText, longToastMs, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { authService } from '@/service';
import { askForText, ChevronRightIcon, LoadState, Page, showVemoConfirmDialog, VemoToast } from '@/ui';
import { payPasswordStore, showPayPasswordSheet } from '..';
import { PaymentSettings } from './PaymentSettings';
import css from './PaymentSettingsPage.module.css';

/** Sets, changes and resets the pay password. */
export default function PaymentSettingsPage() {
  const settings = usePageState(
    () =>
      new PaymentSettings({
        passwords: payPasswordStore,
        showSheet: showPayPasswordSheet,
        confirm: showVemoConfirmDialog,
        verifyLogin,
        toast: (message) => VemoToast.show(message, longToastMs),
      }),
  );
  const { hasPassword, hasFailed } = useStore(settings, (state) => state);
  return (
    <Page title="支付设置">
      {hasPassword === undefined ? (
        <LoadState retry={hasFailed ? () => void settings.reload() : undefined} />
      ) : (
        <>
          <div className={css.group}>
            <Row
              title={hasPassword ? '修改支付密码' : '设置支付密码'}
              onTap={() => void (hasPassword ? settings.change() : settings.setFirst())}
            />
            <Row title="忘记支付密码" onTap={() => void settings.resetForgotten()} />
          </div>
          <button type="button" className={css.close} onClick={() => void settings.closeAccount()}>
            注销澜朵支付
          </button>
        </>
      )}
    </Page>
  );
}

function Row({ title, onTap }: { title: string; onTap: () => void }) {
  return (
    <button type="button" className={css.row} onClick={onTap}>
      {title}
      <ChevronRightIcon size={22} color="var(--vemo-chevron)" />
    </button>
  );
}

/** Whoever holds an unlocked phone must not give it another pay password. */
async function verifyLogin(): Promise<boolean> {
  // A refused password or a failed request shows its error and asks again. The loop ends with an
  // accepted password, a cancelled or empty entry, or a user who has gone on.
  for (;;) {
    const password = await askForText({
      title: '验证身份',
      hint: '请输入登录密码',
      maxLength: 64,
      confirmLabel: '确定',
      isPassword: true,
    });
    if (!password) return false;
    // Taken after the prompt has closed, so that its closing doesn't count as going on, and before
    // the request, so that whatever happens during it does.
    const isStillWanted = nav.watchTop();
    try {
      await authService.verifyPassword(password, 'pay_password');
      return isStillWanted();
    } catch (error) {
      // Whoever has gone on gets neither the toast nor another prompt.
      if (!isStillWanted()) return false;
      VemoToast.show(errorText(error), longToastMs);
    }
  }
}
