/*
 * Looks up which computer a ticket belongs to and lets the user allow or refuse its sign-in. The
 * lookup ends in either a device name or a failure, and the page draws the failure, a loading
 * state or the question accordingly. Allowing it tells the service first and then refreshes the
 * shared desktop session.
 */
import { useEffect, useState } from 'react';
import { errorText } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { pcSessionStore } from '@/session';
import { Button, LoadState, Page, ScreenIcon, useWork, VemoToast, WarningIcon } from '@/ui';
import { Notice } from '../Notice';
import { desktopLogin } from './desktopLogin';

/** Asks whether the computer that shows the ticket may use the account. */
export default function PcLoginConfirmPage({ ticket }: ParamsOf<'pc-login-confirm'>) {
  const page = usePage();
  // Undefined while the lookup runs. An empty string is a real answer, a computer without a name,
  // so the loading check must compare with undefined; the heading then says 电脑.
  const [device, setDevice] = useState<string>();
  const [failure, setFailure] = useState('');
  const [isBusy, run] = useWork();
  useEffect(() => {
    desktopLogin.deviceOf(ticket).then(setDevice, (error) => setFailure(errorText(error)));
  }, [ticket]);

  if (failure)
    return (
      <Notice
        title="登录电脑"
        icon={WarningIcon}
        heading="无法登录"
        text={failure}
        buttons={
          <Button look="plain" onClick={page.back}>
            返回
          </Button>
        }
      />
    );
  if (device === undefined)
    return (
      <Page title="登录电脑">
        <LoadState />
      </Page>
    );
  const confirm = () =>
    run(async () => {
      // If this fails, the steps below are skipped and the page stays open.
      await desktopLogin.confirm(ticket);
      VemoToast.show('已允许登录');
      // Not awaited, so the page closes without waiting for the new state.
      void pcSessionStore.refresh();
      page.close();
    });
  return (
    <Notice
      title="登录电脑"
      icon={ScreenIcon}
      iconColor="var(--vemo-brand)"
      heading={`在“${device || '电脑'}”上登录澜朵？`}
      text="登录后，这台电脑可以查看和发送你的消息。若不是你本人操作，请取消。"
      buttons={
        <>
          <Button isBusy={isBusy} onClick={() => void confirm()}>
            登录
          </Button>
          <Button look="text" disabled={isBusy} onClick={page.back}>
            取消
          </Button>
        </>
      }
    />
  );
}
