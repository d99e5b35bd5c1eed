import { LatestAnswer } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import { LoadingState } from '@/ui';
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

/** What was known last, so that the page opens with it again. An answer may come after its page has gone. */
let known: { epoch: number; entries: readonly LedgerEntry[] } | undefined;
const answers = new LatestAnswer();

export class BillsState extends LoadingState<Bills> {
  constructor(private readonly api: Pick<ImApiService, 'walletLedger'>) {
    const entries = known?.epoch === sessionEpoch() ? known.entries : [];
    super({ entries, isLoading: true, hasFailed: false, filter: 'all', query: '' });
  }

  load = (options?: { isQuiet: boolean }): Promise<boolean> => {
    const epoch = sessionEpoch();
    const question = answers.ask();
    return this.loadWith(async () => {
      const entries = await this.api.walletLedger(200);
      if (answers.take(question)) known = { epoch, entries };
      return { entries };
    }, options);
  };

  setFilter = (filter: BillFilter): void => this.update({ filter });
  search = (query: string): void => this.update({ query });
}
