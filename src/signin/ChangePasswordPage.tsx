/*
 * Draws the form that changes the login password and supplies its state with the service call, the
 * toast and the way to close. Typed values go to the state through its setters and come back
 * through the store. The button at the top and the keyboard's "done" share one submit, while the
 * link below the fields leads to the reset by SMS.
 */
import { usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { authService } from '@/service';
import { sessionController } from '@/session';
import { Button, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import { ChangePasswordPageState } from './ChangePasswordPageState';
import css from './ForgotLoginPasswordPage.module.css';
import { FormInput, FormRow } from './FormRow';
import { newPasswordRows } from './newPasswordRows';
import { setPassword } from './setPassword';

/** Changes the login password by the old one; who has forgotten that goes on to the reset. */
export default function ChangePasswordPage() {
  const page = usePage<boolean>();
  const form = usePageState(
    () =>
      new ChangePasswordPageState({
        // The service call is passed to setPassword as a function along with the new password, so
        // setPassword decides when it runs.
        changePassword: (oldPassword, password) =>
          setPassword(password, () => authService.changePassword(oldPassword, password)),
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        close: page.close,
      }),
  );
  const { oldPassword, newPassword, confirmPassword, submitting } = useStore(form, (state) => state);
  // Without a session both fall back to empty strings; the reset page then looks for a number
  // itself.
  const { username = '', mobile = '' } = useStore(sessionController, ({ session }) => session) ?? {};
  const submit = () => void form.submit();
  // The reset page closes with true after a successful reset, which makes this page pointless, so
  // it closes as changed too. Any other way back leaves the typed passwords here.
  const reset = async () => {
    if (await nav.open('reset-password', { mobile })) page.close(true);
  };
  return (
    <Page
      title="修改登录密码"
      actions={
        <Button isBusy={submitting} className={css.done} onClick={submit}>
          完成
        </Button>
      }
    >
      <form className={css.form} onSubmit={(event) => event.preventDefault()}>
        <p className={css.note}>修改后，其他设备需用新密码重新登录。</p>
        {/* Password managers save the new password under this name. */}
        <input type="text" name="username" autoComplete="username" value={username} readOnly hidden />
        <VemoSettingsGroup>
          <FormRow label="原密码">
            <FormInput
              type="password"
              placeholder="填写原密码"
              autoComplete="current-password"
              value={oldPassword}
              onChange={form.setOldPassword}
              onDone={submit}
            />
          </FormRow>
          {newPasswordRows({ form, newPassword, confirmPassword, onDone: submit })}
        </VemoSettingsGroup>
        <p className={css.note}>密码须为 6–20 位英文字母与数字组合（不能是纯数字或纯字母）</p>
        <Button look="text" onClick={() => void reset()}>
          忘记原密码？
        </Button>
      </form>
    </Page>
  );
}
