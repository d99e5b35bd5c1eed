/*
 * Shows a loading state until the privacy choices have been asked for, then two switches bound to
 * the shared privacy store, and tiles that lead to the pages for the remaining settings.
 */
import { nav } from '@/nav';
import { LoadState, Page, VemoSettingsGroup, VemoSettingsNavTile, VemoSettingsSectionLabel } from '@/ui';
import { PrivacySwitchTile, usePrivacyLoading } from './PrivacySwitches';

/** How others become the user's friends, and what the user sees of them. */
export default function PrivacyFriendSettingsPage() {
  // Loading ends after a failed request too, so without the service the page still opens, with the
  // device's values or the defaults.
  if (usePrivacyLoading())
    return (
      <Page title="朋友权限">
        <LoadState />
      </Page>
    );
  return (
    <Page title="朋友权限">
      <VemoSettingsGroup topMargin={10}>
        <PrivacySwitchTile name="need_verify" title="加我为朋友时需要验证" />
        <PrivacySwitchTile name="group_invite_confirm" title="拉我进群需要确认" />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile title="添加我的方式" onTap={() => void nav.open('add-me-methods')} />
        <VemoSettingsNavTile title="常用打招呼语" onTap={() => void nav.open('greeting-phrases')} />
      </VemoSettingsGroup>
      <VemoSettingsSectionLabel text="朋友权限" />
      <VemoSettingsGroup>
        <VemoSettingsNavTile title="不看他的澜朵圈" onTap={() => void nav.open('hidden-moments-friends')} />
      </VemoSettingsGroup>
    </Page>
  );
}
