import { errorText, intOf, isMap, type JsonMap, LatestAnswer, longToastMs, textOf } from '@/base';
import { nav } from '@/nav';
import { type ChatMessage, type Face, FriendUser, type GroupInfo, isRefusal } from '@/service';
import { Refresher, sessionSlots } from '@/session';
import { type ChatGroup, groupFromCache, groupFromInfo, noGroup, withLeavers } from './ChatGroup';
import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';
import { type GroupNotice, isCheckinOpen, noNotice, noticeFromInfo, noticeFromRow } from './GroupNotice';

const reloadingEvents = new Set([
  'settings',
  'member_mute',
  'profile',
  'owner_transfer',
  'member_add',
  'member_remove',
  'member_quit',
  'member_role',
]);

interface GroupHost {
  guard(): () => boolean;
  changed(): void;
  refreshHistory(): void;
  messages(): readonly ChatMessage[];
}

/** The group of a chat: its members and settings, its notice and its check-in. Private chats leave it empty. */
export class GroupSide {
  group: ChatGroup = noGroup;
  notice: GroupNotice = noNotice;
  /** From then on the home list no longer decides about the banner. */
  private isFromService = false;
  /** Of whom the service tells nothing. */
  private readonly unknownUids = new Set<number>();
  private wasListed = false;
  private readonly refresher: Refresher;
  private readonly writers: Refresher;
  private readonly answers = new LatestAnswer();

  constructor(
    private readonly parts: ChatParts,
    private readonly chat: ChatIdentity,
    private readonly host: GroupHost,
  ) {
    this.refresher = new Refresher('group', parts, () => this.load());
    this.writers = new Refresher('writers', parts, () => this.loadWriters());
  }

  /** Shows what the device knows. */
  fill(): void {
    if (!this.chat.isGroup || this.isFromService) return;
    const { groupId, conversationId } = this.chat;
    const { groups, members } = this.parts;
    const { listed } = this;
    this.wasListed = listed !== undefined;
    this.group = groupFromCache(members.loadSync(conversationId), groups.loadSync(groupId) ?? listed);
    const row = this.row;
    if (row) this.notice = noticeFromRow(row);
  }

  /** Never fails: what is known stays, and an answer that never came is asked for again. */
  async refresh(): Promise<void> {
    if (this.chat.isGroup) await this.refresher.refresh();
  }

  /** Waits for no answer any more: the chat is closed, or the link that was to bring it has broken. */
  stopWaiting(): void {
    this.refresher.startOver();
    this.writers.startOver();
  }

  /** The user's groups have changed. Whether this one came or went, the service says how it stands. */
  onGroupList(): void {
    const isListed = this.listed !== undefined;
    if (isListed === this.wasListed) return;
    this.wasListed = isListed;
    void this.refresh();
  }

  /**
   * Finds out who wrote what is shown and is no member. The device keeps them, so it asks for each person once, and again
   * after a lost answer.
   */
  async findWriters(): Promise<void> {
    if (this.isFromService) await this.writers.refresh();
  }

  private async load(): Promise<void> {
    const isCurrent = this.host.guard();
    const question = this.answers.ask();
    try {
      const info = await this.parts.api.groupInfo(this.chat.groupId);
      if (isCurrent() && this.answers.take(question)) this.take(info);
    } catch (error) {
      if (!isCurrent()) return;
      if (!isRefusal(error)) throw error;
      if (!this.listed) this.end(errorText(error));
    }
  }

  private async loadWriters(): Promise<void> {
    const { parts, chat, unknownUids } = this;
    const isCurrent = this.host.guard();
    const writers = new Set(this.host.messages().flatMap((row) => (row.isSystem ? [] : row.fromUid)));
    let failure: unknown;
    for (const uid of writers) {
      if (uid < 1 || uid === chat.myUid || this.group.members.has(uid) || unknownUids.has(uid)) continue;
      const face = await this.faceOf(uid).catch((error) => {
        if (isRefusal(error)) unknownUids.add(uid);
        else failure = error;
      });
      if (!isCurrent()) return;
      if (!face) continue;
      void parts.members.save(
        chat.conversationId,
        new Map([[uid, face.name]]),
        new Map([[uid, face.avatar]]),
      );
      this.group = withLeavers(this.group, [[uid, face]]);
      this.host.changed();
    }
    if (failure) throw failure;
  }

  private async faceOf(uid: number): Promise<Face> {
    const { friendList, api } = this.parts;
    const person = friendList.findFriend(uid) ?? FriendUser.fromJson(await api.userCard(uid));
    return { name: person.nickname || person.username, avatar: person.avatar };
  }

  onUpdate(data: JsonMap): void {
    const group = isMap(data.group) ? data.group : undefined;
    const { groupId } = this.chat;
    if (!this.chat.isGroup || ![textOf(data.group_id), textOf(group?.group_id)].includes(groupId)) return;
    const event = textOf(data.event);
    const memberCount = intOf(group?.member_count);
    if (memberCount > 0) this.group = { ...this.group, memberCount };
    if (event === 'settings' && isMap(group?.manage))
      this.group = { ...this.group, readReceipt: group.manage.read_receipt === true };
    this.host.changed();
    if (reloadingEvents.has(event)) void this.refresh();
  }

  async checkIn(): Promise<void> {
    const { checkinEnabled, checkinChecked, checkinBusy } = this.notice;
    if (!this.chat.isGroup || !checkinEnabled || checkinChecked || checkinBusy) return;
    const isCurrent = this.host.guard();
    this.changeNotice({ checkinBusy: true });
    try {
      const reply = await this.parts.api.groupCheckin(this.chat.groupId);
      if (!isCurrent()) return;
      this.changeNotice({ checkinChecked: true, checkinBusy: false });
      void this.dismissNotice();
      this.parts.toast(reply.already === true ? '本场次已签到' : '签到成功', longToastMs);
      this.host.refreshHistory();
    } catch (error) {
      if (!isCurrent()) return;
      this.changeNotice({ checkinBusy: false });
      this.parts.toast(errorText(error), longToastMs);
    }
  }

  async dismissNotice(): Promise<void> {
    this.changeNotice({ isWanted: false });
    await this.markNoticeRead();
  }

  async openNotice(title: string): Promise<void> {
    const isCurrent = this.host.guard();
    if (await this.openNoticePage(title)) await this.refresh();
    if (!isCurrent()) return;
    await this.markNoticeRead();
    if (isCurrent()) this.changeNotice({ isWanted: isCheckinOpen(this.notice) });
  }

  /** True when the notice was edited there. */
  private async openNoticePage(title: string): Promise<boolean> {
    const { groupId } = this.chat;
    const { text, updatedAt, checkinEnabled, checkinChecked } = this.notice;
    const isCurrent = this.host.guard();
    const wasEdited = await nav.open('group-notice', {
      groupId,
      title,
      notice: text,
      updatedAt,
      canEdit: this.group.isManager,
      checkinEnabled,
      checkinChecked,
      onCheckedIn: () => {
        if (!isCurrent()) return;
        this.changeNotice({ checkinChecked: true });
        void this.dismissNotice();
      },
    });
    return wasEdited === true && isCurrent();
  }

  /** What was written stays to be read. */
  private end(endedBecause: string): void {
    this.group = { ...this.group, endedBecause };
    this.notice = { ...this.notice, isWanted: false };
    this.parts.groupList.setEnded(this.chat.groupId, endedBecause);
    this.host.changed();
  }

  private take(info: GroupInfo): void {
    const { parts, chat } = this;
    parts.groupList.setEnded(chat.groupId, '');
    void parts.groups.save(info);
    this.isFromService = true;
    const group = groupFromInfo(info, chat.myUid, this.row?.showMemberNick ?? true);
    this.group = withLeavers(group, parts.members.loadSync(chat.conversationId));
    const notice = noticeFromInfo(info, this.row?.noticeReadAt ?? '');
    this.notice = { ...notice, checkinBusy: this.notice.checkinBusy };
    const members = [...group.members];
    void parts.members.save(
      chat.conversationId,
      new Map(members.map(([uid, { name }]) => [uid, name])),
      new Map(members.map(([uid, { avatar }]) => [uid, avatar])),
    );
    sessionSlots.warmAvatars(members.slice(0, 24).map(([, { avatar }]) => avatar));
    this.host.changed();
    void this.findWriters();
  }

  private get listed(): GroupInfo | undefined {
    return this.parts.groupList.state.groups.find(({ groupId }) => groupId === this.chat.groupId);
  }

  private get row() {
    return this.parts.conversationList.findConversation(this.chat.conversationId);
  }

  private changeNotice(change: Partial<GroupNotice>): void {
    this.notice = { ...this.notice, ...change };
    this.host.changed();
  }

  private async markNoticeRead(): Promise<void> {
    const { conversationList, clock } = this.parts;
    const noticeReadAt = new Date(clock.now()).toISOString();
    await conversationList
      .updateConversationPref(this.chat.conversationId, { noticeReadAt }, { refresh: false })
      .catch(() => {});
  }
}
