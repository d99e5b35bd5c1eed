import { LoadState, Page, VemoSettingsGroup, VemoSettingsSectionLabel } from '@/ui';
import { PrivacySwitchTile, usePrivacyLoading } from './PrivacySwitches';

/** The ways by which others find and add the user. */
export default function AddMeMethodsPage() {
  if (usePrivacyLoading())
    return (
      <Page title="添加我的方式">
        <LoadState />
      </Page>
    );
  return (
    <Page title="添加我的方式">
      <VemoSettingsSectionLabel text="可通过以下方式添加我为好友" />
      <VemoSettingsGroup>
        <PrivacySwitchTile name="add_by_account" title="澜朵号" />
      </VemoSettingsGroup>
      <VemoSettingsSectionLabel text="可通过以下方式搜索到我" />
      <VemoSettingsGroup>
        <PrivacySwitchTile name="find_by_group" title="群聊" />
        <PrivacySwitchTile name="find_by_qr" title="二维码" />
        <PrivacySwitchTile name="find_by_card" title="名片" />
        <PrivacySwitchTile
          name="find_by_other"
          title="其他"
          subtitle="删除的联系人保留的聊天、附近的人、雷达等"
        />
      </VemoSettingsGroup>
    </Page>
  );
}
