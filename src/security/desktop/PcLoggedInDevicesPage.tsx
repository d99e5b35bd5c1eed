/*
 * Follows the shared desktop session and shows one of three views: loading, no computer, or the
 * computer with a button that signs it out. Opening the page asks for a refresh, but what is drawn
 * comes from the store, so a change from elsewhere shows up as well.
 */
import { useCallback, useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { pcSessionStore } from '@/session';
import { Button, LoadState, Page, ScreenIcon, showVemoConfirmDialog, useWork, VemoToast } from '@/ui';
import { Notice } from '../Notice';
import { desktopLogin } from './desktopLogin';

/** The computer on which the user is signed in, and the way to end that. */
export default function PcLoggedInDevicesPage() {
  const page = usePage();
  const { online, deviceName } = useStore(pcSessionStore, (state) => state);
  const [isBusy, run] = useWork();
  // Starts as true so that the first drawing, before the effect has run, offers no retry.
  const [isAsking, setAsking] = useState(true);
  const ask = useCallback(() => {
    setAsking(true);
    // Runs after success and failure alike. If the state is still unknown by then, the retry
    // appears.
    void pcSessionStore.refresh().finally(() => setAsking(false));
  }, []);
  useEffect(ask, [ask]);
  // Undefined means not known yet, unlike false, which means that no computer is signed in.
  if (online === undefined)
    return (
      <Page title="电脑登录">
        <LoadState retry={isAsking ? undefined : ask} />
      </Page>
    );
  if (!online)
    return (
      <Notice
        title="电脑登录"
        icon={ScreenIcon}
        heading="没有登录的电脑"
        text="在电脑上打开澜朵，用手机扫码即可登录。"
        buttons={
          <Button look="plain" onClick={() => void nav.open('desktop-guide')}>
            查看使用说明
          </Button>
        }
      />
    );
  const signOut = async () => {
    const isSure = await showVemoConfirmDialog({
      message: `确定要退出“${deviceName}”上的登录吗？`,
      confirmLabel: '退出',
      confirmColor: 'var(--vemo-badge)',
    });
    if (!isSure) return;
    await run(async () => {
      // Nothing below runs when the service refuses, so the page stays open. It closes before the
      // store is told, because with online false it would draw the view for no computer.
      await desktopLogin.signOut();
      VemoToast.show('已退出电脑登录');
      page.close();
      pcSessionStore.applyOffline();
    });
  };
  return (
    <Notice
      title="电脑登录"
      icon={ScreenIcon}
      iconColor="var(--vemo-brand)"
      heading={`“${deviceName}”已登录澜朵`}
      text="电脑与手机会同时收到消息。离开电脑时，可在这里退出登录。"
      buttons={
        <Button look="danger" isBusy={isBusy} onClick={() => void signOut()}>
          退出电脑登录
        </Button>
      }
    />
  );
}
