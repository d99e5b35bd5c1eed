import { type Clock, debugLog, intOf, isMap, LatestAnswer, lineOf, Store, Timer, textOf, yuan } from '@/base';
import { ChatMessage, type ImApiService } from '@/service';
import { type Packet, sessionEpoch } from '@/session';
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

const quietMs = 2000;

/**
 * The pay assistant's line in the conversation list, and the newest entries behind it: from the device at once, then
 * from the service. They are asked for again when money has moved, and not otherwise.
 */
export class PayBriefStore extends Store<{ brief: BrentoPayBrief }> {
  private readonly quiet: Timer;
  private isOutdated = false;
  private readonly answers = new LatestAnswer();

  constructor(
    private readonly cache: WalletLedgerCache,
    private readonly api: Pick<ImApiService, 'walletLedger'>,
    private readonly viewerUid: () => number,
    clock: Clock,
  ) {
    super({ brief: new BrentoPayBrief() });
    this.quiet = new Timer(clock);
  }

  async load(): Promise<void> {
    const epoch = sessionEpoch();
    this.showCached();
    await this.cache
      .ensureCurrentUserLoaded()
      .catch((error) => debugLog('[wallet]', 'the ledger cache failed:', error));
    if (epoch !== sessionEpoch()) return;
    this.showCached();
    await this.refresh().catch((error) => debugLog('[wallet]', 'the newest bill failed:', error));
  }

  /** Fails without an answer from the service. */
  async refresh(): Promise<void> {
    this.quiet.cancel();
    const epoch = sessionEpoch();
    const question = this.answers.ask();
    const entries = await this.api.walletLedger(100);
    if (epoch !== sessionEpoch() || !this.answers.take(question)) return;
    this.isOutdated = this.quiet.isRunning;
    const isKept = this.cache.save(entries);
    this.update({ brief: BrentoPayBrief.of(entries[0]) });
    await isKept.catch((error) => debugLog('[wallet]', 'the ledger was not kept:', error));
  }

  /** Money has moved: asks two seconds after the last such news, or when the home is seen again. */
  refreshSoon(): void {
    this.isOutdated = true;
    this.quiet.start(quietMs, () => void this.load());
  }

  catchUp(): void {
    if (this.isOutdated) void this.load();
  }

  /** A balance that the newest entry didn't leave tells of others. */
  hearBalance(fen: number): void {
    if (fen !== intOf(this.cache.latestSync()?.balance_after)) this.refreshSoon();
  }

  /** Money moves when it is sent, on whichever device, and when a side of it takes it or gets it back. */
  readonly onPacket = ({ type, data }: Packet): void => {
    if (!isMap(data) || !['red_packet', 'transfer'].includes(textOf(data.msg_type))) return;
    const message = ChatMessage.fromJson(data);
    const uid = this.viewerUid();
    const isAnswered = type === 'chat.message_update' && (message.isTransfer || message.hasClaimed(uid));
    if (message.fromUid === uid || isAnswered) this.refreshSoon();
  };

  clear(): void {
    this.quiet.cancel();
    this.isOutdated = false;
    this.update({ brief: new BrentoPayBrief() });
  }

  private showCached(): void {
    this.update({ brief: BrentoPayBrief.of(this.cache.latestSync()) });
  }
}
