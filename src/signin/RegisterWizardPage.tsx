/*
 * Shows registration as two steps side by side, the profile and the code, and connects them to one
 * RegisterWizardPageState. The page component supplies that state with the real clock, service,
 * pickers and session, and both steps read the same store and call its methods. The step in that
 * store decides which side can be used, which one shows the error and what going back does.
 * Requests, checks and error texts are left to the state object; here are only layout, focus and
 * the opening tip.
 */
import { useEffect, useRef } from 'react';
import { mobileIn, mobileLength, systemClock, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import {
  BackButton,
  BusyVeil,
  Button,
  CardIcon,
  ChevronRightIcon,
  CloseButton,
  LocationIcon,
  MeIcon,
  PhoneIcon,
  showRegionPickerSheet,
  VemoAvatar,
  VemoToast,
} from '@/ui';
import { showAccountSecurityTip } from './AccountSecurityTip';
import { AgreeBox } from './AgreeBox';
import { Field, PasswordField } from './Field';
import fieldCss from './Field.module.css';
import { LegalLinks } from './LegalLinks';
import { maskMobile } from './mobile';
import { pickAvatar } from './pickAvatar';
import { registerService } from './RegisterService';
import css from './RegisterWizardPage.module.css';
import { RegisterWizardPageState } from './RegisterWizardPageState';
import { ErrorLine, SignInForm, SignInFrame } from './SignInFrame';
import { SmsCodeBoxes } from './SmsCodeBoxes';
import { signinSlots } from './signinSlots';
import { untilSignedIn } from './untilSignedIn';

export default function RegisterWizardPage() {
  const page = usePage();
  const wizard = usePageState(
    () =>
      new RegisterWizardPageState({
        clock: systemClock,
        service: registerService,
        pickAvatar,
        uploadAvatar: imApi.uploadAvatar,
        pickRegion: showRegionPickerSheet,
        // Wrapped in a function so that the slot is looked up at the time of the call, not when
        // the page is created.
        findInviteCode: () => signinSlots.findInviteCode(),
        // The inviter is forgotten only after loginWithToken has succeeded. If it fails, then()
        // skips that step and the rejection reaches finish(), which shows it as the error, and a
        // further attempt can still find the invite code.
        signIn: (account) =>
          untilSignedIn(sessionController.loginWithToken(account).then(() => signinSlots.forgetInviter())),
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        showHome: () => nav.popToRoot(),
      }),
  );
  const { step, busy } = useStore(wizard, (state) => state);
  const isVerifying = step === 'verify';
  // A ref and not state, since changing it needs no new render.
  const hasWarned = useRef(false);

  useEffect(() => {
    // React's StrictMode runs mount effects twice during development. The ref keeps its value
    // between the two runs, so the tip opens once.
    if (hasWarned.current) return;
    hasWarned.current = true;
    void showAccountSecurityTip();
    // The result is dropped here; the wizard asks again when it registers.
    void signinSlots.findInviteCode();
  }, []);

  // The device's back button leaves the code for the profile, too, where everything typed still stands.
  useEffect(() => {
    // The guard answers the opposite of wizard.back(). On the code step back() returns true, so
    // the guard gives false and the page stays open; on the profile step it gives true and the
    // page may close.
    page.setCloseGuard(() => !wizard.back());
    // Removing the guard on cleanup keeps the page from calling into a wizard that is no longer
    // the current one.
    return () => page.setCloseGuard(null);
  }, [page, wizard]);

  // Both steps stay mounted, and inert takes the one out of use away from focus, clicks and screen
  // readers. The buttons in the bar call page.back() and not wizard.back(), which leaves the
  // choice between changing step and closing to the guard. The veil lies outside the steps, so it
  // serves both.
  return (
    <SignInFrame
      leading={
        isVerifying ? (
          <BackButton size={24} onClick={() => page.back()} />
        ) : (
          <CloseButton size={26} onClick={() => page.back()} />
        )
      }
    >
      <div className={css.window}>
        <div className={`${css.steps} ${isVerifying ? css.second : ''}`}>
          <div inert={isVerifying}>
            <ProfileStep wizard={wizard} />
          </div>
          <div inert={!isVerifying}>
            <VerifyStep wizard={wizard} />
          </div>
        </div>
      </div>
      {busy && <BusyVeil dimmed={0.13} />}
    </SignInFrame>
  );
}

function ProfileStep({ wizard }: { wizard: RegisterWizardPageState }) {
  const { avatarUrl, nickname, region, mobile, password, agreed, busy, step, error } = useStore(
    wizard,
    (state) => state,
  );
  // Shared by the form's submit and the password field's onDone. Should both fire, the second call
  // finds busy set and returns. The promise can be dropped because the wizard turns failed
  // requests into state.error.
  const goVerify = () => void wizard.goVerify();
  // The store has a single error for both steps, so it is shown here only while the profile is the
  // current step. The disabled button does not cover the password field's onDone, which calls
  // goVerify directly; consent is therefore checked in the wizard as well. The region is a button,
  // not a text field, because its value comes from the picker.
  return (
    <SignInForm
      onSubmit={goVerify}
      footer={
        <div className={css.footer}>
          <ErrorLine error={step === 'profile' ? error : null} />
          <Button type="submit" disabled={!agreed || busy} className={css.submit}>
            同意并继续
          </Button>
          <div className={css.agreement}>
            <AgreeBox checked={agreed} onChange={wizard.setAgreed}>
              我已阅读并同意
            </AgreeBox>
            <LegalLinks between="和" />
          </div>
          <p className={css.purpose}>本页面收集的信息仅用于注册账号</p>
        </div>
      }
    >
      <h1 className={css.title}>用手机号注册</h1>
      <button
        type="button"
        aria-label="选择头像"
        className={css.avatar}
        onClick={() => void wizard.pickAvatar()}
      >
        {avatarUrl ? <VemoAvatar name="头像" avatar={avatarUrl} size={64} /> : <MeIcon size={32} />}
      </button>
      <Field
        icon={CardIcon}
        placeholder="请填写昵称"
        name="nickname"
        autoComplete="nickname"
        maxLength={32}
        value={nickname}
        onChange={wizard.setNickname}
      />
      <button
        type="button"
        disabled={busy}
        className={`${fieldCss.field} ${css.region}`}
        onClick={() => void wizard.pickRegion()}
      >
        <LocationIcon size={20} color="var(--vemo-muted-text)" />
        <span className={region ? undefined : css.placeholder}>{region || '请选择地区'}</span>
        <ChevronRightIcon size={18} color="var(--vemo-chevron)" />
      </button>
      <Field
        icon={PhoneIcon}
        prefix="+86"
        type="tel"
        inputMode="tel"
        placeholder="请填写手机号码"
        name="mobile"
        autoComplete="tel-national"
        value={mobile}
        max={mobileLength(mobile)}
        read={mobileIn}
        onChange={wizard.setMobile}
      />
      <PasswordField
        placeholder="请设置密码"
        name="password"
        autoComplete="new-password"
        value={password}
        onChange={wizard.setPassword}
        onDone={goVerify}
      />
    </SignInForm>
  );
}

function VerifyStep({ wizard }: { wizard: RegisterWizardPageState }) {
  const { step, mobile, code, countdown, busy, error } = useStore(wizard, (state) => state);
  // This step is mounted from the start, so being rendered does not mean being in use. Focus and
  // the error line depend on this flag instead.
  const isShown = step === 'verify';
  const field = useRef<HTMLInputElement>(null);
  // Runs whenever the step becomes current, including a second visit after going back. React has
  // already removed inert from the surrounding element by the time effects run; an inert field
  // could not take the focus.
  useEffect(() => {
    // Scrolling to the field would fight the steps' own movement.
    if (isShown) field.current!.focus({ preventScroll: true });
  }, [isShown]);

  // Completing the boxes and pressing the button both call finish(), where the busy check drops a
  // second call. The text and voice requests share one countdown, so after either of them both
  // have to wait until it reaches 0. With countdown at 1 the waiting text still shows; at 0 the
  // resend button takes its place.
  return (
    <SignInForm
      onSubmit={() => void wizard.finish()}
      footer={
        <div className={css.footer}>
          <ErrorLine error={isShown ? error : null} />
          <Button type="submit" disabled={busy || code.length !== 6} className={css.submit}>
            完成注册
          </Button>
        </div>
      }
    >
      <h1 className={css.title}>填写验证码</h1>
      <p className={css.sentTo}>验证码已发送至 +86 {maskMobile(mobile)}</p>
      <SmsCodeBoxes
        ref={field}
        length={6}
        code={code}
        onChanged={wizard.setCode}
        onDone={() => void wizard.finish()}
      />
      <div className={css.resend}>
        {countdown < 1 ? (
          <Button look="text" disabled={busy} onClick={() => void wizard.sendCode()}>
            重新获取验证码
          </Button>
        ) : (
          <p>{countdown} 秒后可重新获取</p>
        )}
        <Button
          look="text"
          className={css.voice}
          disabled={busy || countdown > 0}
          onClick={() => void wizard.sendCode(true)}
        >
          收不到短信？使用语音验证码
        </Button>
      </div>
    </SignInForm>
  );
}
