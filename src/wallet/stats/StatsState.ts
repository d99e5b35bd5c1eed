/*
 * Keeps the ledger entries behind the statistics together with the chosen tab, flow and period.
 * Entries given at the start are shown at once and refreshed quietly on entering, while an empty
 * start makes the first load a visible one. The setters change only the choice; sums are left to
 * the reader of the state.
 */
import { errorText, PageState } from '@/base';
import type { ImApiService } from '@/service';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import type { Flow, Period } from './stats';

interface Stats extends Required<Period> {
  entries: readonly LedgerEntry[];
  isLoading: boolean;
  error: string;
  tab: 'month' | 'year';
  flow: Flow;
}

/** Everything is worked out from the newest entries, which the opener may have at hand. */
export class StatsState extends PageState<Stats> {
  constructor(
    private readonly api: Pick<ImApiService, 'walletLedger'>,
    entries: readonly LedgerEntry[],
    today = new Date(),
  ) {
    super({
      entries,
      isLoading: entries.length === 0,
      error: '',
      tab: 'month',
      flow: 'expense',
      year: today.getFullYear(),
      month: today.getMonth() + 1,
    });
  }

  override enter(): void {
    super.enter();
    void this.load({ silent: this.state.entries.length > 0 });
  }

  async load({ silent = false } = {}): Promise<void> {
    if (!silent) this.update({ isLoading: true, error: '' });
    try {
      const entries = await this.api.walletLedger(200);
      // An answer is dropped once the page is no longer shown.
      if (this.isShown) this.update({ entries, isLoading: false, error: '' });
    } catch (error) {
      // With entries at hand a failed quiet refresh goes untold, but an empty list must not pass
      // for an empty ledger.
      const isQuiet = silent && this.state.entries.length > 0;
      if (this.isShown) this.update({ isLoading: false, ...(!isQuiet && { error: errorText(error) }) });
    }
  }

  setTab = (tab: Stats['tab']): void => this.update({ tab });
  setFlow = (flow: Flow): void => this.update({ flow });
  setPeriod = (period: Period): void => this.update(period);
}
