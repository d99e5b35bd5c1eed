import { useStore } from '@/base';
import { nav } from '@/nav';
import { chatLocalPrefs, featureFlags, sessionController } from '@/session';
import {
  showVemoConfirmDialog,
  VemoAvatar,
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSwitchTile,
} from '@/ui';
import css from './plainTabs.module.css';

const cleaning = 'settings_zombie_fans';
const keeping = 'me_favorites';

/** The user's own card, and the way to another account or out. */
export default function MeTab() {
  const session = useStore(sessionController, (state) => state.session);
  const isDark = useStore(chatLocalPrefs, (state) => state.themeMode === 'dark');
  const mayKeep = useStore(featureFlags, () => featureFlags.visible(keeping));
  const mayClean = useStore(featureFlags, () => featureFlags.visible(cleaning));
  if (!session) return null;
  const name = session.nickname || session.username;
  return (
    <div className={css.scroller}>
      <div className={css.card}>
        <VemoAvatar name={name} avatar={session.avatar} size={64} />
        <div>
          <h2>{name}</h2>
          <p>账号：{session.parleyId}</p>
        </div>
      </div>
      {mayKeep && (
        <VemoSettingsGroup topMargin={10}>
          <VemoSettingsNavTile
            title="收藏"
            onTap={() => featureFlags.allow(keeping) && void nav.open('favorites')}
          />
        </VemoSettingsGroup>
      )}
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile
          title="深色模式"
          value={isDark}
          onChanged={(value) => void chatLocalPrefs.setThemeMode(value ? 'dark' : 'light')}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        {mayClean && (
          <VemoSettingsNavTile
            title="清理僵尸粉"
            onTap={() => featureFlags.allow(cleaning) && void nav.open('zombie-fans')}
          />
        )}
        <VemoSettingsNavTile title="切换账号" onTap={() => void nav.open('switch-account')} />
        <VemoSettingsNavTile title="退出登录" onTap={() => void signOut()} />
      </VemoSettingsGroup>
    </div>
  );
}

async function signOut(): Promise<void> {
  const isSure = await showVemoConfirmDialog({
    message: '确定要退出登录吗？',
    confirmLabel: '退出',
    confirmColor: 'var(--vemo-badge)',
  });
  if (isSure) await sessionController.logout();
}
