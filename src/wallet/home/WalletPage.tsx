import { longToastMs, plainYuan, usePageState, useStore } from '@/base';
import { walletUiPrefs } from '@/money';
import { nav, useReturn } from '@/nav';
import { imApi } from '@/service';
import { featureFlags } from '@/session';
import {
  AppBarButton,
  ChevronRightIcon,
  EyeIcon,
  EyeOffIcon,
  LoadState,
  Page,
  QrIcon,
  Spinner,
  VemoCellGroup,
  VemoPullRefresh,
  VemoToast,
} from '@/ui';
import { useLinkReturn } from './useLinkReturn';
import { Wallet } from './Wallet';
import css from './WalletPage.module.css';
import { walletBalance } from './walletBalance';

export default function WalletPage() {
  const wallet = usePageState(
    () =>
      new Wallet({
        api: { walletBalance, identityInfo: imApi.identityInfo },
        prefs: walletUiPrefs,
        features: featureFlags,
        toast: (message) => VemoToast.show(message, longToastMs),
        watchTop: () => nav.watchTop(),
        openRecharge: () => nav.open('wallet-recharge'),
        openWithdraw: (balanceFen) => nav.open('wallet-withdraw', { balanceFen }),
        openRealName: () => nav.open('real-name-auth'),
      }),
  );
  useReturn(() => void wallet.load({ isQuiet: true }));
  useLinkReturn(() => wallet.state.balanceFen === undefined && void wallet.load({ isQuiet: true }));
  const { isLoading, showsBills } = useStore(wallet, (state) => state);
  return (
    <Page
      title="钱包"
      actions={showsBills && <AppBarButton onClick={() => void nav.open('wallet-bills')}>账单</AppBarButton>}
      bodyClassName={css.body}
    >
      {isLoading ? (
        <LoadState />
      ) : (
        <VemoPullRefresh onRefresh={() => wallet.load()}>
          <BalanceCard wallet={wallet} />
          <VemoCellGroup margin="12px 0 0">
            <button type="button" className={css.tile} onClick={() => void nav.open('receive-code')}>
              <span className={css.qr}>
                <QrIcon size={20} />
              </span>
              个人收付款
              <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
            </button>
          </VemoCellGroup>
        </VemoPullRefresh>
      )}
    </Page>
  );
}

function BalanceCard({ wallet }: { wallet: Wallet }) {
  const { balanceFen, isHidden, isChecking } = useStore(wallet, (state) => state);
  const hasRecharge = useStore(featureFlags, () => featureFlags.visible('wallet_recharge'));
  const hasWithdraw = useStore(featureFlags, () => featureFlags.visible('wallet_withdraw'));
  const balance = isHidden ? '****' : balanceFen === undefined ? '--' : plainYuan(balanceFen);
  const Eye = isHidden ? EyeOffIcon : EyeIcon;
  return (
    <section className={css.card}>
      <div className={css.label}>
        零钱
        <button type="button" aria-label={isHidden ? '显示余额' : '隐藏余额'} onClick={wallet.toggleHidden}>
          <Eye size={22} />
        </button>
      </div>
      <p className={css.balance} style={{ '--length': balance.length } as object} data-testid="balance">
        <span>¥</span>
        {balance}
      </p>
      {(hasRecharge || hasWithdraw) && (
        <div className={css.buttons}>
          {hasRecharge && (
            <button type="button" onClick={() => void wallet.recharge()}>
              充值
            </button>
          )}
          {hasWithdraw && (
            <button type="button" className={css.outlined} onClick={() => void wallet.withdraw()}>
              {isChecking ? <Spinner className={css.ring} size={18} color="#ffffff" /> : '提现'}
            </button>
          )}
        </div>
      )}
    </section>
  );
}
