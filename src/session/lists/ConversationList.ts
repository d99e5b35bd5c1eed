import { debugLog } from '@/base';
import { ApiException, type ChatMessage, type ConversationItem, type ConversationPref } from '@/service';
import type { ChatMessageCache } from '../caches/ChatMessageCache';
import { groupConversationId } from '../conversationIds';
import { FileTransferHelper } from '../fileTransfer';
import type { Outbox } from '../outbox/Outbox';
import { sessionSlots } from '../sessionSlots';
import type { ChatHiddenStore } from '../settings/ChatHiddenStore';
import {
  placeConversation,
  replaceConversation,
  sortConversations,
  unreadBadgeTotal,
} from './conversationOrder';
import { conversationAvatars } from './homeAvatars';
import { keepSame, mergeAnswer, reuseKnown } from './mergeAnswer';
import { type ListParts, ServiceList } from './ServiceList';
import { UnreadCounts } from './UnreadCounts';

interface ConversationListState {
  conversations: readonly ConversationItem[];
  /** The conversation whose chat is on display. */
  activeConversationId: string | null;
  homeError: string | null;
  /** Until the service has first said which conversations there are, or failed to. */
  isHomeLoading: boolean;
}

export interface ConversationListParts extends ListParts {
  messages: ChatMessageCache;
  hidden: ChatHiddenStore;
  outbox: Outbox;
}

interface Mark {
  as: 'read' | 'unread';
  /** How many messages the service may still count that were read here. */
  unread: number;
  isLost: boolean;
}

const idOf = ({ conversationId }: ConversationItem) => conversationId;

const noConversations: ConversationListState = {
  conversations: [],
  activeConversationId: null,
  homeError: null,
  isHomeLoading: true,
};

/** The signed-in user's conversations, pinned ones first, with what is unread in them. */
export class ConversationList extends ServiceList<ConversationListState> {
  private readonly unread = new UnreadCounts();
  /** Conversations that the user has deleted and the service hasn't yet. */
  private readonly leaving = new Set<string>();
  /** How the user has last marked conversations, until the service knows. */
  private readonly marks = new Map<string, Mark>();

  constructor(protected override readonly parts: ConversationListParts) {
    super('conversationList', parts, noConversations);
  }

  get unreadBadgeTotal(): number {
    return unreadBadgeTotal(this.state.conversations);
  }

  /** Whether there are none to show. The file helper is there also when the service has failed to tell the others. */
  get isBare(): boolean {
    const { conversations, isHomeLoading, homeError } = this.state;
    if (conversations.length === 0) return true;
    const uid = this.parts.viewerUid();
    const isUnsure = isHomeLoading || homeError !== null;
    return isUnsure && conversations.every((row) => FileTransferHelper.isHelperCid(row.conversationId, uid));
  }

  findConversation(conversationId: string): ConversationItem | undefined {
    return this.state.conversations.find((row) => row.conversationId === conversationId);
  }

  override startOver(kept?: Partial<ConversationListState>): void {
    this.unread.clear();
    this.leaving.clear();
    this.marks.clear();
    super.startOver(kept);
  }

  setActiveConversation(conversationId: string | null): void {
    this.update({ activeConversationId: conversationId });
    if (conversationId) sessionSlots.cancelAlerts(conversationId);
  }

  async markConversationRead(conversationId: string): Promise<void> {
    if (!conversationId) return;
    const row = this.findConversation(conversationId);
    const wasRead = row !== undefined && row.unread === 0 && row.mentionUnread === 0;
    this.unread.markRead(conversationId, row?.updatedAt ?? '');
    this.setLocalUnread(conversationId, 0);
    sessionSlots.cancelAlerts(conversationId);
    if (wasRead && conversationId === this.state.activeConversationId) return;
    await this.tellMark(conversationId, 'read', row?.unread);
  }

  async markConversationUnread(conversationId: string): Promise<void> {
    if (!conversationId) return;
    this.unread.markUnread(conversationId);
    this.setLocalUnread(conversationId, this.findConversation(conversationId)?.unread || 1);
    await this.tellMark(conversationId, 'unread');
  }

  /** Changes the row at once, then the service; a refusal brings the service's state back and is passed on. */
  async updateConversationPref(
    conversationId: string,
    pref: ConversationPref,
    { refresh = true } = {},
  ): Promise<void> {
    const { api, messages, hidden, outbox, viewerUid } = this.parts;
    const isCurrent = this.guard();
    if (pref.clearHistory || pref.deleted) {
      outbox.forgetFailed((message) => message.conversationId === conversationId);
      await Promise.all([messages.clear(conversationId), hidden.clear(conversationId)]).catch((error) =>
        debugLog('[im]', 'clearing the local history failed:', error),
      );
      if (!isCurrent()) return;
    }
    const background = pref.clearBackground ? '' : pref.background;
    const restoreBackground =
      viewerUid() > 0 && conversationId && background !== undefined
        ? sessionSlots.setChatBackground(viewerUid(), conversationId, background)
        : undefined;
    const before = this.findConversation(conversationId);
    this.applyPrefLocally(conversationId, pref);
    try {
      await api.setConversationPref(conversationId, pref);
    } catch (error) {
      restoreBackground?.();
      if (isCurrent()) {
        this.leaving.delete(conversationId);
        if (before) this.takeBackPref(before, pref);
        await this.refresh();
      }
      throw error;
    }
    if (!isCurrent()) return;
    this.leaving.delete(conversationId);
    if (refresh) await this.refresh();
  }

  /** Stores the recalled form of a message; its row says so when it is the newest one. */
  applyMessageRecalled(message: ChatMessage): void {
    const recalled = message.isRecalled
      ? message
      : message.copyWith({ status: 'recalled', content: { text: '', ...message.content } });
    const conversationId = conversationOf(recalled);
    if (!conversationId) return;
    void this.parts.messages.upsert(conversationId, [recalled]);
    // A group may want no line about it. The service knows, and which message then stands last.
    if (recalled.isGroup && recalled.isRecallOfOthers(this.parts.viewerUid())) void this.refresh();
    else this.showMessage(recalled);
  }

  /** Shows the newest message that is still visible after others were hidden on this device. */
  applyMessagesHiddenForMe(conversationId: string, newestVisible: ChatMessage | null): void {
    const row = this.findConversation(conversationId.trim());
    if (!row) return;
    this.replaceRow(
      row.copyWith({
        preview: newestVisible?.previewTextFor(this.parts.viewerUid()) ?? '',
        updatedAt: newestVisible?.createdAt || undefined,
      }),
    );
  }

  /** Shows the message in its row, unless the row shows a newer one. */
  showMessage(message: ChatMessage): void {
    const row = this.findConversation(conversationOf(message));
    if (!row) return;
    if (message.createdAt && message.createdAt < row.updatedAt) this.refreshSoon();
    else this.placeRow(this.withPreview(row, message));
  }

  /** Shows what the user has just written, by the device's clock until the service says when that was. */
  showUnsent(message: ChatMessage): void {
    const row = this.findConversation(message.conversationId);
    if (!row) return;
    this.unread.countTo(row);
    const shown = this.withPreview(row, message);
    this.placeRow(message.createdAt > row.updatedAt ? shown : shown.copyWith({ updatedAt: row.updatedAt }));
  }

  /** Shows a message that the user has seen already, or needn't see. */
  showSeenMessage(message: ChatMessage): void {
    const row = this.findConversation(message.conversationId);
    if (row) this.unread.take(row, message);
    this.showMessage(message);
  }

  /** Shows a message that waits to be read, and counts it unless the row's count holds it already. */
  countMessage(message: ChatMessage, isMention: boolean): void {
    const { conversationId, createdAt } = message;
    const row = this.findConversation(conversationId);
    if (!row) return void this.refresh();
    if (!this.unread.take(row, message)) return;
    this.unread.markUnread(conversationId);
    this.marks.delete(conversationId);
    const isNewest = !createdAt || createdAt >= row.updatedAt;
    this.placeRow(
      (isNewest ? this.withPreview(row, message) : row).copyWith({
        unread: row.unread + 1,
        mentionUnread: row.mentionUnread + (isMention ? 1 : 0),
      }),
    );
  }

  /** Adds a row that the service has just made. */
  addRow(row: ConversationItem): void {
    if (!this.findConversation(row.conversationId)) this.showRows([row, ...this.state.conversations]);
  }

  replaceRow(row: ConversationItem): void {
    this.update({ conversations: replaceConversation(this.state.conversations, row) });
  }

  protected async load(isCurrent: () => boolean): Promise<void> {
    const asked = this.state.conversations;
    const leaving = new Set(this.leaving);
    try {
      const { api, clock } = this.parts;
      const rows = await reuseKnown(await api.conversationList(), asked, idOf, clock);
      if (!isCurrent()) return;
      const wanted = rows.filter((row) => !leaving.has(row.conversationId));
      this.adopt(wanted, asked);
      this.update({ homeError: null, isHomeLoading: false });
    } catch (error) {
      const homeError =
        error instanceof ApiException ? error.message : '会话列表加载失败，请检查网络后下拉重试';
      if (isCurrent()) this.update({ homeError, isHomeLoading: false });
      throw error;
    }
  }

  /** The service's rows replace ours as a whole, but for what was read or mentioned here since. */
  private adopt(rows: readonly ConversationItem[], asked: readonly ConversationItem[]): void {
    const known = this.state.conversations;
    const now = new Map(known.map((row) => [idOf(row), row]));
    const before = new Map(asked.map((row) => [idOf(row), row]));
    const answer = rows.map((row) => {
      const ours = now.get(row.conversationId);
      return ours === before.get(row.conversationId) ? this.withLocalCounts(row, ours) : row;
    });
    this.showRows(mergeAnswer({ idOf, asked, known, answer }));
    this.warmFaces(conversationAvatars(rows));
  }

  private withLocalCounts(row: ConversationItem, ours: ConversationItem | undefined): ConversationItem {
    const { conversationId, updatedAt, unread } = row;
    const isRead = this.isRead(row);
    if (conversationId === this.state.activeConversationId) {
      this.unread.markRead(conversationId, updatedAt);
      // What came into the open chat was seen at once, and the service has only counted it.
      if (unread > 0 || row.mentionUnread > 0) void this.tellMark(conversationId, 'read', unread);
      return withCounts(row, 0, 0);
    }
    const mark = this.marks.get(conversationId);
    const lost = mark?.isLost ? mark.as : undefined;
    if (isRead) {
      if (lost === 'read' && unread > 0) void this.tellMark(conversationId, 'read', unread);
      return withCounts(row, 0, 0);
    }
    if (lost === 'unread' && unread === 0) {
      void this.tellMark(conversationId, 'unread');
      return withCounts(row, 1, 0);
    }
    // Where nothing is unread, the mentions were read too, maybe on another device.
    const heard = unread > 0 ? ours?.mentionUnread : 0;
    return withCounts(row, unread, heard || row.mentionUnread);
  }

  /** Whether all that the service counts was read here. */
  private isRead(row: ConversationItem): boolean {
    const { conversationId, updatedAt, unread } = row;
    const isRead = this.unread.isRead(row);
    const mark = this.marks.get(conversationId);
    if (mark?.as !== 'read') return isRead;
    if (unread < 1) this.marks.delete(conversationId);
    if (isRead || unread < 1 || unread > mark.unread) return isRead;
    // The user's own answer has moved the time on, and added nothing to the count.
    this.unread.markRead(conversationId, updatedAt);
    return true;
  }

  private showRows(rows: readonly ConversationItem[]): void {
    const { conversations } = this.state;
    const titled = FileTransferHelper.rewriteTitles(rows, this.parts.viewerUid());
    this.update({ conversations: keepSame(conversations, sortConversations(titled)) });
  }

  /** Puts a changed row where its time and pin belong. */
  private placeRow(row: ConversationItem): void {
    this.update({ conversations: placeConversation(this.state.conversations, row) });
  }

  private withPreview(row: ConversationItem, message: ChatMessage): ConversationItem {
    return row.copyWith({
      preview: message.previewTextFor(this.parts.viewerUid()) || undefined,
      updatedAt: message.createdAt || undefined,
    });
  }

  private setLocalUnread(conversationId: string, unread: number): void {
    const row = this.findConversation(conversationId);
    if (!row || (row.unread === unread && row.mentionUnread === 0)) return;
    this.replaceRow(row.copyWith({ unread, mentionUnread: 0 }));
  }

  /** What the service doesn't hear now is told again by the next refresh that reaches it. */
  private async tellMark(conversationId: string, as: Mark['as'], unread = 0): Promise<void> {
    const { api } = this.parts;
    const before = this.marks.get(conversationId);
    const mark = { as, unread: Math.max(unread, before?.as === 'read' ? before.unread : 0), isLost: false };
    this.marks.set(conversationId, mark);
    try {
      await (as === 'read' ? api.clearUnread(conversationId) : api.markUnread(conversationId));
      if (this.marks.get(conversationId) === mark) this.marks.delete(conversationId);
    } catch (error) {
      debugLog('[im]', `marking as ${as} failed:`, error);
      mark.isLost = true;
    }
  }

  /** The service may be out of reach, so that a refresh tells nothing. */
  private takeBackPref(before: ConversationItem, pref: ConversationPref): void {
    const row = this.findConversation(before.conversationId);
    if (!row) return this.showRows([before, ...this.state.conversations]);
    const { title, background, clearedAt } = before;
    const kept = Object.keys(pref).flatMap((key) =>
      key in before ? [[key, before[key as keyof typeof before]]] : [],
    );
    this.placeRow(row.copyWith({ ...Object.fromEntries(kept), title, background, clearedAt }));
  }

  private applyPrefLocally(conversationId: string, pref: ConversationPref): void {
    const row = this.findConversation(conversationId);
    if (pref.deleted) this.leaving.add(conversationId);
    if (!row) return;
    if (pref.deleted)
      return this.update({ conversations: this.state.conversations.filter((other) => other !== row) });
    const { clearBackground, clearHistory, deleted: _, ...fields } = pref;
    const changed = row.copyWith({
      ...fields,
      background: clearBackground ? '' : pref.background,
      title: pref.groupRemark || undefined,
      clearedAt: clearHistory ? new Date(this.parts.clock.now()).toISOString() : undefined,
    });
    if (pref.pinned === undefined) this.replaceRow(changed);
    else this.placeRow(changed);
  }
}

function withCounts(row: ConversationItem, unread: number, mentionUnread: number): ConversationItem {
  const isSame = row.unread === unread && row.mentionUnread === mentionUnread;
  return isSame ? row : row.copyWith({ unread, mentionUnread });
}

function conversationOf(message: ChatMessage): string {
  return message.conversationId.trim() || groupConversationId(message.groupId.trim());
}
