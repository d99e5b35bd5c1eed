/*
 * Shows a friend's permissions and saves a change as soon as it is made. `save` holds the chosen
 * permission while the request and the refresh of the friend list run, and the controls stay
 * disabled until both have ended.
 */
import { useState } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import type { ParamsOf } from '@/nav';
import { imApi } from '@/service';
import { friendList } from '@/session';
import {
  CheckIcon,
  Page,
  VemoSettingsGroup,
  VemoSettingsSectionLabel,
  VemoSettingsSwitchTile,
  VemoToast,
} from '@/ui';
import css from './FriendPermissionPage.module.css';

type Permission = Parameters<typeof imApi.setFriendPerm>[1];

/** What a friend may see of the user, and the user of the friend. */
export default function FriendPermissionPage({ userId }: ParamsOf<'friend-permission'>) {
  // The friend may be missing from the list, in which case the three settings show as off.
  const friend = useStore(friendList, () => friendList.findFriend(userId));
  /** What was just chosen shows at once. */
  const [saving, setSaving] = useState<Permission>();
  // One flag disables both choices and both switches, so two saves can't overlap and `saving`
  // needs room for one change only.
  const isSaving = saving !== undefined;
  const save = async (permission: Permission) => {
    setSaving(permission);
    try {
      await friendList.changeFriend(userId, permission, () => imApi.setFriendPerm(userId, permission));
      await friendList.refresh();
    } catch (error) {
      VemoToast.show(errorText(error), longToastMs);
    } finally {
      // Runs after a failure too; otherwise the controls would stay disabled. From here on the
      // friend list alone decides what is shown.
      setSaving(undefined);
    }
  };
  // `??` lets a chosen false win over a stored true. While one of the moments switches is being
  // saved, `saving.chatOnly` is undefined and the stored value shows through.
  const chatOnly = saving?.chatOnly ?? friend?.chatOnly ?? false;
  const choice = (label: string, value: boolean) => (
    <button
      type="button"
      className={css.choice}
      aria-pressed={chatOnly === value}
      disabled={isSaving}
      onClick={() => void save({ chatOnly: value })}
    >
      {label}
      {chatOnly === value && <CheckIcon size={20} color="var(--vemo-brand)" />}
    </button>
  );
  return (
    <Page title="朋友权限">
      <VemoSettingsSectionLabel text="设置朋友权限" />
      <VemoSettingsGroup>
        {choice('聊天、澜朵圈等', false)}
        {choice('仅聊天', true)}
      </VemoSettingsGroup>
      <VemoSettingsSectionLabel text="澜朵圈和状态" />
      <VemoSettingsGroup>
        <VemoSettingsSwitchTile
          title="不让他看我"
          value={friend?.hideMyMoments ?? false}
          onChanged={isSaving ? undefined : (hideMyMoments) => save({ hideMyMoments })}
        />
        <VemoSettingsSwitchTile
          title="不看他"
          value={friend?.hideTheirMoments ?? false}
          onChanged={isSaving ? undefined : (hideTheirMoments) => save({ hideTheirMoments })}
        />
      </VemoSettingsGroup>
    </Page>
  );
}
