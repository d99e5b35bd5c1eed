import { errorText, intOf, intOrNone, type JsonMap } from '@/base';
import type { ImApiService } from '@/service';
import type { FeatureFlags } from '@/session';
import { LoadingState } from '../LoadingState';

interface WalletParts {
  api: Pick<ImApiService, 'walletBalance' | 'identityInfo'>;
  prefs: { getBool: (key: string, def?: boolean) => Promise<boolean> };
  features: Pick<FeatureFlags, 'visible' | 'enabled' | 'tip' | 'markRedDotSeen'>;
  toast: (message: string) => void;
  /** Tells later whether nothing was opened or closed meanwhile. */
  watchTop: () => () => boolean;
  openRecharge: () => Promise<JsonMap | undefined>;
  openWithdraw: (balanceFen: number) => Promise<JsonMap | undefined>;
  openRealName: () => Promise<unknown>;
}

interface WalletView {
  /** Undefined until the service has told it: no answer is no empty purse. */
  balanceFen: number | undefined;
  isLoading: boolean;
  isHidden: boolean;
  /** From the tap until it is known whether the user may withdraw. */
  isChecking: boolean;
  showsBills: boolean;
}

/** The balance, and the ways in and out. */
export class Wallet extends LoadingState<WalletView> {
  constructor(private readonly parts: WalletParts) {
    super({ balanceFen: undefined, isLoading: true, isHidden: false, isChecking: false, showsBills: true });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  load = (options?: { isQuiet: boolean }): Promise<boolean> =>
    this.loadWith(async () => {
      const { api, prefs, features } = this.parts;
      const balanceFen = await api.walletBalance();
      const isWanted = await prefs.getBool('wallet_show_ledger', true);
      return { balanceFen, showsBills: isWanted && features.visible('wallet_bills') };
    }, options);

  toggleHidden = (): void => this.update({ isHidden: !this.state.isHidden });

  async recharge(): Promise<void> {
    if (this.allows('wallet_recharge')) this.take(await this.parts.openRecharge());
  }

  async withdraw(): Promise<void> {
    const { api, toast, watchTop, openRealName, openWithdraw } = this.parts;
    if (this.state.isChecking || !this.allows('wallet_withdraw')) return;
    if (this.state.balanceFen === 0) return toast('余额不足');
    const isStillWanted = watchTop();
    let balanceFen: number;
    let identity: JsonMap;
    this.update({ isChecking: true });
    try {
      // Money may have come or gone since the balance was shown.
      [balanceFen, identity] = await Promise.all([api.walletBalance(), api.identityInfo()]);
      this.update({ balanceFen });
    } catch (error) {
      if (isStillWanted()) toast(errorText(error));
      return;
    } finally {
      this.update({ isChecking: false });
    }
    if (!isStillWanted()) return;
    if (balanceFen <= 0) return toast('余额不足');
    if (identity.real_name_verified === true || intOf(identity.auth_status) === 2)
      return this.take(await openWithdraw(balanceFen));
    toast('请先完成实名认证后再提现');
    await openRealName();
  }

  private allows(key: string): boolean {
    const { features, toast } = this.parts;
    if (!features.visible(key)) return false;
    if (!features.enabled(key)) {
      toast(features.tip(key));
      return false;
    }
    void features.markRedDotSeen(key);
    return true;
  }

  private take(answer: JsonMap | undefined): void {
    const balanceFen = intOrNone(answer?.balance_fen);
    if (balanceFen !== undefined && this.isShown) this.update({ balanceFen });
  }
}
