import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import { LoadingState } from '../LoadingState';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import type { BillFilter } from './bills';

interface Bills {
  /** In the service's order, newest first. */
  entries: readonly LedgerEntry[];
  isLoading: boolean;
  /** Whether the newest entries are not known. */
  hasFailed: boolean;
  filter: BillFilter;
  query: string;
}

/** What the page showed last, so that it opens with it again. */
let known: { epoch: number; entries: readonly LedgerEntry[] } | undefined;

export class BillsState extends LoadingState<Bills> {
  constructor(private readonly api: Pick<ImApiService, 'walletLedger'>) {
    const entries = known?.epoch === sessionEpoch() ? known.entries : [];
    super({ entries, isLoading: true, hasFailed: false, filter: 'all', query: '' });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  load = (options?: { isQuiet: boolean }): Promise<boolean> => {
    const epoch = sessionEpoch();
    return this.loadWith(async () => {
      const entries = await this.api.walletLedger(200);
      known = { epoch, entries };
      return { entries };
    }, options);
  };

  setFilter = (filter: BillFilter): void => this.update({ filter });
  search = (query: string): void => this.update({ query });
}
