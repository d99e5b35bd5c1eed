/*
 * Draws the list of wallet services, with the balance beside the first of them. ServiceHub holds
 * the balance, which is asked for again after a visit to the wallet, the bank cards or the
 * real-name page. Tile asks the feature flags twice, once to show itself and once when tapped.
 */
import { usePageState, useStore, yuan } from '@/base';
import { nav } from '@/nav';
import { featureFlags } from '@/session';
import {
  BankCardIcon,
  CardIcon,
  ChevronRightIcon,
  HeadsetIcon,
  type IconView,
  Page,
  SettingsIcon,
  VemoCellGroup,
  WalletIcon,
} from '@/ui';
import { ServiceHub } from './ServiceHub';
import css from './ServiceHubPage.module.css';
import { useLinkReturn } from './useLinkReturn';
import { walletBalance } from './walletBalance';

/** The wallet's services in one list. */
export default function ServiceHubPage() {
  const hub = usePageState(() => new ServiceHub({ walletBalance }));
  // Asks again only while no balance is known.
  useLinkReturn(() => hub.state.balanceFen === undefined && void hub.loadBalance());
  const { balanceFen, isLoading } = useStore(hub, (state) => state);
  // A known balance stays in view during a reload, and zero is shown as an amount. The dots appear
  // only while the first answer is awaited; after a failure the text is empty and Tile leaves it
  // out.
  const balance = balanceFen !== undefined ? yuan(balanceFen) : isLoading ? '…' : '';
  // The balance is loaded once nav.open has settled, since money may have moved in the meantime.
  // The tiles for settings and the service centre call nav.open directly and cause no reload.
  const open = async (route: 'wallet' | 'bank-cards' | 'real-name-auth') => {
    await nav.open(route);
    await hub.loadBalance();
  };
  return (
    <Page title="服务">
      <VemoCellGroup margin="12px 0 0">
        <Tile
          icon={WalletIcon}
          color="#fa9d3b"
          title="零钱"
          trailing={balance}
          onTap={() => void open('wallet')}
        />
        <Tile
          feature="wallet_bank_cards"
          icon={BankCardIcon}
          color="#3b7cf0"
          title="银行卡"
          onTap={() => void open('bank-cards')}
        />
        <Tile
          feature="wallet_real_name"
          icon={CardIcon}
          color="#07c160"
          title="实名认证"
          onTap={() => void open('real-name-auth')}
        />
        <Tile
          feature="wallet_pay_settings"
          icon={SettingsIcon}
          color="#5b6b92"
          title="支付设置"
          onTap={() => void nav.open('pay-settings')}
        />
        <Tile
          icon={HeadsetIcon}
          color="#12a5a5"
          title="客服中心"
          onTap={() => void nav.open('service-center')}
        />
      </VemoCellGroup>
    </Page>
  );
}

interface TileProps {
  icon: IconView;
  color: string;
  title: string;
  trailing?: string;
  /** The switch that can hide the tile, or refuse its taps with a word of its own. */
  feature?: string;
  onTap: () => void;
}

function Tile({ icon: Icon, color, title, trailing, feature, onTap }: TileProps) {
  // The hook must run before the early return, so that the tile can come back when the flags
  // change. A tile without a feature is always visible and takes every tap.
  const isVisible = useStore(featureFlags, () => !feature || featureFlags.visible(feature));
  if (!isVisible) return null;
  return (
    <button
      type="button"
      className={css.tile}
      onClick={() => (!feature || featureFlags.allow(feature)) && onTap()}
    >
      <Icon size={24} color={color} />
      <span>{title}</span>
      {trailing && <small>{trailing}</small>}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
