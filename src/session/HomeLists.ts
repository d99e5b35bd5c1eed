/*
 * Holds the signed-in user's home state and changes it from three sides: lists kept on the device,
 * replies of the service, and local actions that show at once. Refreshes run one at a time, with
 * at most one more queued behind the running one. Work that waits for the service compares the
 * session epoch afterwards, so that a late reply doesn't land in another session. Rows are
 * replaced and not altered in place, which lets a reply be told apart from a newer local change.
 * Changed lists are written to the device after a short delay, or at once when the session is
 * left.
 */
import { type Clock, debugLog, FrameStore, textOf } from '@/base';
import type { Preferences } from '@/platform';
import {
  ApiException,
  type ConversationItem,
  type ConversationPref,
  type FriendUser,
  type GroupInfo,
  type ImApiService,
  type UserSession,
} from '@/service';
import type { ChatHiddenStore } from './ChatHiddenStore';
import type { ChatMessageCache } from './ChatMessageCache';
import {
  placeConversation,
  replaceConversation,
  sortConversations,
  unreadBadgeTotal,
} from './conversationOrder';
import type { DomainBlacklistStore } from './DomainBlacklistStore';
import { FileTransferHelper } from './fileTransfer';
import type { HomeSnapshotCache } from './HomeSnapshotCache';
import { conversationAvatars, friendAvatars, groupAvatars } from './homeAvatars';
import type { Outbox } from './Outbox';
import { sessionEpoch } from './sessionResets';
import { sessionSlots } from './sessionSlots';
import { Timer } from './Timer';

const softRefreshDelayMs = 2000;
const persistDelayMs = 450;

export interface SessionState {
  session: UserSession | null;
  /** True until the stored session has been tried. */
  bootstrapping: boolean;
  conversations: readonly ConversationItem[];
  friends: readonly FriendUser[];
  /** Until the friends have been loaded, nobody counts as a stranger. */
  isFriendListKnown: boolean;
  groups: readonly GroupInfo[];
  /** Friend requests received and not answered. */
  pendingApplyCount: number;
  /** The conversation whose chat is on display. */
  activeConversationId: string | null;
  homeError: string | null;
  /** Until the service has first said which conversations there are, or failed to. */
  isHomeLoading: boolean;
}

export interface HomeListsParts {
  clock: Clock;
  preferences: Preferences;
  api: ImApiService;
  snapshots: HomeSnapshotCache;
  messages: ChatMessageCache;
  hidden: ChatHiddenStore;
  outbox: Outbox;
  blockedDomains: DomainBlacklistStore;
}

/** The home of nobody, and of somebody whose lists are still to come. */
export const emptyHome = {
  conversations: [],
  friends: [],
  isFriendListKnown: false,
  groups: [],
  pendingApplyCount: 0,
  activeConversationId: null,
  homeError: null,
  isHomeLoading: true,
};

/** The signed-in user's conversations, friends and groups, in step with the service and kept on the device. */
export abstract class HomeLists extends FrameStore<SessionState> {
  /** Read here while the service may still count unread messages. */
  private readonly locallyReadIds = new Set<string>();
  /**
   * The refresh under way, and the one that waits for it to end. Callers who come during a run
   * share the waiting one.
   */
  private refreshing: Promise<void> | null = null;
  private refreshAgain: Promise<void> | null = null;
  private readonly softRefresh: Timer;
  private readonly persist: Timer;

  constructor(protected readonly parts: HomeListsParts) {
    super(parts.clock, { session: null, bootstrapping: true, ...emptyHome });
    this.softRefresh = new Timer(parts.clock);
    this.persist = new Timer(parts.clock);
  }

  get myUid(): number {
    // 0 stands for nobody; the checks for an id below 1 rely on it.
    return this.state.session?.id ?? 0;
  }

  get unreadBadgeTotal(): number {
    return unreadBadgeTotal(this.state.conversations);
  }

  findConversation(conversationId: string): ConversationItem | undefined {
    return this.state.conversations.find((row) => row.conversationId === conversationId);
  }

  /** With `force` off, a quiet refresh two seconds after the last call. */
  async refreshHome(force = true): Promise<void> {
    if (!this.state.session) return;
    if (!force) return this.scheduleSoftRefresh();
    // A caller may have just changed something on the service, so a refresh that already runs won't do.
    if (!this.refreshing) return this.startRefresh();
    // With one refresh running, a second and a third caller both wait for the same follow-up.
    // startRefresh empties refreshAgain when that follow-up begins, so a caller who comes during
    // it gets yet another. A failed run doesn't stop the follow-up, but a changed session does.
    const epoch = sessionEpoch();
    this.refreshAgain ??= this.refreshing
      .catch(() => {})
      .then(() => (epoch === sessionEpoch() && this.state.session ? this.startRefresh() : undefined));
    return this.refreshAgain;
  }

  async refreshPendingApplies(): Promise<void> {
    if (!this.state.session) return;
    const epoch = sessionEpoch();
    try {
      const applies = await this.parts.api.applyList('recv');
      // A failure or a changed session leaves the count as it is.
      if (epoch !== sessionEpoch()) return;
      this.update({
        pendingApplyCount: applies.filter((apply) => textOf(apply.status) === 'pending').length,
      });
    } catch (error) {
      debugLog('[im]', 'applyList failed:', error);
    }
  }

  async markConversationRead(conversationId: string): Promise<void> {
    if (!conversationId) return;
    const row = this.findConversation(conversationId);
    // Has to be taken before setLocalUnread brings the row to zero, or it would be true for each
    // row found.
    const wasRead = row !== undefined && row.unread === 0 && row.mentionUnread === 0;
    this.locallyReadIds.add(conversationId);
    this.setLocalUnread(conversationId, 0);
    sessionSlots.cancelAlerts(conversationId);
    // Each message that comes into the open chat leads here with the row still at zero, so the
    // service isn't called for each one. adoptServerRows clears its count when a reply shows one.
    // For a chat that isn't open the service is told even at zero, since it may count more than
    // the row shows.
    if (wasRead && conversationId === this.state.activeConversationId) return;
    await this.clearUnread(conversationId);
  }

  private async clearUnread(conversationId: string): Promise<void> {
    await this.parts.api
      .clearUnread(conversationId)
      .catch((error) => debugLog('[im]', 'clearUnread failed:', error));
  }

  async markConversationUnread(conversationId: string): Promise<void> {
    if (!conversationId) return;
    // Otherwise the next reply would be set back to zero as locally read.
    this.locallyReadIds.delete(conversationId);
    // A row with 3 unread keeps 3, and one with 0 gets 1. Its mentions go to zero either way.
    this.setLocalUnread(conversationId, this.findConversation(conversationId)?.unread || 1);
    await this.parts.api
      .markUnread(conversationId)
      .catch((error) => debugLog('[im]', 'markUnread failed:', error));
  }

  setActiveConversation(conversationId: string | null): void {
    this.update({ activeConversationId: conversationId });
    if (conversationId) sessionSlots.cancelAlerts(conversationId);
  }

  /** Changes the row at once, then the service; a refusal brings the service's state back and is passed on. */
  async updateConversationPref(
    conversationId: string,
    pref: ConversationPref,
    { refresh = true } = {},
  ): Promise<void> {
    const epoch = sessionEpoch();
    // The local history goes first. If clearing it fails, the change still goes on to the row and
    // the service.
    if (pref.clearHistory || pref.deleted) {
      this.parts.outbox.forgetFailed((message) => message.conversationId === conversationId);
      await Promise.all([
        this.parts.messages.clear(conversationId),
        this.parts.hidden.clear(conversationId),
      ]).catch((error) => debugLog('[im]', 'clearing the local history failed:', error));
      // After a change of session, the row and the background would be those of another user.
      if (epoch !== sessionEpoch()) return;
    }
    // An undefined background means no change, while clearBackground wins over a given one and
    // stores an empty string.
    if (this.myUid > 0 && conversationId && (pref.clearBackground || pref.background !== undefined))
      sessionSlots.setChatBackground(
        this.myUid,
        conversationId,
        pref.clearBackground ? '' : (pref.background ?? ''),
      );
    this.applyPrefLocally(conversationId, pref);
    try {
      await this.parts.api.setConversationPref(conversationId, pref);
    } catch (error) {
      // The row was changed before the service agreed, so its lists are fetched again before the
      // caller hears of the refusal.
      if (epoch === sessionEpoch()) await this.refreshHome();
      throw error;
    }
    if (refresh && epoch === sessionEpoch()) await this.refreshHome();
  }

  upsertLocalFriend(user: FriendUser): void {
    if (user.id < 1) return;
    const { friends } = this.state;
    // A known friend keeps their place and a new one comes first: with friends 2 and 3, user 3 is
    // replaced where they stand, and user 9 gives 9, 2, 3.
    const isKnown = friends.some((friend) => friend.id === user.id);
    this.changeLists({
      friends: isKnown
        ? friends.map((friend) => (friend.id === user.id ? user : friend))
        : [user, ...friends],
    });
  }

  removeLocalFriend(uid: number): void {
    const friends = this.state.friends.filter((friend) => friend.id !== uid);
    // An unknown id neither tells the listeners nor writes to the device.
    if (friends.length < this.state.friends.length) this.changeLists({ friends });
  }

  /** Every change of a list goes through here: it tells the listeners and is soon kept on the device. */
  protected changeLists(change: Partial<SessionState>): void {
    this.update(change);
    this.schedulePersistHome();
  }

  /** Puts a changed row where its time and pin belong. */
  protected placeRow(row: ConversationItem): void {
    this.changeLists({ conversations: placeConversation(this.state.conversations, row) });
  }

  protected replaceRow(row: ConversationItem): void {
    this.changeLists({ conversations: replaceConversation(this.state.conversations, row) });
  }

  protected forgetLocallyRead(conversationId: string): void {
    // Called when a new message raises the count; if the mark stayed, the next reply would hide
    // that message's unread.
    this.locallyReadIds.delete(conversationId);
  }

  protected scheduleSoftRefresh(): void {
    this.softRefresh.start(softRefreshDelayMs, () => {
      void this.refreshHome().catch((error) => debugLog('[im]', 'refreshHome failed:', error));
    });
  }

  /** Keeps the lists for the next time, and stops what still works for the session that ends. */
  protected leaveHome(): void {
    this.softRefresh.cancel();
    // Reads the user and the lists from the state, so leaveHome must run before the state is
    // emptied.
    this.persistHomeNow();
    this.locallyReadIds.clear();
    // The next session starts its own refresh and doesn't queue behind one of the old session.
    this.refreshing = null;
    this.refreshAgain = null;
  }

  /** The lists that the device has kept of this user. */
  protected async keptHome(uid: number): Promise<Partial<SessionState>> {
    const { conversations, friends, groups } = await this.parts.snapshots.ensureLoaded(uid);
    sessionSlots.warmAvatars([
      ...conversationAvatars(conversations),
      ...friendAvatars(friends),
      ...groupAvatars(groups),
    ]);
    const rows = sortConversations(FileTransferHelper.rewriteTitles(conversations, uid));
    // An empty kept list may only mean that no friends were kept, so it doesn't count as known.
    return { conversations: rows, friends, isFriendListKnown: friends.length > 0, groups };
  }

  /** Creates the file-transfer conversation on the service, once per user and device. */
  protected async seedFileHelper(): Promise<void> {
    const uid = this.myUid;
    const epoch = sessionEpoch();
    const seededKey = `file_helper_fh_seeded_${uid}`;
    const conversationId = FileTransferHelper.conversationIdFor(uid);
    if (uid < 1 || this.findConversation(conversationId) || this.parts.preferences.getBoolean(seededKey))
      return;
    try {
      const row = await this.parts.api.openFileHelper();
      // Set only after the service has answered, so a failed attempt is made again next time. It
      // comes before the epoch check because the key belongs to the user who asked, whoever is
      // signed in now.
      await this.parts.preferences.set(seededKey, true);
      // A refresh may have brought the row in the meantime; adding it again would show it twice.
      if (epoch !== sessionEpoch() || this.findConversation(row.conversationId)) return;
      const rows = FileTransferHelper.rewriteTitles([row, ...this.state.conversations], uid);
      this.changeLists({ conversations: sortConversations(rows) });
    } catch (error) {
      debugLog('[im]', 'seed file helper:', error);
    }
  }

  private startRefresh(): Promise<void> {
    this.refreshAgain = null;
    const refresh = this.refreshLists().finally(() => {
      // A run left over from an earlier session must not clear the entry of a newer one.
      if (this.refreshing === refresh) this.refreshing = null;
    });
    this.refreshing = refresh;
    return refresh;
  }

  private async refreshLists(): Promise<void> {
    const { api } = this.parts;
    const epoch = sessionEpoch();
    // The rows as they were when the service was asked; adoptServerRows finds later changes by
    // comparing against them.
    const before = this.state.conversations;
    let homeError: string | null = null;
    try {
      const rows = await api.conversationList();
      if (epoch !== sessionEpoch()) return;
      this.adoptServerRows(rows, before);
    } catch (error) {
      if (epoch !== sessionEpoch()) return;
      debugLog('[im]', 'conversationList failed:', error);
      homeError = error instanceof ApiException ? error.message : '会话列表加载失败，请检查网络后下拉重试';
    }
    // Loading ends after a failure too, and a successful reply removes an earlier error. The steps
    // below fail one by one: each keeps its old list and lets the next go on.
    this.update({ homeError, isHomeLoading: false });
    try {
      const friends = await api.friendList();
      if (epoch !== sessionEpoch()) return;
      this.update({ friends, isFriendListKnown: true });
      sessionSlots.warmAvatars(friendAvatars(friends));
    } catch (error) {
      debugLog('[im]', 'friendList failed:', error);
    }
    await this.refreshPendingApplies();
    if (epoch !== sessionEpoch()) return;
    try {
      const groups = await api.groupList();
      if (epoch !== sessionEpoch()) return;
      this.update({ groups });
      sessionSlots.warmAvatars(groupAvatars(groups));
    } catch (error) {
      debugLog('[im]', 'groupList failed:', error);
    }
    if (epoch !== sessionEpoch()) return;
    sessionSlots.warmAvatars([this.state.session?.avatar ?? '']);
    void this.parts.blockedDomains.reload();
    // The steps above call update directly, so the lists they brought are scheduled for the device
    // here.
    this.schedulePersistHome();
  }

  /** The service's rows replace ours as a whole, but for what was read or mentioned here since. */
  private adoptServerRows(rows: readonly ConversationItem[], before: readonly ConversationItem[]): void {
    // A row had 2 unread when the service was asked, and a push made it 3 before the reply: the
    // objects differ, so ours with 3 stays. A row that appeared only after the question isn't in
    // asked, so the reply's version wins. Rows missing from the reply disappear.
    const known = new Map(this.state.conversations.map((row) => [row.conversationId, row]));
    const asked = new Map(before.map((row) => [row.conversationId, row]));
    const merged = rows.map((row) => {
      const id = row.conversationId;
      const ours = known.get(id);
      // What changed while the request was under way is newer than the reply.
      if (ours && asked.has(id) && ours !== asked.get(id)) return ours;
      const isActive = id === this.state.activeConversationId;
      if (isActive || this.locallyReadIds.has(id)) {
        // The mark lasts until the service agrees. A reply with 4 unread still shows 0 and keeps
        // the mark; a reply with 0 drops it, so a later 2 shows as 2. The open chat needs no mark,
        // as being open is enough.
        if (isActive || row.unread < 1) this.locallyReadIds.delete(id);
        // What came into the open chat was seen at once, and the service has only counted it.
        if (isActive && (row.unread > 0 || row.mentionUnread > 0)) void this.clearUnread(id);
        return row.copyWith({ unread: 0, mentionUnread: 0 });
      }
      // Mentions counted here outlive a refresh: with 1 here and 0 in the reply, the row keeps 1.
      const mentionUnread = ours?.mentionUnread ?? 0;
      return mentionUnread > 0 ? row.copyWith({ mentionUnread }) : row;
    });
    this.update({
      conversations: sortConversations(FileTransferHelper.rewriteTitles(merged, this.myUid)),
    });
    sessionSlots.warmAvatars(conversationAvatars(rows));
  }

  private setLocalUnread(conversationId: string, unread: number): void {
    const row = this.findConversation(conversationId);
    // An unchanged row stays the same object, because adoptServerRows takes a new object for a
    // newer change and would ignore the reply.
    if (!row || (row.unread === unread && row.mentionUnread === 0)) return;
    this.replaceRow(row.copyWith({ unread, mentionUnread: 0 }));
  }

  private applyPrefLocally(conversationId: string, pref: ConversationPref): void {
    const row = this.findConversation(conversationId);
    if (!row) return;
    if (pref.deleted) {
      this.changeLists({ conversations: this.state.conversations.filter((other) => other !== row) });
      return;
    }
    // The flags are orders and not values of the row, so they are taken out before the rest is
    // copied.
    const { clearBackground, clearHistory, deleted: _, ...fields } = pref;
    const changed = row.copyWith({
      ...fields,
      background: clearBackground ? '' : pref.background,
      title: pref.groupRemark || undefined,
      clearedAt: clearHistory ? new Date(this.parts.clock.now()).toISOString() : undefined,
    });
    // Only a change that names the pin can move the row here.
    if (pref.pinned === undefined) this.replaceRow(changed);
    else this.placeRow(changed);
  }

  private schedulePersistHome(): void {
    this.persist.start(persistDelayMs, () => this.persistHomeNow());
  }

  private persistHomeNow(): void {
    // When leaveHome saves at once, a timer left running would save again later, with whatever the
    // state holds by then.
    this.persist.cancel();
    const { conversations, friends, groups } = this.state;
    void this.parts.snapshots.saveAll(this.myUid, conversations, friends, groups);
  }
}
