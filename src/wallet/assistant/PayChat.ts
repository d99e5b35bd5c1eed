import { debugLog, errorText, PageState } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import type { LedgerEntry, WalletLedgerCache } from '../ledger/WalletLedgerCache';
import { oldestFirst } from './payCard';

interface PayChatParts {
  cache: Pick<WalletLedgerCache, 'loadSync' | 'ensureCurrentUserLoaded' | 'save'>;
  api: Pick<ImApiService, 'walletLedger'>;
  toast: (message: string) => void;
}

interface PayChatView {
  entries: readonly LedgerEntry[];
  /** Nothing can be shown yet. */
  isLoading: boolean;
  /** Newer entries are awaited behind those shown. */
  isRefreshing: boolean;
}

/** The newest movements of money, from the device at once and then from the service. */
export class PayChat extends PageState<PayChatView> {
  constructor(private readonly parts: PayChatParts) {
    super({ entries: [], isLoading: true, isRefreshing: false });
  }

  override enter(): void {
    super.enter();
    void this.open();
  }

  private async open(): Promise<void> {
    const { cache } = this.parts;
    this.showCached();
    if (this.state.entries.length === 0) {
      await cache
        .ensureCurrentUserLoaded()
        .catch((error) => debugLog('[wallet]', 'the ledger cache failed:', error));
      if (!this.isShown) return;
      this.showCached();
    }
    await this.load();
  }

  load = async (): Promise<void> => {
    const epoch = sessionEpoch();
    const { cache, api, toast } = this.parts;
    this.update(this.state.entries.length > 0 ? { isRefreshing: true } : { isLoading: true });
    try {
      const entries = oldestFirst(await api.walletLedger(100));
      if (!this.isShown || epoch !== sessionEpoch()) return;
      this.update({ entries });
      cache.save(entries).catch((error) => debugLog('[wallet]', 'the ledger was not kept:', error));
    } catch (error) {
      if (this.isShown && this.state.entries.length === 0) toast(errorText(error));
    } finally {
      this.update({ isLoading: false, isRefreshing: false });
    }
  };

  private showCached(): void {
    const entries = oldestFirst(this.parts.cache.loadSync());
    if (entries.length > 0) this.update({ entries, isLoading: false });
  }
}
