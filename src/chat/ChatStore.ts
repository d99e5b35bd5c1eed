import { FrameStore, type JsonMap, longToastMs, Timer } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage, UserCard } from '@/service';
import { FileTransferHelper, isStranger, type OutboxListener, sessionEpoch, sessionSlots } from '@/session';
import { noGroup } from './ChatGroup';
import { ChatIdentity, type ChatTarget } from './ChatIdentity';
import type { ChatParts } from './ChatParts';
import type { ChatState } from './ChatState';
import { noNotice } from './GroupNotice';
import { GroupSide } from './GroupSide';
import { HiddenMessages } from './HiddenMessages';
import { ListedFace } from './ListedFace';
import { LivePackets } from './LivePackets';
import { MessageFeed } from './MessageFeed';
import type { OpenChat } from './OpenChats';
import { openProfile } from './openProfile';
import { ReadReceipts } from './ReadReceipts';
import { Recalls } from './Recalls';

/** The longest that a chat without messages waits for the service before it says that there are none. */
const openingLimitMs = 8000;

/**
 * One open chat. It shows what the device holds from the first moment; `open` brings the service in, and a closed
 * chat stays closed.
 */
export class ChatStore extends FrameStore<ChatState> implements OpenChat {
  private readonly chat: ChatIdentity;
  private readonly feed: MessageFeed;
  private readonly side: GroupSide;
  private readonly receipts: ReadReceipts;
  private readonly live: LivePackets;
  private readonly recalls: Recalls;
  private readonly hiddenMessages: HiddenMessages;
  private readonly closers: (() => void)[] = [];
  private readonly openingLimit: Timer;
  private wasLinkUp = false;
  /** Leads the list on the screen to a message. Filled by the page. */
  onShowMessage = (_msgId: string): void => {};
  /** Done when the list on the screen stands still. Filled by the page. */
  rest = (): Promise<void> => Promise.resolve();
  /** As the home list last gave it. */
  private listedClearedAt: string;
  private readonly listedFace: ListedFace;

  constructor(
    private readonly opened: ChatTarget,
    private readonly parts: ChatParts,
  ) {
    const chat = new ChatIdentity(opened, parts.session.myUid);
    const row = parts.conversationList.findConversation(chat.conversationId);
    super(parts.clock, {
      phase: 'opening',
      title: opened.title,
      avatar: opened.avatar ?? '',
      messages: [],
      hasMore: true,
      loadingMore: false,
      hasNewer: false,
      arrivedFromOthers: 0,
      arrivedFromMe: 0,
      unreadAtOpening: row?.unread ?? 0,
      isFriend: isFriend(chat, parts),
      peerIdBound: chat.isGroup ? undefined : parts.peerIdBound.get(chat.peerUid),
      background: row?.background ?? '',
      showsReadStatus: row?.readReceipt ?? true,
      group: noGroup,
      notice: noNotice,
    });
    this.chat = chat;
    this.openingLimit = new Timer(parts.clock);
    this.listedClearedAt = row?.clearedAt ?? '';
    this.listedFace = new ListedFace(parts, chat);
    const host = {
      guard: () => this.guard(),
      changed: () => this.changed(),
      ready: () => this.becomeReady(),
      rest: () => this.rest(),
      shown: (messages: readonly ChatMessage[]) => {
        this.receipts.acknowledge(messages);
        sessionSlots.warmMessageMedia(messages.slice(-12));
        void this.side.findWriters();
      },
      refreshHistory: () => this.feed.refresh(),
      messages: () => this.feed.list.confirmed,
    };
    const feed = new MessageFeed(parts, chat, host);
    const side = new GroupSide(parts, chat, host);
    this.feed = feed;
    this.side = side;
    this.receipts = new ReadReceipts(parts.im, chat.myUid, chat.isGroup, () => parts.openChats.isSeen(this));
    this.hiddenMessages = new HiddenMessages(parts, chat, feed, host);
    this.recalls = new Recalls(parts, chat, feed, side, {
      changed: () => this.changed(),
      nameOf: (uid) => this.displayNameFor(uid),
    });
    this.live = new LivePackets(parts, chat, feed, side, this.receipts, {
      isTopmost: () => parts.openChats.isTopmost(this),
      changed: () => this.changed(),
      arrived: (isMine) => this.countArrival(isMine),
    });
    feed.filter.setClearedAt(this.listedClearedAt);
    feed.restorePending();
    this.fill();
  }

  /** Which chat it is, and the face that it has now. */
  get target(): ChatTarget {
    const { title, avatar } = this.state;
    return { ...this.opened, title, avatar };
  }

  /** "p_…", "g_…" or "fh_…"; empty when there is no conversation, as while signed out. */
  get conversationId(): string {
    return this.chat.conversationId;
  }
  get myUid(): number {
    return this.chat.myUid;
  }
  get isGroup(): boolean {
    return this.chat.isGroup;
  }
  get isFileHelper(): boolean {
    return this.chat.isFileHelper;
  }
  get isSelfChat(): boolean {
    return this.chat.isSelfChat;
  }
  /** A chat with oneself: the self chat or the file-transfer conversation. */
  get isSelfLike(): boolean {
    return this.chat.isSelfLike;
  }

  /** The service has told which message is the newest. */
  get isJoined(): boolean {
    return this.feed.isJoined;
  }

  get isOpen(): boolean {
    return this.state.phase !== 'closed';
  }

  open(): void {
    const { parts, chat } = this;
    this.wasLinkUp = parts.im.isUp;
    this.closers.push(
      parts.im.onPacket((packet) => this.live.onPacket(packet)),
      parts.im.subscribe(() => this.onLink()),
      parts.outbox.listen(this.onOutbox),
      parts.conversationList.subscribe(() => this.onLists()),
      parts.friendList.subscribe(() => this.onLists()),
      parts.groupList.subscribe(() => this.side.onGroupList()),
      parts.recalls.onRefused((original) => this.recalls.onRefused(original)),
      () => parts.groupList.setEnded(chat.groupId, ''),
      () => this.side.stopWaiting(),
      () => this.openingLimit.cancel(),
    );
    this.limitOpening();
    if (!chat.conversationId) return this.becomeReady();
    parts.screenshots.addListener(this.reportScreenshot);
    this.closers.push(() => parts.screenshots.removeListener(this.reportScreenshot));
    parts.openChats.add(this);
    this.closers.push(() => parts.openChats.remove(this));
    if (!this.state.isFriend) void parts.friendList.refresh();
    void this.fillFromDisk();
    void this.hiddenMessages.load();
    this.askService();
  }

  close(): void {
    for (const close of this.closers.splice(0)) close();
    this.update({ phase: 'closed' });
  }

  /** The chat is on screen: what waited to be seen is read now. */
  onSeen(): void {
    void this.parts.conversationList.markConversationRead(this.conversationId);
    this.receipts.flush();
  }

  /** The scroll controller tells whether the list follows the newest message. */
  setFollowing(isFollowing: boolean): void {
    this.feed.isFollowing = isFollowing;
  }

  /** Done when the older page is in the list, or isn't coming. */
  loadMore(): Promise<void> {
    return this.feed.loadMore();
  }

  loadNewer(): Promise<void> {
    return this.feed.loadNewer();
  }

  showNewest(): void {
    this.feed.isFollowing = true;
    this.feed.showNewest();
  }

  /** Brings a message into the list from wherever it is. False, and the user is told, when it can't be found. */
  async locate(msgId: string): Promise<boolean> {
    const isCurrent = this.guard();
    const id = msgId.trim();
    if (!id) return false;
    const isFound = (await this.feed.locate(id)) && this.feed.rows.some(({ msgId }) => msgId === id);
    if (!isFound && isCurrent()) this.parts.toast('未找到该消息，可能已被清除', longToastMs);
    return isFound;
  }

  /** Loads back to the first of the messages that were unread at opening, and gives it. */
  async findFirstUnread(): Promise<ChatMessage | undefined> {
    const isCurrent = this.guard();
    const { unreadAtOpening, arrivedFromOthers, arrivedFromMe } = this.state;
    const count = unreadAtOpening + arrivedFromOthers + arrivedFromMe;
    const { feed } = this;
    feed.showNewest();
    await feed.loadBack(() => feed.rows.length >= count);
    if (!isCurrent()) return undefined;
    this.update({ unreadAtOpening: 0 });
    return unreadAtOpening > 0 ? feed.rows[Math.max(0, feed.rows.length - count)] : undefined;
  }

  showMessage(id: string, writerUid: number): void {
    const { list } = this.feed;
    const row = list.findById(id) ?? list.findOwn(id, writerUid);
    this.onShowMessage(row?.msgId ?? id);
  }

  patchMessage(msgId: string, content: JsonMap): void {
    const row = this.feed.list.findById(msgId);
    if (!row) return;
    this.feed.list.replace(row, row.copyWith({ content: { ...row.content, ...content } }));
    this.changed();
  }

  openProfile(uid: number, card?: UserCard): void {
    void openProfile(uid, this, card);
  }

  /** Takes messages out of the list for this user only. They stay out even when the service refuses, which fails. */
  hideForMe(msgIds: readonly string[]): Promise<void> {
    return this.hiddenMessages.hide(msgIds);
  }

  isRecalled({ msgId }: ChatMessage): boolean {
    return this.feed.list.findById(msgId)?.isRecalled === true;
  }

  canRecall(message: ChatMessage): boolean {
    return this.recalls.isAllowed(message);
  }

  /** Shows the message recalled at once, and as it was when the service refuses. */
  recall(message: ChatMessage): void {
    this.recalls.recall(message);
  }

  /** For group owners and admins. Gives how many were sent off. */
  recallSelected(msgIds: ReadonlySet<string>): number {
    return this.recalls.recallSelected(msgIds);
  }

  /** The name of a user in this chat; "对方" for a stranger. */
  displayNameFor(uid: number): string {
    const { session } = this.parts.session.state;
    if (uid < 1) return '对方';
    if (uid === this.myUid) return session?.nickname || session?.username || '我';
    const isPeer = !this.isGroup && uid === this.chat.peerUid;
    return (
      (isPeer && this.state.title) ||
      this.side.group.members.get(uid)?.name ||
      this.parts.friendList.findFriend(uid)?.displayName ||
      '对方'
    );
  }

  /** Fetches the group's members and settings. Never fails. */
  refreshGroup(): Promise<void> {
    return this.side.refresh();
  }

  /** Hides the notice banner and remembers the notice as read. */
  dismissNotice(): Promise<void> {
    return this.side.dismissNotice();
  }

  openNotice(): Promise<void> {
    return this.side.openNotice(this.state.title);
  }

  checkIn(): Promise<void> {
    return this.side.checkIn();
  }

  /** Opens the settings of the chat. Gives the id of a message that the user picked there to be shown. */
  async openDetail(): Promise<string | undefined> {
    const { title, avatar, group } = this.state;
    if (group.endedBecause) {
      this.parts.toast(group.endedBecause, longToastMs);
      return undefined;
    }
    const { groupId, peerUid, conversationId } = this.chat;
    const isCurrent = this.guard();
    const result = this.isGroup
      ? await nav.open('group-settings', { groupId })
      : await nav.open('chat-detail', {
          conversationId,
          peerUid,
          title: this.isFileHelper ? FileTransferHelper.title : title,
          avatar: this.isFileHelper ? '' : avatar,
        });
    if (!isCurrent()) return undefined;
    if (result === 'cleared') {
      this.feed.clear();
      this.changed();
    }
    if (this.isGroup || result === 'cleared' || result === 'bg')
      await Promise.all([this.side.refresh(), this.parts.session.refreshHome().catch(() => {})]);
    return result?.startsWith('locate:') ? result.slice('locate:'.length) : undefined;
  }

  private guard(): () => boolean {
    const epoch = sessionEpoch();
    return () => this.state.phase !== 'closed' && epoch === sessionEpoch();
  }

  private changed(): void {
    const { hasMore, hasNewer, loadingMore } = this.feed;
    const { group, notice } = this.side;
    this.feed.showsRecalls = group.showsRecalls;
    this.update({ messages: this.feed.rows, hasMore, hasNewer, loadingMore, group, notice });
  }

  /** Whatever can't be answered now is asked again when the link is back. */
  private askService(): void {
    this.feed.refresh();
    void (this.isGroup ? this.side.refresh() : this.openOnService());
    void this.checkPeerIdentity();
  }

  /** Without a network nobody knows whether the chat is empty. */
  private limitOpening(): void {
    this.openingLimit.start(openingLimitMs, () =>
      this.parts.im.isUp ? this.becomeReady() : this.limitOpening(),
    );
  }

  private becomeReady(): void {
    if (this.state.phase === 'opening') this.update({ phase: 'ready' });
  }

  private countArrival(isMine: boolean): void {
    const { arrivedFromMe, arrivedFromOthers } = this.state;
    this.update(isMine ? { arrivedFromMe: arrivedFromMe + 1 } : { arrivedFromOthers: arrivedFromOthers + 1 });
  }

  /** Whatever was missed while the link was down is in the newest pages. */
  private onLink(): void {
    const { isUp } = this.parts.im;
    if (isUp && !this.wasLinkUp) {
      this.receipts.startOver();
      this.side.stopWaiting();
      this.askService();
      void this.feed.askAgain();
    }
    this.wasLinkUp = isUp;
  }

  /** What the user sends here, from wherever, and what becomes of it before the service has it. */
  private readonly onOutbox: OutboxListener = (event, message) => {
    if (message.conversationId !== this.conversationId) return;
    const { list } = this.feed;
    if (event === 'added') {
      this.feed.showNewest();
      list.insert(message);
      this.countArrival(true);
    } else {
      const row = list.findPending(message.clientMsgId);
      if (!row) return;
      if (event === 'gone') list.filter((other) => other !== row);
      else list.replace(row, message);
    }
    this.changed();
  };

  /** The service tells the others, where they want to know. */
  private readonly reportScreenshot = (): void => {
    const { api } = this.parts;
    const { groupId, conversationId } = this.chat;
    const report = this.isGroup
      ? api.reportGroupScreenshot(groupId)
      : api.reportConversationScreenshot(conversationId);
    report.catch(() => {});
  };

  private onLists(): void {
    const row = this.parts.conversationList.findConversation(this.conversationId);
    this.update({
      isFriend: isFriend(this.chat, this.parts),
      ...this.listedFace.takeChange(),
      ...(row && { background: row.background, showsReadStatus: row.readReceipt }),
    });
    if (!row || row.clearedAt === this.listedClearedAt) return;
    this.listedClearedAt = row.clearedAt;
    this.applyClearedAt(row.clearedAt);
  }

  private applyClearedAt(clearedAt: string): void {
    const wasTooLate = this.feed.filter.setClearedAt(clearedAt);
    this.feed.refilter();
    this.changed();
    // Until the service answers, a fast clock of this device has kept out what came after the clearing.
    if (wasTooLate) this.feed.refresh();
  }

  private async fillFromDisk(): Promise<void> {
    const { messages, members, groups } = this.parts;
    const { conversationId, chat } = this;
    const isCurrent = this.guard();
    if (messages.isLoaded(conversationId)) return;
    await Promise.all([
      messages.ensureDiskLoaded(conversationId),
      chat.isGroup && members.ensureDiskLoaded(conversationId),
      chat.isGroup && groups.ensureDiskLoaded(chat.groupId),
    ]).catch(() => {});
    if (isCurrent()) this.fill();
  }

  /** Shows what the device's memory holds. */
  private fill(): void {
    this.feed.fill();
    this.side.fill();
    if (this.feed.list.rows.length > 0) this.becomeReady();
    this.changed();
  }

  /** The service creates the conversation when it is new. */
  private async openOnService(): Promise<void> {
    const { api } = this.parts;
    const isCurrent = this.guard();
    const opening = this.isFileHelper ? api.openFileHelper() : api.openConversation(this.chat.peerUid);
    const row = await opening.catch(() => undefined);
    if (!row || !isCurrent()) return;
    this.update({ background: row.background });
    this.applyClearedAt(row.clearedAt);
  }

  private async checkPeerIdentity(): Promise<void> {
    const { peerUid, isGroup, myUid } = this.chat;
    if (isGroup || peerUid < 1 || peerUid === myUid) return;
    const isCurrent = this.guard();
    const peerIdBound = await this.parts.api.peerIdBound(peerUid);
    if (peerIdBound === undefined || !isCurrent()) return;
    this.parts.peerIdBound.put(peerUid, peerIdBound);
    this.update({ peerIdBound });
  }
}

/** Whether one may write without asking first. */
function isFriend(chat: ChatIdentity, { friendList }: ChatParts): boolean {
  return (
    chat.isGroup || chat.isSelfLike || !isStranger(chat.peerUid, { ...friendList.state, myUid: chat.myUid })
  );
}
