import type { ChatMessage } from '@/service';
import { byTime, isPending, mergeServerPage, newerCopy, withoutGap } from '@/session';
import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';
import { HistorySource, pageSize } from './HistorySource';
import { MessageFilter } from './MessageFilter';
import { MessageList, maxRows } from './MessageList';
import { withKnownMoney, withMyClaim } from './moneyKnowledge';
import { withFewerReceivers } from './ReadReceipts';

const pagesToSearch = 12;

interface FeedHost {
  /** A function that tells whether the chat is still open, in the same session. */
  guard(): () => boolean;
  /** Something that the screen shows has changed. */
  changed(): void;
  /** Messages of the service have joined the list. */
  shown(messages: readonly ChatMessage[]): void;
  /** The list says all there is to say, even if that is nothing. */
  ready(): void;
  /** Done when older messages may come in. */
  rest(): Promise<void>;
}

/**
 * The messages of one chat: a stretch of the history without holes, which usually ends with the newest message.
 * It opens from the device, and the service's pages correct and extend it.
 */
export class MessageFeed {
  readonly list = new MessageList();
  readonly filter: MessageFilter;
  readonly history: HistorySource;
  hasMore = true;
  hasNewer = false;
  loadingMore = false;
  /** The service has told which message is the newest, and the list goes on to it. */
  isJoined = false;
  /** Whether the screen follows the newest message. A list that is read further up loses no row under the reader. */
  isFollowing = true;
  /** Whether messages that others have recalled leave a line. */
  showsRecalls = true;

  /** Rows that came one by one since the link came up: messages may be missing before them. */
  private afterGap = new Set<string>();
  private newestAsked = 0;
  private olderPage: Promise<void> | undefined;
  /** The last older page that was asked for never came. */
  private isOlderLost = false;
  private loadingNewer = false;
  /** The oldest message that the service gave, which may be one that isn't shown. */
  private top: ChatMessage | undefined;
  private withoutRecalls: { of: readonly ChatMessage[]; rows: readonly ChatMessage[] } | undefined;

  constructor(
    private readonly parts: ChatParts,
    private readonly chat: ChatIdentity,
    private readonly host: FeedHost,
  ) {
    this.filter = new MessageFilter(chat.myUid, (id) => parts.outbox.withdrawn.find(id) !== undefined);
    this.history = new HistorySource(parts, chat);
  }

  /** The list as the user sees it. What it hides stays in it, or older copies of those messages would come back. */
  get rows(): readonly ChatMessage[] {
    const { rows } = this.list;
    if (this.showsRecalls) return rows;
    if (this.withoutRecalls?.of !== rows) {
      const { myUid } = this.chat;
      this.withoutRecalls = { of: rows, rows: rows.filter((row) => !row.isRecallOfOthers(myUid)) };
    }
    return this.withoutRecalls.rows;
  }

  /** Shows again what the user wrote here before and the service hasn't confirmed. */
  restorePending(): void {
    const waiting = this.parts.outbox.messagesOf(this.chat.conversationId);
    this.list.restore(waiting.filter(this.filter.shows));
  }

  /** Fills an empty list from the device's memory. */
  fill(): void {
    const { messages } = this.parts;
    const { conversationId } = this.chat;
    if (this.list.confirmed.length > 0) return;
    this.list.unite(this.readable(messages.loadSync(conversationId)));
    this.afterGap = new Set(messages.idsAfterGap(conversationId));
  }

  /** Asks for the newest page in two ways; whichever answers is welcome. */
  refresh(): void {
    const isCurrent = this.host.guard();
    const number = ++this.newestAsked;
    this.isJoined = false;
    for (const answer of [this.history.newestByHttp(), this.history.newestBySocket()]) {
      void answer.then((page) => {
        if (!isCurrent()) return;
        if (page) this.takeNewest(page, number === this.newestAsked);
      });
    }
  }

  /** Who asks while a page is on its way, or held back, waits for that one. */
  loadMore(): Promise<void> {
    this.olderPage ??= this.loadOlder().finally(() => {
      this.olderPage = undefined;
    });
    return this.olderPage;
  }

  /** The link is back: an older page may have been lost with it, and a list at its end doesn't ask for it by itself. */
  async askAgain(): Promise<void> {
    const isCurrent = this.host.guard();
    await this.olderPage;
    if (isCurrent() && this.isOlderLost) await this.loadMore();
  }

  /** Loads older pages until the list holds what is looked for, or has grown by many without it. */
  async loadBack(isEnough: () => boolean): Promise<void> {
    const isCurrent = this.host.guard();
    for (let pages = 0; pages < pagesToSearch && this.hasMore && !isEnough(); pages++) {
      const count = this.list.confirmed.length;
      await this.loadMore();
      if (!isCurrent() || this.list.confirmed.length === count) return;
    }
  }

  /** Goes on towards the newest message from an older stretch. */
  async loadNewer(): Promise<void> {
    let last = this.list.confirmed.at(-1);
    if (!this.hasNewer || this.loadingNewer || !last) return;
    const isCurrent = this.host.guard();
    const end = last;
    this.loadingNewer = true;
    while (this.hasNewer && this.list.confirmed.at(-1) === end) {
      const from: ChatMessage = last;
      const page = await this.history.around(from.msgId);
      if (!isCurrent()) return;
      if (!page || !this.hasNewer || this.list.confirmed.at(-1)?.msgId !== end.msgId) break;
      const newer = page.filter((message) => byTime(message, from) > 0);
      last = newer.at(-1) ?? last;
      this.hasNewer = newer.length > 0;
      this.unite(newer);
      if (this.list.cap()) this.forgetTop();
    }
    this.loadingNewer = false;
    if (!this.hasNewer) this.refresh();
    this.host.changed();
  }

  /** Leaves an older stretch for the newest messages. */
  showNewest(): void {
    if (!this.hasNewer) return;
    this.hasNewer = false;
    this.list.reset([]);
    this.forgetTop();
    this.fill();
    this.refresh();
    this.host.changed();
  }

  async locate(msgId: string): Promise<boolean> {
    const isFound = () => this.list.findById(msgId) !== undefined;
    if (isFound()) return true;
    const isCurrent = this.host.guard();
    const page = await this.history.around(msgId);
    if (!isCurrent()) return false;
    if (page && !isFound() && this.readable(page).some((message) => message.msgId === msgId)) {
      // A page that doesn't touch the list would leave a hole, so it stands alone.
      if (!this.touches(page)) {
        this.list.reset([]);
        this.afterGap.clear();
        this.hasNewer = true;
      }
      this.unite(page);
      this.forgetTop();
      this.host.ready();
      this.host.changed();
    }
    await this.loadBack(isFound);
    if (!isCurrent()) return false;
    if (isFound()) this.isFollowing = false;
    return isFound();
  }

  /**
   * Takes in a single message. Gives the row that stands for it now, or nothing when it isn't shown; a message
   * from beyond the stretch would leave a hole.
   */
  put(message: ChatMessage): ChatMessage | undefined {
    const { myUid } = this.chat;
    const row = this.list.find(message);
    if (row) {
      if (row.isRecalled && !message.isRecalled) return undefined;
      const next = withKnownMoney(newerCopy(row, message), row, myUid);
      if (isPending(row)) this.noteAfterGap(next);
      this.list.replace(row, next);
      return this.list.find(next);
    }
    const oldest = this.list.confirmed[0];
    const newest = this.list.confirmed.at(-1);
    if (this.hasMore && oldest && byTime(message, oldest) < 0) return undefined;
    if (this.hasNewer && newest && byTime(message, newest) > 0) return undefined;
    const next = withMyClaim(message, myUid);
    this.list.insert(next);
    this.noteAfterGap(next);
    if (this.isFollowing && this.list.cap()) this.forgetTop();
    return next;
  }

  /** Drops what the filter no longer lets through. */
  refilter(): void {
    const wasCleared = this.list.confirmed.some((message) => this.filter.isCleared(message));
    this.list.filter(this.filter.shows);
    if (wasCleared && !this.hasNewer) this.hasMore = false;
  }

  clear(): void {
    this.list.filter(() => false);
    this.hasMore = false;
    this.hasNewer = false;
  }

  private takeNewest(page: readonly ChatMessage[], isLatest: boolean): void {
    const { messages } = this.parts;
    const { conversationId } = this.chat;
    const { confirmed } = this.list;
    const isWhole = page.length < pageSize;
    if (!isWhole && confirmed.length > 0 && !this.touches(page) && (this.hasNewer || !this.isFollowing)) {
      // The user reads further up: the list stays, and the newest messages wait on the device.
      this.list.filter((message) => !this.afterGap.has(message.msgId));
      this.hasNewer = true;
      const cached = messages.loadSync(conversationId);
      const kept = withoutGap(cached, messages.idsAfterGap(conversationId), page);
      void messages.save(conversationId, mergeServerPage(kept, this.readable(page)));
    } else {
      const kept = isWhole ? confirmed : withoutGap(confirmed, this.afterGap, page);
      if (kept.length < confirmed.length) {
        this.list.reset(kept);
        this.forgetTop();
      }
      this.hasNewer = false;
      const isChanged = this.unite(page) || kept.length < confirmed.length || this.afterGap.size > 0;
      this.afterGap.clear();
      this.isJoined ||= isLatest;
      this.noteTop(page, isWhole);
      if (this.isFollowing && this.list.cap()) this.forgetTop();
      if (isChanged) void messages.save(conversationId, this.list.confirmed);
    }
    this.host.ready();
    this.host.changed();
  }

  private async loadOlder(): Promise<void> {
    if (!this.hasMore || this.list.confirmed.length === 0) return;
    if (this.list.confirmed.length >= maxRows) {
      this.hasMore = false;
      return this.host.changed();
    }
    const isCurrent = this.host.guard();
    const count = this.list.confirmed.length;
    this.loadingMore = true;
    this.host.changed();
    // Pages of which nothing is shown don't end the history.
    while (this.hasMore && this.list.confirmed.length <= count) {
      const before = this.oldest;
      const page = before && (await this.history.before(before));
      await this.host.rest();
      if (!isCurrent()) return;
      this.isOlderLost = !page;
      if (!page || before.msgId !== this.oldest?.msgId) break;
      this.takeOlder(page);
    }
    this.loadingMore = false;
    this.host.changed();
  }

  private takeOlder(page: readonly ChatMessage[]): void {
    const isNew = page.some((message) => !this.list.findById(message.msgId));
    this.unite(page);
    this.noteTop(page, page.length < pageSize || !isNew);
    const [first] = page;
    if (this.list.confirmed.length >= maxRows || (first && this.filter.isCleared(first)))
      this.hasMore = false;
  }

  private unite(page: readonly ChatMessage[]): boolean {
    const incoming = this.readable(page);
    const isChanged = this.list.unite(incoming);
    for (const message of incoming) {
      const row = this.list.findById(message.msgId);
      if (row && message.fromUid === this.chat.myUid)
        this.list.replace(row, withFewerReceivers(row, message));
    }
    this.host.shown(incoming);
    return isChanged;
  }

  private readable(page: readonly ChatMessage[]): ChatMessage[] {
    return page.filter(this.filter.shows).map((message) => withMyClaim(message, this.chat.myUid));
  }

  /** Whether a page proves that nothing is missing between it and the list. */
  private touches(page: readonly ChatMessage[]): boolean {
    const ids = new Set(page.map(({ msgId }) => msgId));
    return this.list.confirmed.some(({ msgId }) => ids.has(msgId) && !this.afterGap.has(msgId));
  }

  /** Where the next older page ends. */
  private get oldest(): ChatMessage | undefined {
    const first = this.list.confirmed[0];
    return this.top && (!first || byTime(this.top, first) < 0) ? this.top : first;
  }

  private noteTop(page: readonly ChatMessage[], isEnd: boolean): void {
    const [first] = page;
    const { oldest } = this;
    if (isEnd) this.hasMore = false;
    if (first && (!oldest || byTime(first, oldest) < 0)) this.top = first;
  }

  private noteAfterGap(message: ChatMessage): void {
    if (!this.isJoined) this.afterGap.add(message.msgId);
  }

  private forgetTop(): void {
    this.top = undefined;
    this.hasMore = true;
  }
}
