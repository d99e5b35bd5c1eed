/*
 * Draws the account's security settings from two live stores and a device list that is fetched
 * from the service. The list is loaded when the page opens and again whenever the desktop's online
 * state changes. One state value, devices, decides whether the lower part shows a spinner, a
 * failure note with a retry, or the rows.
 */
import { useCallback, useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { pcSessionStore, sessionController } from '@/session';
import {
  Button,
  ChevronRightIcon,
  MobileIcon,
  Page,
  ScreenIcon,
  Spinner,
  TimeFmt,
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSectionLabel,
} from '@/ui';
import css from './AccountSecurityPage.module.css';
import { type Device, desktopLogin } from './desktop/desktopLogin';

/** Mobile number, login password, and where the account is signed in. */
export default function AccountSecurityPage() {
  // Undefined without a session, and then the row has no value; an empty string means that no
  // number is bound. Otherwise the middle is masked: 13800001234 shows as 138****1234.
  const mobile = useStore(sessionController, ({ session }) => session?.boundMobile);
  const isDesktopOnline = useStore(pcSessionStore, (state) => state.online);
  // Undefined until the first answer, which is what shows the spinner.
  const [devices, setDevices] = useState<Device[] | 'failed'>();
  const load = useCallback(() => {
    // A failed reload keeps the list that is already there; 'failed' is set only when there is
    // none. A retry does not reset the state, so the failure note stays until an answer comes.
    desktopLogin.devices().then(setDevices, () => setDevices((known) => known ?? 'failed'));
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a desktop that comes or goes changes the list.
  useEffect(load, [load, isDesktopOnline]);
  return (
    <Page title="账号安全">
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile
          title="手机号"
          value={mobile === '' ? '未绑定' : mobile && `${mobile.slice(0, 3)}****${mobile.slice(-4)}`}
          onTap={() => void nav.open('bind-mobile')}
        />
        <VemoSettingsNavTile title="登录密码" value="修改" onTap={() => void nav.open('change-password')} />
      </VemoSettingsGroup>
      <VemoSettingsSectionLabel text="登录设备" />
      {devices === 'failed' ? (
        <div className={css.note}>
          登录设备加载失败
          <Button look="text" onClick={load}>
            重试
          </Button>
        </div>
      ) : devices ? (
        <VemoSettingsGroup>
          {devices.map((device) => (
            <DeviceRow key={`${device.signedInAt} ${device.isDesktop}`} device={device} />
          ))}
        </VemoSettingsGroup>
      ) : (
        <div className={css.note}>
          <Spinner />
        </div>
      )}
    </Page>
  );
}

/**
 * A device without a name gets a general one by its kind. The current device shows 本机 in place of
 * its sign-in time.
 */
function DeviceRow({ device: { name, isDesktop, isCurrent, signedInAt } }: { device: Device }) {
  const Icon = isDesktop ? ScreenIcon : MobileIcon;
  const content = (
    <>
      <Icon size={26} />
      <div>
        {name || (isDesktop ? 'Windows 电脑' : '手机')}
        <small>{isCurrent ? '本机' : `登录于 ${TimeFmt.chat(signedInAt)}`}</small>
      </div>
    </>
  );
  // Only a desktop row can be tapped, since it leads to the page where that sign-in can be ended.
  if (!isDesktop) return <div className={css.device}>{content}</div>;
  return (
    <button type="button" className={css.device} onClick={() => void nav.open('pc-devices')}>
      {content}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
