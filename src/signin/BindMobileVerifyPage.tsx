/*
 * Draws the step where the texted code is entered, and ties its page state to the clock, the
 * service, the session and the toast. Typing goes through form.setCode into the state, and the
 * store hands the new values back for rendering. The button in the footer and the keyboard's
 * "done" both lead to form.submit, which closes the page with true once the number is bound.
 */
import { digitsIn, systemClock, usePageState, useStore } from '@/base';
import { usePage } from '@/nav';
import { authService } from '@/service';
import { sessionController } from '@/session';
import { Button, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import css from './BindMobilePage.module.css';
import { BindMobileVerifyPageState, type BindMode } from './BindMobilePageState';
import { FormInput, FormRow } from './FormRow';

interface BindMobileVerifyPageProps {
  mode: BindMode;
  mobile: string;
  devCode: string;
}

export function BindMobileVerifyPage({ mode, mobile, devCode }: BindMobileVerifyPageProps) {
  const page = usePage<boolean>();
  const form = usePageState(
    () =>
      new BindMobileVerifyPageState(
        {
          clock: systemClock,
          sendBindMobileSms: (number, type) => authService.sendBindMobileSms(number, type),
          // The request is handed to the session controller together with the new number, so the
          // profile change and the service call go as one operation.
          bindMobile: (number, code, type) =>
            sessionController.changeProfile({ mobile: number }, () =>
              authService.bindMobile(number, code, type),
            ),
          toast: (message, durationMs) => VemoToast.show(message, durationMs),
          close: page.close,
        },
        mode,
        mobile,
        devCode,
      ),
  );
  // The whole state is selected, so the page also renders anew for a countdown tick.
  const { code, busy, countdown } = useStore(form, (state) => state);
  // The number is grouped for reading: 13812345678 appears as 138 1234 5678. The disabled
  // conditions mirror the guards in submit() and resend(), which still hold when "done" bypasses
  // the button.
  return (
    <Page
      footer={
        <div className={css.footer}>
          <Button
            isBusy={busy}
            disabled={code.length < 6}
            className={css.next}
            onClick={() => void form.submit()}
          >
            提交
          </Button>
        </div>
      }
    >
      <h2 className={css.title}>验证手机号</h2>
      <VemoSettingsGroup>
        <FormRow label="手机号">+86 {mobile.replace(/^(\d{3})(\d{4})/, '$1 $2 ')}</FormRow>
        <FormRow label="验证码">
          <FormInput
            inputMode="numeric"
            placeholder="输入6位验证码"
            autoComplete="one-time-code"
            autoFocus
            value={code}
            max={6}
            read={digitsIn}
            onChange={form.setCode}
            onDone={() => void form.submit()}
          />
          <button
            type="button"
            className={css.resend}
            disabled={countdown > 0 || busy}
            onClick={() => void form.resend()}
          >
            {countdown < 1 ? '重新发送' : `${countdown}秒后重新发送`}
          </button>
        </FormRow>
      </VemoSettingsGroup>
    </Page>
  );
}
