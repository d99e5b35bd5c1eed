/*
 * Resets a forgotten login password by a code texted to the bound number. The number comes from
 * the caller or the session, never from typing; as long as it isn't a valid mobile number, a hint
 * to bind one stands in place of the form. Binding updates the number in the page state, which
 * switches this page over to the form. Both views work on the same state object.
 */
import { digitsIn, isMobile, systemClock, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { authService } from '@/service';
import { sessionController } from '@/session';
import { Button, LockIcon, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import css from './ForgotLoginPasswordPage.module.css';
import { ForgotLoginPasswordPageState } from './ForgotLoginPasswordPageState';
import { FormInput, FormRow } from './FormRow';
import { maskMobile } from './mobile';
import { newPasswordRows } from './newPasswordRows';
import { setPassword } from './setPassword';

/**
 * Gives an empty string without a session, so callers can test for a missing number by truthiness.
 */
const boundMobile = () => sessionController.state.session?.mobile.trim() ?? '';

/**
 * Asks for a fresh profile just when no number is known, then reads the session again, since the
 * refreshed number is picked up from there. The result can still be empty.
 */
async function findMobile(): Promise<string> {
  if (!boundMobile()) await sessionController.refreshProfile();
  return boundMobile();
}

export default function ForgotLoginPasswordPage({ mobile: given }: { mobile: string }) {
  const page = usePage<boolean>();
  // A number given by the opener takes precedence; a blank one falls back to that of the session.
  const form = usePageState(
    () =>
      new ForgotLoginPasswordPageState(
        {
          clock: systemClock,
          sendForgotPasswordSms: (mobile) => authService.sendForgotPasswordSms(mobile),
          forgotPassword: (mobile, code, password) =>
            setPassword(password, () => authService.forgotPassword(mobile, code, password)),
          // The promise from nav.open is what goBindMobile awaits before it looks for the new
          // number.
          bindMobile: () => nav.open('bind-mobile'),
          findMobile,
          toast: (message, durationMs) => VemoToast.show(message, durationMs),
          close: page.close,
        },
        given.trim() || boundMobile(),
      ),
  );
  const { mobile, submitting } = useStore(form, (state) => state);
  // Tested on each render, so the form appears as soon as goBindMobile has stored a valid number.
  if (!isMobile(mobile)) return <NeedBind onBind={() => void form.goBindMobile()} />;
  return (
    <Page
      title="忘记原密码"
      actions={
        <Button isBusy={submitting} className={css.done} onClick={() => void form.submit()}>
          完成
        </Button>
      }
    >
      <ResetForm form={form} />
    </Page>
  );
}

function NeedBind({ onBind }: { onBind: () => void }) {
  return (
    <Page title="忘记原密码">
      <div className={css.needBind}>
        <LockIcon size={56} color="var(--vemo-text-secondary)" />
        <h2>请先绑定手机号</h2>
        <p>找回登录密码需通过绑定手机号接收验证码。绑定后再回来重设密码。</p>
        <Button onClick={onBind}>去绑定手机号</Button>
      </div>
    </Page>
  );
}

function ResetForm({ form }: { form: ForgotLoginPasswordPageState }) {
  const { mobile, code, newPassword, confirmPassword, sendingCode, cooldown, devCode } = useStore(
    form,
    (state) => state,
  );
  // Shared by the input fields as their "done" action; the page's own button calls the same
  // method, and the state turns away a second run while one is under way.
  const submit = () => void form.submit();
  // The number is shown masked, but the hidden username field carries it in full for the password
  // manager. The code field takes up to 8 digits, though submit() is content with 6. The button
  // beside it reads as sending first, then as ready below one second, and otherwise shows the
  // seconds left.
  return (
    <form className={css.form} onSubmit={(event) => event.preventDefault()}>
      <p className={css.note}>验证绑定手机号后，可为账号重新设置登录密码。请确保手机能正常接收短信。</p>
      {/* Password managers save the new password under this name. */}
      <input type="text" name="username" autoComplete="username" value={mobile} readOnly hidden />
      <VemoSettingsGroup>
        <FormRow label="手机号">
          <span className={css.mobile}>{maskMobile(mobile)}</span>
        </FormRow>
        <FormRow label="验证码">
          <FormInput
            inputMode="numeric"
            placeholder="填写验证码"
            autoComplete="one-time-code"
            value={code}
            max={8}
            read={digitsIn}
            onChange={form.setCode}
            onDone={submit}
          />
          <button
            type="button"
            className={css.codeButton}
            disabled={sendingCode || cooldown > 0}
            onClick={() => void form.sendCode()}
          >
            {sendingCode ? '发送中' : cooldown < 1 ? '获取验证码' : `${cooldown}s`}
          </button>
        </FormRow>
        {newPasswordRows({ form, newPassword, confirmPassword, onDone: submit })}
      </VemoSettingsGroup>
      <p className={css.note}>密码须为 6–20 位英文字母与数字组合（不能是纯数字或纯字母）</p>
      {devCode && <p className={css.devCode}>调试验证码：{devCode}</p>}
    </form>
  );
}
