import { Store } from '@/base';
import type { FeatureFlags } from '@/session';

type TabName = 'chats' | 'contacts' | 'discover' | 'me';

export interface TabInfo {
  name: TabName;
  label: string;
  /** The feature that the tab depends on. */
  feature?: string;
  /** Features whose unseen news show as a dot on the tab. */
  news: readonly string[];
}

/** From left to right. */
export const homeTabs = [
  { name: 'chats', label: '澜朵', news: [] },
  {
    name: 'contacts',
    label: '通讯录',
    feature: 'tab_contacts',
    news: [
      'tab_contacts',
      'contacts_new_friends',
      'contacts_groups',
      'contacts_tags',
      'add_friend_scan',
      'add_friend_phone_contacts',
      'add_friend_face_group',
      'add_friend_official',
    ],
  },
  {
    name: 'discover',
    label: '发现',
    feature: 'tab_discover',
    news: ['tab_discover', 'moments_publish', 'moments_cover', 'moments_like', 'moments_comment'],
  },
  {
    name: 'me',
    label: '我',
    news: [
      'me_qr',
      'me_vip',
      'me_wallet',
      'me_favorites',
      'me_export_records',
      'me_moments',
      'settings_profile',
      'settings_account_security',
      'settings_notification',
      'settings_display',
      'settings_friend_privacy',
      'settings_blacklist',
      'settings_storage',
      'settings_chat_history',
      'settings_switch_account',
      'wallet_recharge',
      'wallet_withdraw',
    ],
  },
] as const satisfies readonly TabInfo[];

/** The places of the tabs. */
export const tabAt = Object.fromEntries(homeTabs.map(({ name }, at) => [name, at])) as Record<
  TabName,
  number
>;

interface TabsState {
  index: number;
  /** Grows by one whenever the pages have to follow the index, in place of the other way round. */
  jumps: number;
}

type Features = Pick<FeatureFlags, 'visible' | 'enabled' | 'tip' | 'markRedDotSeen'>;

/** Which tab is on display, and which ones the switched features allow. */
export class HomeTabs extends Store<TabsState> {
  constructor(
    private readonly features: Features,
    private readonly showTip: (text: string) => void,
  ) {
    super({ index: tabAt.chats, jumps: 0 });
  }

  goTo(index: number): void {
    this.update({ index, jumps: this.state.jumps + 1 });
  }

  tap(index: number): void {
    const feature = featureOf(index);
    if (feature && !this.mayUse(feature)) return;
    if (feature) void this.features.markRedDotSeen(feature);
    this.goTo(index);
  }

  /** The user swiped to another page. One that is switched off is left again, but not under the moving finger. */
  swipedTo(index: number, isAtRest: boolean): void {
    const feature = featureOf(index);
    if (this.isOpen(index)) this.update({ index });
    else if (isAtRest) {
      if (feature && this.features.visible(feature)) this.showTip(this.features.tip(feature));
      this.goTo(tabAt.chats);
    }
  }

  /** The switches changed. */
  followFeatures(): void {
    if (!this.isOpen(this.state.index)) this.goTo(tabAt.chats);
  }

  /** Shows the tip of a feature that is switched off. Unlike `FeatureFlags.allow` it leaves the feature's dot. */
  mayUse(feature: string): boolean {
    if (this.features.enabled(feature)) return true;
    this.showTip(this.features.tip(feature));
    return false;
  }

  private isOpen(index: number): boolean {
    const feature = featureOf(index);
    return !feature || (this.features.visible(feature) && this.features.enabled(feature));
  }
}

function featureOf(index: number): string | undefined {
  return (homeTabs[index] as TabInfo | undefined)?.feature;
}
