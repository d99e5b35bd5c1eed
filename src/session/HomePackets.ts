import { intOf, isMap, type JsonMap, textOf } from '@/base';
import { ChatMessage, type ConversationItem, FriendUser } from '@/service';
import { groupConversationId } from './conversationIds';
import { groupNoticeChange } from './groupNotice';
import { askAboutInvite, askAboutJoinApply } from './groupQuestions';
import { HomeLists, type HomeListsParts } from './HomeLists';
import type { ImClient, Packet } from './ImClient';
import type { PcSessionStore } from './PcSessionStore';
import type { PendingRecalls } from './PendingRecalls';
import { sessionEpoch } from './sessionResets';
import { sessionSlots } from './sessionSlots';

const sessionExpired = '登录已过期，请重新登录';

/** System messages that are for the chat alone: they neither count as unread nor alert. */
const silentEvents = new Set([
  'red_packet_claimed',
  'transfer_received',
  'transfer_refunded',
  'group_created',
  'group_created_notice',
  'group_created_tutorial',
  'friend_greet_divider',
]);

export interface HomePacketsParts extends HomeListsParts {
  im: ImClient;
  pcSession: PcSessionStore;
  recalls: PendingRecalls;
}

/** Keeps the home lists and the message cache in step with what the service pushes. */
export abstract class HomePackets extends HomeLists {
  protected abstract override readonly parts: HomePacketsParts;

  abstract handleUnauthorized(reason?: string): void;

  /** Stores the recalled form of a message; its row says so when it is the newest one. */
  applyMessageRecalled(message: ChatMessage): void {
    const recalled = message.isRecalled
      ? message
      : message.copyWith({ status: 'recalled', content: { text: '', ...message.content } });
    const conversationId = conversationOf(recalled);
    if (!conversationId) return;
    void this.parts.messages.upsert(conversationId, [recalled]);
    this.touchConversationPreview(recalled);
  }

  /** The message stands again: the service refused its recall, or never got it. */
  revertRecall(msgId: string): void {
    const original = this.parts.recalls.refuse(msgId);
    if (original) this.touchConversationPreview(original);
  }

  /** Shows the newest message that is still visible after others were hidden on this device. */
  applyMessagesHiddenForMe(conversationId: string, newestVisible: ChatMessage | null): void {
    const row = this.findConversation(conversationId.trim());
    if (!row) return;
    this.replaceRow(
      row.copyWith({
        preview: newestVisible?.previewTextFor(this.myUid) ?? '',
        updatedAt: newestVisible?.createdAt || undefined,
      }),
    );
  }

  protected readonly onPacket = (packet: Packet): void => {
    const type = textOf(packet.type);
    const data = isMap(packet.data) ? packet.data : undefined;
    if (type.startsWith('friend.')) return this.onFriendPacket(type, data ?? {});
    if (type === 'chat.recall_result' && intOf(packet.code) !== 0) return this.onRecallRefused(data ?? {});
    if (!data) return;
    if (type === 'sys') return this.onSystemPacket(packet, data);
    if (type === 'group.update') return this.onGroupUpdate(data);
    if (type === 'chat.recalled' || type === 'chat.recall_result') return void this.onRecalled(data);
    if (type === 'chat.message') return this.withMessage(data, (message) => this.onIncoming(message));
    if (type === 'chat.sent') return this.withMessage(data, (message) => this.onSent(message));
    if (type === 'chat.message_update')
      return this.withMessage(data, (message) => this.touchConversationPreview(message));
  };

  private withMessage(data: JsonMap, handle: (message: ChatMessage) => void): void {
    const message = ChatMessage.fromJson(data);
    const { msgId, conversationId } = message;
    const isHidden = msgId && conversationId && this.parts.hidden.contains(conversationId, msgId);
    if (!isHidden && message.isVisibleTo(this.myUid)) handle(message);
  }

  private onSystemPacket(packet: Packet, data: JsonMap): void {
    const event = textOf(data.event);
    if (event === 'auth_failed' || packet.code === 401) {
      const reason = textOf(packet.msg ?? data.msg, sessionExpired);
      this.endRefusedSession(reason.includes('token') ? sessionExpired : reason);
    } else if (event === 'force_logout') {
      this.endRefusedSession(textOf(data.reason, '账号已在其它设备退出').trim() || '账号已退出登录');
    } else if (event === 'pc_online') {
      this.parts.pcSession.applyOnline(textOf(data.device_name));
    } else if (event === 'pc_offline' || event === 'pc_force_logout') {
      this.parts.pcSession.applyOffline();
    }
  }

  private endRefusedSession(reason: string): void {
    this.parts.im.invalidateAuth();
    this.handleUnauthorized(reason);
  }

  private async onRecalled(data: JsonMap): Promise<void> {
    const { messages, recalls } = this.parts;
    const msgId = textOf(data.msg_id).trim();
    const groupId = textOf(data.group_id).trim();
    const conversationId = textOf(data.conversation_id).trim() || groupConversationId(groupId);
    if (!msgId) return;
    recalls.confirm(msgId);
    const epoch = sessionEpoch();
    if (!messages.isLoaded(conversationId)) await messages.ensureDiskLoaded(conversationId).catch(() => {});
    if (epoch !== sessionEpoch()) return;
    const known = messages.loadSync(conversationId).find((message) => message.msgId === msgId);
    // A message that isn't kept here has no place among the others; its row may still change.
    if (!known) return this.scheduleSoftRefresh();
    const content = isMap(data.content) ? data.content : { text: '' };
    this.applyMessageRecalled(known.copyWith({ status: 'recalled', content }));
  }

  /** A refusal that names no message means the only one that waits. */
  private onRecallRefused(data: JsonMap): void {
    const waiting = this.parts.recalls.ids;
    const msgId = textOf(data.msg_id).trim() || (waiting.length === 1 ? waiting[0] : '');
    if (msgId) this.revertRecall(msgId);
  }

  private onIncoming(message: ChatMessage): void {
    if (message.conversationId) void this.parts.messages.upsert(message.conversationId, [message]);
    this.bumpLocalUnread(message);
    this.alert(message);
    this.scheduleSoftRefresh();
  }

  private onSent(message: ChatMessage): void {
    if (!message.conversationId) return;
    void this.parts.messages.upsert(message.conversationId, [message]);
    if (this.findConversation(message.conversationId)) this.touchConversationPreview(message);
    else this.refreshSoon();
  }

  private bumpLocalUnread(message: ChatMessage): void {
    const { conversationId } = message;
    if (!conversationId) return;
    const isSilent = message.isSystem && silentEvents.has(message.systemEvent);
    if (isSilent || message.fromUid === this.myUid) return this.touchConversationPreview(message);
    if (conversationId === this.state.activeConversationId) {
      this.touchConversationPreview(message);
      void this.markConversationRead(conversationId);
      return;
    }
    const row = this.findConversation(conversationId);
    if (!row) return this.refreshSoon();
    // Missed messages are sent again after the list that counts them already.
    if (message.createdAt && message.createdAt <= row.updatedAt) return;
    this.forgetLocallyRead(conversationId);
    const mentionUnread = row.mentionUnread + (this.breaksThroughMute(row, message) ? 1 : 0);
    this.placeRow(this.withPreview(row, message).copyWith({ unread: row.unread + 1, mentionUnread }));
  }

  /** Shows the message in its row, unless the row shows a newer one. */
  private touchConversationPreview(message: ChatMessage): void {
    const row = this.findConversation(conversationOf(message));
    if (!row) return;
    if (message.createdAt && message.createdAt < row.updatedAt) this.scheduleSoftRefresh();
    else this.placeRow(this.withPreview(row, message));
  }

  private withPreview(row: ConversationItem, message: ChatMessage): ConversationItem {
    return row.copyWith({
      preview: message.previewTextFor(this.myUid) || undefined,
      updatedAt: message.createdAt || undefined,
    });
  }

  /** Whether a message in a muted conversation may alert all the same. */
  private breaksThroughMute(row: ConversationItem, message: ChatMessage): boolean {
    if (!row.muted || !message.isGroup || !message.mentionsUser(this.myUid)) return false;
    return message.atAll ? row.muteExceptAtAll : row.muteExceptAtMe;
  }

  private alert(message: ChatMessage): void {
    const row = this.findConversation(message.conversationId);
    sessionSlots.alertIncoming({
      message,
      myUid: this.myUid,
      activeConversationId: this.state.activeConversationId,
      inBackground: this.parts.im.inBackground,
      muted: row?.muted ?? false,
      breaksThrough: row !== undefined && this.breaksThroughMute(row, message),
      callRunning: sessionSlots.isCallRunning(),
    });
  }

  private onGroupUpdate(data: JsonMap): void {
    const event = textOf(data.event);
    const refresh = () => this.refreshHome();
    if (event === 'invite_confirm') return void askAboutInvite(data, this.parts.api, refresh);
    if (event === 'join_apply') return void askAboutJoinApply(data, refresh);
    if (event === 'join_apply_rejected') return sessionSlots.toast('群主未通过你的进群申请', 4000);
    if (event === 'profile' && isMap(data.group)) this.onGroupProfile(data.group);
    this.refreshSoon();
  }

  private onGroupProfile(group: JsonMap): void {
    const groupId = textOf(group.group_id);
    const row = this.state.conversations.find(
      (other) =>
        groupId && (other.conversationId === groupConversationId(groupId) || other.groupId === groupId),
    );
    const change = groupNoticeChange(group, this.parts.clock.now());
    if (!row || !change) return;
    const alerts =
      row.muted && row.muteExceptNotice && row.conversationId !== this.state.activeConversationId;
    this.replaceRow(row.copyWith({ ...change, mentionUnread: row.mentionUnread + (alerts ? 1 : 0) }));
  }

  private onFriendPacket(type: string, data: JsonMap): void {
    if (type === 'friend.accept') this.onFriendAccepted(data);
    if (type === 'friend.delete' && data.one_way !== true) this.removeLocalFriend(intOf(data.from_uid));
    if (type === 'friend.accept' || type === 'friend.delete' || type === 'friend.apply') this.refreshSoon();
  }

  private onFriendAccepted(data: JsonMap): void {
    const user = isMap(data.user) ? data.user : {};
    const candidates = [user.id, data.from_uid, data.to_uid].map((value) => intOf(value));
    const id = candidates.find((candidate) => candidate > 0 && candidate !== this.myUid);
    if (!id) return;
    sessionSlots.friendAccepted(id);
    const { nickname, avatar } = user;
    const username = user.username ?? user.vemo_id;
    this.upsertLocalFriend(FriendUser.fromJson({ id, nickname, username, avatar, relation: 'friend' }));
  }

  private refreshSoon(): void {
    void this.refreshHome().catch(() => {});
  }
}

function conversationOf(message: ChatMessage): string {
  const groupId = message.groupId.trim();
  return message.conversationId.trim() || groupConversationId(groupId);
}
