/*
 * Offers the way to login and to registration, and gets both pages ready beforehand.
 */
import { useEffect } from 'react';
import { nav } from '@/nav';
import { AppLogo, Button } from '@/ui';
import css from './AuthEntryPage.module.css';
import { SignInFrame } from './SignInFrame';

/** What a signed-out user sees first. */
export default function AuthEntryPage() {
  // Runs once after the first render, so preloading does not delay this page and a tap on either
  // button finds its page on the way already.
  useEffect(() => {
    nav.preload('login');
    nav.preload('register');
  }, []);
  return (
    <SignInFrame>
      <div className={css.column}>
        <AppLogo size={92} radius={22} />
        <h1>澜朵</h1>
        <p>连接你我，畅聊无忧</p>
        <div className={css.buttons}>
          <Button onClick={() => nav.open('login')}>已有账号登录</Button>
          <Button look="plain" className={css.outlined} onClick={() => nav.open('register')}>
            没有账户注册
          </Button>
        </div>
      </div>
    </SignInFrame>
  );
}
