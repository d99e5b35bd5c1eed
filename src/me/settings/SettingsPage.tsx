import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav, type RouteName } from '@/nav';
import { featureFlags, sessionController, sessionSlots } from '@/session';
import {
  FeatureUpdateDot,
  Page,
  showVemoConfirmDialog,
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSectionLabel,
} from '@/ui';
import css from './SettingsPage.module.css';

/** Routes without parameters. */
type Target = Extract<
  RouteName,
  | 'account-security'
  | 'blacklist'
  | 'chat-histories'
  | 'display-settings'
  | 'friend-privacy'
  | 'notification-settings'
  | 'profile-edit'
  | 'storage-cleanup'
  | 'switch-account'
  | 'zombie-fans'
>;
type Entry = readonly [feature: string, title: string, target: Target];

const account: Entry[] = [
  ['settings_profile', '个人资料', 'profile-edit'],
  ['settings_account_security', '账号安全', 'account-security'],
];
const general: Entry[] = [
  ['settings_notification', '通知', 'notification-settings'],
  ['settings_display', '界面与显示', 'display-settings'],
  ['settings_friend_privacy', '朋友权限', 'friend-privacy'],
  ['settings_blacklist', '黑名单', 'blacklist'],
  ['settings_zombie_fans', '清理僵尸粉', 'zombie-fans'],
  ['settings_storage', '清理缓存', 'storage-cleanup'],
];
const histories: Entry = ['settings_chat_history', '聊天记录管理', 'chat-histories'];
const switching = 'settings_switch_account';

/** The ways to everything that the user can settle. The service may hide, lock or mark most of them. */
export default function SettingsPage() {
  useStore(featureFlags, (state) => state);
  const [isMinorMode, setMinorMode] = useState(false);
  useEffect(() => void sessionSlots.isMinorMode().then(setMinorMode), []);
  const openMinorMode = async () => {
    await nav.open('minor-mode');
    setMinorMode(await sessionSlots.isMinorMode());
  };
  const generalRows = rowsOf(general);

  return (
    <Page title="设置">
      <VemoSettingsSectionLabel text="账号" />
      <VemoSettingsGroup>
        {rowsOf(account)}
        <VemoSettingsNavTile
          title="未成年人模式"
          value={isMinorMode ? '已开启' : '未开启'}
          onTap={() => void openMinorMode()}
        />
      </VemoSettingsGroup>
      {generalRows.length > 0 && <VemoSettingsSectionLabel text="通用" />}
      <VemoSettingsGroup>{generalRows}</VemoSettingsGroup>
      <VemoSettingsSectionLabel text="功能" />
      <VemoSettingsGroup>
        <VemoSettingsNavTile
          title="群发助手"
          value="好友与群聊分开群发"
          onTap={() => void nav.open('mass-send-assistant')}
        />
        <VemoSettingsNavTile
          title="澜朵电脑版"
          value="查看使用说明"
          onTap={() => void nav.open('desktop-guide')}
        />
        {rowsOf([histories])}
      </VemoSettingsGroup>
      {featureFlags.visible(switching) && (
        <button type="button" className={css.action} onClick={() => openFlagged(switching, 'switch-account')}>
          切换账号
          <FeatureUpdateDot featureKey={switching} />
        </button>
      )}
      <button type="button" className={css.action} onClick={() => void logOut()}>
        退出登录
      </button>
      <LegalLinks />
    </Page>
  );
}

function rowsOf(entries: Entry[]) {
  return entries
    .filter(([feature]) => featureFlags.visible(feature))
    .map(([feature, title, target]) => (
      <VemoSettingsNavTile
        key={feature}
        title={title}
        feature={feature}
        onTap={() => openFlagged(feature, target)}
      />
    ));
}

function openFlagged(feature: string, target: Target): void {
  if (featureFlags.allow(feature)) void nav.open(target);
}

async function logOut(): Promise<void> {
  const isSure = await showVemoConfirmDialog({
    title: '退出登录',
    message: '退出后不会删除任何历史数据，下次登录依然可以使用本账号。',
    confirmLabel: '退出登录',
    confirmColor: 'var(--vemo-badge)',
  });
  if (!isSure) return;
  void sessionController.logout();
  nav.popToRoot();
}

function LegalLinks() {
  return (
    <div className={css.links}>
      <p>
        <button type="button" onClick={() => void nav.open('legal', { document: 'service' })}>
          《用户协议》
        </button>
        |
        <button type="button" onClick={() => void nav.open('legal', { document: 'privacy' })}>
          《隐私政策》
        </button>
      </p>
      <p>
        <button type="button" onClick={() => void nav.open('legal', { document: 'collect' })}>
          个人信息收集清单
        </button>
        |
        <button type="button" onClick={() => void nav.open('legal', { document: 'share' })}>
          第三方信息共享清单
        </button>
      </p>
    </div>
  );
}
