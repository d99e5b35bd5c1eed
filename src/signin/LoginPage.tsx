/*
 * Draws the login page with its two ways in, by account and password or by mobile number and code.
 * One page state serves both, so the mode, the agreement, the error and the submitting flag are
 * shared while the fields below the tabs are swapped. Parts of the page subscribe to that state
 * themselves and call its methods directly. The service sends the code, whereas the logins go
 * through the session controller.
 */
import { digitsIn, longToastMs, mobileIn, mobileLength, systemClock, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { authService } from '@/service';
import { sessionController } from '@/session';
import { AppLogo, BackButton, Button, CommentIcon, MeIcon, PhoneIcon, VemoToast } from '@/ui';
import { AgreeBox } from './AgreeBox';
import { Field, PasswordField } from './Field';
import { LegalLinks } from './LegalLinks';
import css from './LoginPage.module.css';
import { LoginPageState } from './LoginPageState';
import { ErrorLine, SignInForm, SignInFrame } from './SignInFrame';
import { untilSignedIn } from './untilSignedIn';

/**
 * The constant tuples keep the names as literal types, which setMode and the comparison with mode
 * rely on.
 */
const modes = [
  ['account', '账号密码'],
  ['mobile', '手机号'],
] as const;

export default function LoginPage() {
  const page = usePage();
  const login = usePageState(
    () =>
      new LoginPageState({
        clock: systemClock,
        // Both logins pass through untilSignedIn, so the page state awaits what that makes of the
        // login rather than the login itself.
        login: (account, password) => untilSignedIn(sessionController.login(account, password)),
        loginMobile: (mobile, code) => untilSignedIn(sessionController.loginMobile(mobile, code)),
        sendLoginSms: (mobile) => authService.sendLoginSms(mobile),
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        // Returns to the root of the navigation instead of one step back, so pages opened on the
        // way to the login are dropped too.
        showHome: () => nav.popToRoot(),
      }),
  );
  const { mode, agreed, submitting, error } = useStore(login, (state) => state);
  // Used by the form itself; the last field of either mode calls login.submit directly on Enter.
  const submit = () => void login.submit();

  // The tabs are locked while submitting, so the fields can't be swapped under a running login.
  // The submit button needs the agreement, but Enter in the last field bypasses it and reaches
  // login.submit, which therefore has to deal with a missing agreement itself.
  return (
    <SignInFrame leading={<BackButton onClick={() => page.back()} />}>
      <SignInForm onSubmit={submit} footer={<Agreement login={login} />}>
        <div className={css.brand}>
          <AppLogo size={76} radius={18} />
          <h1>澜朵</h1>
          <p>{mode === 'account' ? '账号密码登录' : '手机号验证码登录'}</p>
        </div>
        <div className={css.modes} role="tablist">
          {modes.map(([name, label]) => (
            <button
              key={name}
              type="button"
              role="tab"
              aria-selected={mode === name}
              disabled={submitting}
              onClick={() => login.setMode(name)}
            >
              {label}
            </button>
          ))}
        </div>
        {mode === 'account' ? <AccountFields login={login} /> : <MobileFields login={login} />}
        <ErrorLine error={error} />
        <Button type="submit" isBusy={submitting} disabled={!agreed} className={css.submit}>
          登录
        </Button>
      </SignInForm>
    </SignInFrame>
  );
}

/**
 * The account field has no onDone, so Enter there moves on to the password, where Enter submits.
 * The link for a forgotten password just shows advice, since the reset page works with the number
 * of a signed-in user.
 */
function AccountFields({ login }: { login: LoginPageState }) {
  const { account, password } = useStore(login, (state) => state);
  return (
    <>
      <Field
        icon={MeIcon}
        placeholder="账号 / 澜朵号 / 手机号"
        name="username"
        autoComplete="username"
        value={account}
        onChange={login.setAccount}
      />
      <PasswordField
        placeholder="密码"
        name="password"
        autoComplete="current-password"
        value={password}
        onChange={login.setPassword}
        onDone={() => void login.submit()}
      />
      <button
        type="button"
        className={css.forgot}
        onClick={() => VemoToast.show('忘记密码：请使用手机号验证码登录或联系客服', longToastMs)}
      >
        忘记密码
      </button>
    </>
  );
}

/**
 * Enter leads from the number to the code, and from there to the login. The code button isn't an
 * input, so the move skips it.
 */
function MobileFields({ login }: { login: LoginPageState }) {
  const { mobile, code, countdown, sendingCode, submitting } = useStore(login, (state) => state);
  // The permitted length of the number is worked out from the text typed so far, so it can change
  // while typing. The code button is blocked during the countdown and during a login, and shows
  // the seconds left until the countdown falls below 1.
  return (
    <>
      <Field
        icon={PhoneIcon}
        type="tel"
        inputMode="tel"
        placeholder="手机号"
        name="mobile"
        autoComplete="tel-national"
        value={mobile}
        max={mobileLength(mobile)}
        read={mobileIn}
        onChange={login.setMobile}
      />
      <div className={css.codeRow}>
        <Field
          icon={CommentIcon}
          inputMode="numeric"
          placeholder="验证码"
          name="code"
          autoComplete="one-time-code"
          value={code}
          max={6}
          read={digitsIn}
          onChange={login.setCode}
          onDone={() => void login.submit()}
        />
        <Button
          look="plain"
          className={css.codeButton}
          isBusy={sendingCode}
          disabled={countdown > 0 || submitting}
          onClick={() => void login.sendLoginCode()}
        >
          {countdown < 1 ? '获取验证码' : `${countdown}s`}
        </Button>
      </div>
      <p className={css.note}>需使用已注册并绑定该手机号的账号</p>
    </>
  );
}

function Agreement({ login }: { login: LoginPageState }) {
  // Selects the single flag, so typing in the fields gives this part no new value to render.
  const agreed = useStore(login, (state) => state.agreed);
  // The text stands beside the checkbox rather than in a label around it, so opening a document
  // doesn't toggle the agreement; the box gets its name from aria-label instead.
  return (
    <p className={css.agreement}>
      <AgreeBox aria-label="同意用户协议与隐私政策" checked={agreed} onChange={login.setAgreed} />
      <span>
        已阅读并同意 <LegalLinks between=" 和 " />
      </span>
    </p>
  );
}
