import { debugLog, intOf, isMap, LatestAnswer, lineOf, Store, Timer, textOf, yuan } from '@/base';
import { ChatMessage, type ImApiService } from '@/service';
import { type Packet, Refresher, type RefresherParts, sessionEpoch } from '@/session';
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
 * from the service. They are asked for again when money has moved, or when that has failed.
 */
export class PayBriefStore extends Store<{ brief: BrentoPayBrief }> {
  private readonly quiet: Timer;
  private readonly refresher: Refresher;
  private readonly answers = new LatestAnswer();

  constructor(
    private readonly cache: WalletLedgerCache,
    private readonly api: Pick<ImApiService, 'walletLedger'>,
    private readonly viewerUid: () => number,
    parts: RefresherParts,
  ) {
    super({ brief: new BrentoPayBrief() });
    this.quiet = new Timer(parts.clock);
    this.refresher = new Refresher('newest bill', parts, () => {
      this.quiet.cancel();
      return this.refresh();
    });
  }

  async load(): Promise<void> {
    const epoch = sessionEpoch();
    this.showCached();
    await this.cache
      .ensureCurrentUserLoaded()
      .catch((error) => debugLog('[wallet]', 'the ledger cache failed:', error));
    if (epoch !== sessionEpoch()) return;
    this.showCached();
    await this.refresher.refresh();
  }

  /** Fails without an answer from the service. */
  async refresh(): Promise<void> {
    const epoch = sessionEpoch();
    const question = this.answers.ask();
    const entries = await this.api.walletLedger(100);
    if (epoch !== sessionEpoch() || !this.answers.take(question)) return;
    this.cache.save(entries).catch((error) => debugLog('[wallet]', 'the ledger was not kept:', error));
    this.update({ brief: BrentoPayBrief.of(entries[0]) });
  }

  /** Money has moved: asks two seconds after the last such news, or when the home is seen again. */
  refreshSoon(): void {
    this.quiet.start(quietMs, () => void this.load());
  }

  /** Asks at once for what it would ask for later, or has asked for in vain. */
  catchUp(): void {
    if (this.quiet.isRunning || this.refresher.hasFailed) void this.load();
  }

  /** A balance that the newest entry didn't leave tells of others. */
  hearBalance(fen: number): void {
    if (fen !== intOf(this.cache.latestSync()?.balance_after)) this.refreshSoon();
  }

  readonly onPacket = ({ type, data }: Packet): void => {
    if (!isMap(data) || !['red_packet', 'transfer'].includes(textOf(data.msg_type))) return;
    if (this.hasMovedMoney(textOf(type), ChatMessage.fromJson(data))) this.refreshSoon();
  };

  clear(): void {
    this.quiet.cancel();
    this.refresher.startOver();
    this.update({ brief: new BrentoPayBrief() });
  }

  /** Money moves when it is sent, on whichever device, and when a side of it takes it or gets it back. */
  private hasMovedMoney(type: string, message: ChatMessage): boolean {
    const isOwn = message.fromUid === this.viewerUid();
    if (type !== 'chat.message_update') return isOwn;
    if (message.isTransfer || (isOwn && message.moneyStatus !== 'pending')) return true;
    // A group's red packet has news whenever anybody takes a share.
    const id = textOf(message.content.packet_id);
    const isOwnShare = (entry: LedgerEntry) => textOf(entry.biz_id) === id && intOf(entry.delta_fen) > 0;
    return message.hasClaimed(this.viewerUid()) && !this.cache.loadSync().some(isOwnShare);
  }

  private showCached(): void {
    this.update({ brief: BrentoPayBrief.of(this.cache.latestSync()) });
  }
}
