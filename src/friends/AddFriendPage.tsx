/*
 * Offers a search box and a list of ways to add a friend, each opening another page. Feature flags
 * decide which of `ways` are listed, and the user's own QR code is put after them without a check.
 * A tap on a row asks the flags again before it opens anything.
 */
import type { CSSProperties } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { featureFlags } from '@/session';
import {
  ChevronRightIcon,
  ContactsIcon,
  FeatureUpdateDot,
  type IconView,
  Page,
  QrIcon,
  ScanIcon,
  VemoCellGroup,
} from '@/ui';
import css from './AddFriendPage.module.css';
import { SearchBox } from './SearchBox';

interface Way {
  icon: IconView;
  color: string;
  title: string;
  subtitle: string;
  /**
   * Serves as the flag's name, the key of the update dot and the React key of the row, so no two
   * rows may share it.
   */
  feature: string;
  open: () => Promise<unknown>;
}

const ways: Way[] = [
  {
    icon: ScanIcon,
    color: '#10aeff',
    title: '扫一扫',
    subtitle: '扫描二维码名片',
    feature: 'add_friend_scan',
    open: () => nav.open('scan'),
  },
  {
    icon: ContactsIcon,
    color: '#07c160',
    title: '手机联系人',
    subtitle: '添加通讯录中的朋友',
    feature: 'add_friend_phone_contacts',
    open: () => nav.open('phone-contacts'),
  },
];

/** Shown whatever its feature says. */
const myQr: Way = {
  icon: QrIcon,
  color: '#fa9d3b',
  title: '我的二维码',
  subtitle: '分享名片二维码，让朋友扫码添加',
  feature: 'me_qr',
  open: () => nav.open('my-qr'),
};

export default function AddFriendPage() {
  // The returned state is unused. The subscription redraws the page when a flag changes, since
  // `visible` below reads the store directly.
  useStore(featureFlags, (state) => state);
  const shown = [...ways.filter(({ feature }) => featureFlags.visible(feature)), myQr];
  return (
    <Page title="添加朋友">
      <SearchBox onTap={() => void nav.open('account-search')} />
      <div className={css.ways}>
        <VemoCellGroup margin="0">
          {shown.map((way) => (
            <WayRow key={way.feature} way={way} />
          ))}
        </VemoCellGroup>
      </div>
    </Page>
  );
}

function WayRow({ way: { icon: Icon, color, title, subtitle, feature, open } }: { way: Way }) {
  const tap = () => {
    // `allow` has a say only while the feature is visible. The QR row stays listed when its flag
    // is hidden, and then the tap opens the page without asking `allow`.
    if (!featureFlags.visible(feature) || featureFlags.allow(feature)) void open();
  };
  return (
    <button type="button" className={css.way} onClick={tap}>
      <span className={css.icon} style={{ '--icon-color': color } as CSSProperties}>
        <Icon size={26} />
      </span>
      <span className={css.text}>
        {title}
        <FeatureUpdateDot featureKey={feature} />
        <small>{subtitle}</small>
      </span>
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
