import { debugLog, errorText, PageState } from '@/base';
import type { LedgerEntry, WalletLedgerCache } from '../ledger/WalletLedgerCache';
import type { PayBriefStore } from './PayBrief';
import { oldestFirst } from './payCard';

interface PayChatParts {
  cache: Pick<WalletLedgerCache, 'loadSync' | 'ensureCurrentUserLoaded'>;
  /** Keeps the cache up to date, and tells of it. */
  briefs: Pick<PayBriefStore, 'refresh' | 'subscribe'>;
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
  private stopFollowing = (): void => {};

  constructor(private readonly parts: PayChatParts) {
    super({ entries: [], isLoading: true, isRefreshing: false });
  }

  override enter(): void {
    super.enter();
    this.stopFollowing = this.parts.briefs.subscribe(() => this.showCached());
    void this.open();
  }

  override leave(): void {
    super.leave();
    this.stopFollowing();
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
    const { briefs, toast } = this.parts;
    this.update(this.state.entries.length > 0 ? { isRefreshing: true } : { isLoading: true });
    try {
      await briefs.refresh();
    } catch (error) {
      if (this.isShown && this.state.entries.length === 0) toast(errorText(error));
    } finally {
      this.update({ isLoading: false, isRefreshing: false });
    }
  };

  private showCached(): void {
    const entries = oldestFirst(this.parts.cache.loadSync());
    this.update({ entries, ...(entries.length > 0 && { isLoading: false }) });
  }
}
