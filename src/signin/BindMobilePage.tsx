/*
 * Shows the bound number, masked, or says that there is none, and opens the input page to bind or
 * change it. The number comes from the session, so the page redraws when the profile changes. As
 * long as the number is unknown, `UnknownMobile` takes its place and asks for the profile.
 */
import { useCallback, useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { sessionController } from '@/session';
import { Button, LoadState, Page } from '@/ui';
import { BindMobileInputPage } from './BindMobileInputPage';
import css from './BindMobilePage.module.css';
import type { BindMode } from './BindMobilePageState';
import { maskMobile } from './mobile';

/** Says which number is bound and leads to another. */
export default function BindMobilePage() {
  const page = usePage<boolean>();
  // Three cases matter here: undefined is not known yet, an empty value means no number is bound,
  // and anything else is the number.
  const mobile = useStore(sessionController, ({ session }) => session?.boundMobile);
  const begin = async (mode: BindMode) => {
    // Closes this page only after a binding that succeeded. Coming back without one leaves it
    // open.
    if (await nav.show<boolean>('page', () => <BindMobileInputPage mode={mode} />)) page.close(true);
  };
  if (mobile === undefined) return <UnknownMobile />;
  return (
    <Page
      footer={
        <div className={css.footer}>
          {mobile ? (
            <Button look="plain" onClick={() => begin('change')}>
              更换手机号
            </Button>
          ) : (
            <Button onClick={() => begin('bind')}>绑定手机号</Button>
          )}
        </div>
      }
    >
      <div className={css.entry}>
        <h2>{mobile ? '已绑定手机号' : '未绑定手机号'}</h2>
        {mobile && <p className={css.mobile}>{maskMobile(mobile, '****')}</p>}
        <p>
          {mobile
            ? '可用手机号登录，也可用于找回密码等安全验证。'
            : '绑定后可使用手机号登录此账号，并提升账号的安全性。'}
        </p>
      </div>
    </Page>
  );
}

function UnknownMobile() {
  // Starts as true, so no retry is offered before the first request has ended.
  const [isAsking, setAsking] = useState(true);
  // Keeps one identity across renders. The effect below depends on it and would otherwise ask
  // again after every render.
  const ask = useCallback(() => {
    setAsking(true);
    // When the profile arrives, the session changes and the parent stops drawing this component.
    // If the number is still unknown afterwards, the retry appears.
    void sessionController.refreshProfile().finally(() => setAsking(false));
  }, []);
  useEffect(ask, [ask]);
  return (
    <Page>
      <LoadState retry={isAsking ? undefined : ask} />
    </Page>
  );
}
