/*
 * Shows the plus menu of the chats and runs the chosen entry. Visible features decide which
 * entries are listed, and a tip takes the place of a menu that would be empty.
 */
import { nav } from '@/nav';
import { featureFlags } from '@/session';
import { AddFriendIcon, GroupChatIcon, ScanIcon, VemoPlusMenu, VemoToast } from '@/ui';
import type { HomeTabs } from './HomeTabs';

const items = [
  {
    id: 'group',
    label: '发起群聊',
    icon: GroupChatIcon,
    feature: 'home_plus_group',
    open: () => nav.open('vip-group-intro', { selectedUids: [] }),
  },
  {
    id: 'friend',
    label: '添加朋友',
    icon: AddFriendIcon,
    feature: 'home_plus_add_friend',
    open: () => nav.open('add-friend'),
  },
  { id: 'scan', label: '扫一扫', icon: ScanIcon, feature: 'home_plus_scan', open: scan },
];

export async function showPlusMenu(tabs: HomeTabs, anchor: HTMLElement): Promise<void> {
  if (!tabs.mayUse('home_plus_menu')) return;
  const shown = items.filter(({ feature }) => featureFlags.visible(feature));
  if (shown.length === 0) return VemoToast.showSnackBar(featureFlags.tip('home_plus_menu'));
  const id = await VemoPlusMenu.show({ anchor, items: shown });
  const chosen = shown.find((item) => item.id === id);
  // Permission is asked after the choice, since being listed depends on visibility alone. Closing
  // the menu without a match leaves nothing to run.
  if (chosen && tabs.mayUse(chosen.feature)) await chosen.open();
}

/**
 * The scan page can answer with a wish for one's own code, which is opened after it.
 */
async function scan(): Promise<void> {
  if ((await nav.open('scan')) === 'my_qr') await nav.open('my-qr');
}
