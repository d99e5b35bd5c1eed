import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { notificationPrefsStore } from '@/session';
import {
  LoadState,
  Page,
  VemoSettingsGroup,
  VemoSettingsSectionLabel,
  VemoSettingsSwitchTile,
  VemoToast,
} from '@/ui';
import css from './settings.module.css';

const title = '通知管理';

/** Whether and how new messages alert on this device. */
export default function NotificationSettingsPage() {
  const prefs = useStore(notificationPrefsStore, (state) => state);
  const [isLoading, setLoading] = useState(true);
  useEffect(() => void notificationPrefsStore.init().then(() => setLoading(false)), []);
  if (isLoading)
    return (
      <Page title={title}>
        <LoadState />
      </Page>
    );

  const { messageNotify, soundHint, vibrateHint, showMessageDetail } = prefs;
  return (
    <Page title={title}>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile title="新消息通知" value={messageNotify} onChanged={setMessageNotify} />
      </VemoSettingsGroup>
      <VemoSettingsSectionLabel text="在澜朵打开时" />
      <div className={css.group} inert={!messageNotify}>
        <VemoSettingsGroup>
          <VemoSettingsSwitchTile
            title="声音提示"
            value={soundHint}
            onChanged={(value) => notificationPrefsStore.setSoundHint(value)}
          />
          <VemoSettingsSwitchTile
            title="震动提示"
            value={vibrateHint}
            onChanged={(value) => notificationPrefsStore.setVibrateHint(value)}
          />
          <VemoSettingsSwitchTile
            title="通知显示消息详情"
            value={showMessageDetail}
            onChanged={(value) => notificationPrefsStore.setShowMessageDetail(value)}
          />
        </VemoSettingsGroup>
      </div>
      <p className={css.note}>
        {messageNotify
          ? '关闭「通知显示消息详情」后，通知将不展示具体聊天内容。'
          : '关闭「新消息通知」后，上方声音、震动与详情设置暂不生效。'}
      </p>
    </Page>
  );
}

async function setMessageNotify(isOn: boolean): Promise<void> {
  await notificationPrefsStore.setMessageNotify(isOn);
  if (!isOn) VemoToast.show('已关闭新消息通知；会话未读角标仍会更新', 2000);
}
