import { useStore } from '@/base';
import { nav } from '@/nav';
import { chatLocalPrefs } from '@/session';
import { Page, VemoSettingsGroup, VemoSettingsNavTile, VemoSettingsSwitchTile } from '@/ui';
import { FontSizeSettingsPage } from './FontSizeSettingsPage';

/** How the app looks on this device. */
export default function DisplaySettingsPage() {
  const isDark = useStore(chatLocalPrefs, (state) => state.themeMode === 'dark');
  return (
    <Page title="界面与显示">
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile
          title="深色模式"
          value={isDark}
          onChanged={(value) => chatLocalPrefs.setThemeMode(value ? 'dark' : 'light')}
        />
        <VemoSettingsNavTile
          title="字体大小"
          onTap={() => void nav.show('page', () => <FontSizeSettingsPage />)}
        />
      </VemoSettingsGroup>
    </Page>
  );
}
