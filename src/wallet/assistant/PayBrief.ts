import { debugLog, intOf, lineOf, Store, yuan } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import { type LedgerEntry, timeOf, type WalletLedgerCache } from '../ledger/WalletLedgerCache';

/** One line about the newest movement of money. */
export class BrentoPayBrief {
  constructor(
    readonly text = '交易通知、账单服务',
    /** As the service wrote it; empty while there was no movement. */
    readonly time = '',
  ) {}

  static of(entry: LedgerEntry | undefined): BrentoPayBrief {
    if (!entry) return new BrentoPayBrief();
    const fen = intOf(entry.delta_fen);
    const amount = yuan(Math.abs(fen));
    const words = lineOf(entry.title ?? entry.remark).trim() || '交易通知';
    const text = fen < 0 ? `已支付${amount}` : fen > 0 ? `已到账${amount}` : words;
    return new BrentoPayBrief(text, timeOf(entry).trim());
  }
}

/** The pay assistant's line in the conversation list: from the device at once, then from the service. */
export class PayBriefStore extends Store<{ brief: BrentoPayBrief }> {
  constructor(
    private readonly cache: WalletLedgerCache,
    private readonly api: Pick<ImApiService, 'walletLedger'>,
  ) {
    super({ brief: new BrentoPayBrief() });
  }

  async load(): Promise<void> {
    const epoch = sessionEpoch();
    this.showCached();
    await this.cache
      .ensureCurrentUserLoaded()
      .catch((error) => debugLog('[wallet]', 'the ledger cache failed:', error));
    if (epoch !== sessionEpoch()) return;
    this.showCached();
    try {
      const entries = await this.api.walletLedger(100);
      if (epoch !== sessionEpoch()) return;
      this.update({ brief: BrentoPayBrief.of(entries[0]) });
      await this.cache.save(entries);
    } catch (error) {
      debugLog('[wallet]', 'the newest bill failed:', error);
    }
  }

  clear(): void {
    this.update({ brief: new BrentoPayBrief() });
  }

  private showCached(): void {
    this.update({ brief: BrentoPayBrief.of(this.cache.latestSync()) });
  }
}
