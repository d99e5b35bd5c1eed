import { errorText, intOf, intOrNone, type JsonMap, LatestAnswer } from '@/base';
import type { ImApiService } from '@/service';
import type { FeatureFlags } from '@/session';
import { LoadingState } from '@/ui';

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
  private readonly balances = new LatestAnswer();

  constructor(private readonly parts: WalletParts) {
    super({ balanceFen: undefined, isLoading: true, isHidden: false, isChecking: false, showsBills: true });
  }

  load = (options?: { isQuiet: boolean }): Promise<boolean> =>
    this.loadWith(async () => {
      const { prefs, features } = this.parts;
      await this.askForBalance();
      const isWanted = await prefs.getBool('wallet_show_ledger', true);
      return { showsBills: isWanted && features.visible('wallet_bills') };
    }, options);

  toggleHidden = (): void => this.update({ isHidden: !this.state.isHidden });

  async recharge(): Promise<void> {
    if (this.allows('wallet_recharge')) await this.moveMoney(this.parts.openRecharge);
  }

  async withdraw(): Promise<void> {
    const { api, toast, watchTop, openRealName, openWithdraw } = this.parts;
    if (this.state.isChecking || !this.allows('wallet_withdraw')) return;
    if (this.state.balanceFen === 0) return toast('余额不足');
    const isStillWanted = watchTop();
    let identity: JsonMap;
    this.update({ isChecking: true });
    try {
      // Money may have come or gone since the balance was shown.
      [identity] = await Promise.all([api.identityInfo(), this.askForBalance()]);
    } catch (error) {
      if (isStillWanted()) toast(errorText(error));
      return;
    } finally {
      this.update({ isChecking: false });
    }
    if (!isStillWanted()) return;
    const { balanceFen = 0 } = this.state;
    if (balanceFen <= 0) return toast('余额不足');
    if (identity.real_name_verified === true || intOf(identity.auth_status) === 2)
      return this.moveMoney(() => openWithdraw(balanceFen));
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

  private async askForBalance(): Promise<void> {
    const question = this.balances.ask();
    this.take(question, await this.parts.api.walletBalance());
  }

  /** The page that it opens tells the balance as of then: what was asked for before is older, and what follows newer. */
  private async moveMoney(open: () => Promise<JsonMap | undefined>): Promise<void> {
    const question = this.balances.ask();
    this.take(question, intOrNone((await open())?.balance_fen));
  }

  private take(question: number, balanceFen: number | undefined): void {
    if (balanceFen !== undefined && this.balances.take(question)) this.update({ balanceFen });
  }
}
