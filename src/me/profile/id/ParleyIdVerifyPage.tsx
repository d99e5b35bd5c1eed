import { type FormEvent, useState } from 'react';
import { longToastMs } from '@/base';
import { nav, usePage } from '@/nav';
import { authService } from '@/service';
import { BackButton, Button, EyeIcon, EyeOffIcon, Page, useWork, VemoToast } from '@/ui';
import { ParleyIdEditPage } from './ParleyIdEditPage';
import css from './parleyId.module.css';

/** Asks for the login password, and then leads to the new account ID. True once that is changed. */
export function ParleyIdVerifyPage() {
  const page = usePage<boolean>();
  const [password, setPassword] = useState('');
  const [isHidden, setHidden] = useState(true);
  const [isBusy, run] = useWork();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy || !password.trim()) return;
    const isStillWanted = nav.watchTop();
    void run(async () => {
      await authService.verifyPassword(password.trim(), 'vemo_id');
      if (!isStillWanted()) return;
      if (await nav.show<boolean>('page', () => <ParleyIdEditPage />)) page.close(true);
    });
  };

  return (
    <Page
      background="var(--vemo-cell-bg)"
      leading={<BackButton onClick={() => page.close(false)} />}
      footer={
        <div className={css.footer}>
          <Button type="submit" form="id-password" isBusy={isBusy} disabled={!password.trim()}>
            验证
          </Button>
        </div>
      }
    >
      <form id="id-password" className={css.form} onSubmit={submit}>
        <h2>安全验证</h2>
        <p>填写当前登录密码，验证本人身份。</p>
        <label>
          登录密码
          <span className={css.field}>
            <input
              type={isHidden ? 'password' : 'text'}
              // biome-ignore lint/a11y/noAutofocus: the page asks for nothing else.
              autoFocus
              autoComplete="current-password"
              enterKeyHint="done"
              placeholder="请填写登录密码"
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
            <button
              type="button"
              aria-label={isHidden ? '显示密码' : '隐藏密码'}
              onClick={() => setHidden(!isHidden)}
            >
              {isHidden ? <EyeOffIcon size={20} /> : <EyeIcon size={20} />}
            </button>
          </span>
        </label>
        <button
          type="button"
          className={css.link}
          onClick={() => VemoToast.show('请通过设置-账号安全重置密码', longToastMs)}
        >
          忘记密码
        </button>
      </form>
    </Page>
  );
}
