import type { ImApiService } from '@/service';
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

export class BillsState extends LoadingState<Bills> {
  constructor(private readonly api: Pick<ImApiService, 'walletLedger'>) {
    super({ entries: [], isLoading: true, hasFailed: false, filter: 'all', query: '' });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  load = async (): Promise<void> => {
    const isLoaded = await this.loadWith(async () => ({ entries: await this.api.walletLedger(200) }));
    this.update({ hasFailed: !isLoaded });
  };

  setFilter = (filter: BillFilter): void => this.update({ filter });
  search = (query: string): void => this.update({ query });
}
