import { debugLog, intOf, isMap, type JsonMap, longToastMs, textOf, withTimeLimit } from '@/base';
import { ChatMessage, type ConversationItem } from '@/service';
import type { PendingRecalls } from '../caches/PendingRecalls';
import { groupConversationId } from '../conversationIds';
import type { ImClient, Packet } from '../link/ImClient';
import { refusalText } from '../link/sendFailure';
import { sessionEpoch } from '../sessionResets';
import { sessionSlots } from '../sessionSlots';
import type { ConversationList, ConversationListParts } from './ConversationList';
import type { Deletions } from './Deletions';
import { changesGroup } from './GroupQuestions';
import { groupNoticeChange } from './groupNotice';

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

/** So long an alert waits for the list. */
const rowLimitMs = 3000;

export interface ConversationPacketsParts extends ConversationListParts {
  im: ImClient;
  recalls: PendingRecalls;
}

interface PacketHost {
  /** A message may be the first to come from somebody who has changed their name, or in a new group. */
  refreshSoon: () => void;
}

/** Keeps the conversation list and the message cache in step with what the service pushes. */
export class ConversationPackets {
  private alerts = Promise.resolve();

  constructor(
    private readonly parts: ConversationPacketsParts,
    private readonly list: ConversationList,
    private readonly deletions: Deletions,
    private readonly host: PacketHost,
  ) {
    // The message stands again: the service refused its recall, or never got it.
    parts.recalls.onRefused((original) => list.showMessage(original));
    parts.outbox.listen((event, message) => event === 'added' && list.showUnsent(message));
  }

  readonly onPacket = (packet: Packet): void => {
    const type = textOf(packet.type);
    const data = isMap(packet.data) ? packet.data : undefined;
    if (type === 'chat.recall_result' && intOf(packet.code) !== 0)
      return this.onRecallRefused(data ?? {}, textOf(packet.msg).trim());
    if (changesGroup(packet) && data) this.onGroupUpdate(data);
    if (changesGroup(packet) || type === 'friend.accept' || type === 'friend.delete')
      return void this.list.refresh();
    if (!data) return;
    if (type === 'chat.recalled' || type === 'chat.recall_result') return void this.onRecalled(data);
    if (type === 'chat.message') return this.withMessage(data, (message) => this.onIncoming(message));
    if (type === 'chat.sent') return this.withMessage(data, (message) => this.onSent(message));
    if (type === 'chat.message_update')
      return this.withMessage(data, (message) => void this.onUpdated(message));
  };

  private withMessage(data: JsonMap, handle: (message: ChatMessage) => void): void {
    const message = ChatMessage.fromJson(data);
    const { msgId, conversationId } = message;
    const isHidden = msgId && conversationId && this.parts.hidden.contains(conversationId, msgId);
    if (isHidden || this.deletions.takeBack(message)) return;
    if (message.isVisibleTo(this.parts.viewerUid())) handle(message);
  }

  /** The kept copy changes too: a chat asks for its newest page only, and the message may stand before that. */
  private async onUpdated(message: ChatMessage): Promise<void> {
    const { messages } = this.parts;
    const { msgId, conversationId } = message;
    this.list.showMessage(message);
    const epoch = sessionEpoch();
    if (!messages.isLoaded(conversationId)) await messages.ensureDiskLoaded(conversationId).catch(() => {});
    if (epoch !== sessionEpoch()) return;
    const isKept = messages.loadSync(conversationId).some((kept) => kept.msgId === msgId);
    if (isKept) void messages.upsert(conversationId, [message]);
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
    if (!known) return this.list.refreshSoon();
    const content = isMap(data.content) ? data.content : { text: '' };
    this.list.applyMessageRecalled(known.copyWith({ status: 'recalled', content }));
  }

  /**
   * A refusal that names no message means the only one that waits. An open chat says why; without one, as after a
   * start, it is said here.
   */
  private onRecallRefused(data: JsonMap, reason: string): void {
    const { recalls } = this.parts;
    const msgId = textOf(data.msg_id).trim() || (recalls.ids.length === 1 ? recalls.ids[0] : '');
    const original = msgId ? recalls.refuse(msgId) : undefined;
    if (original && !this.list.state.activeConversationId)
      sessionSlots.toast(refusalText(reason, original.isGroup), longToastMs);
  }

  private onIncoming(message: ChatMessage): void {
    if (message.conversationId) {
      void this.parts.messages.upsert(message.conversationId, [message]);
      this.showIncoming(message);
    }
    // In their order, though one may have to wait.
    this.alerts = this.alerts
      .then(() => this.alert(message))
      .catch((error) => debugLog('[im]', 'alert failed:', error));
    this.host.refreshSoon();
  }

  private onSent(message: ChatMessage): void {
    if (!message.conversationId) return;
    void this.parts.messages.upsert(message.conversationId, [message]);
    if (this.list.findConversation(message.conversationId)) this.list.showMessage(message);
    else void this.list.refresh();
  }

  private showIncoming(message: ChatMessage): void {
    const { list } = this;
    const { conversationId } = message;
    const isActive = conversationId === list.state.activeConversationId;
    const isSilent = message.isSystem ? silentEvents.has(message.systemEvent) : isHeardCall(message);
    const isMine = message.fromUid === this.parts.viewerUid();
    if (!isSilent && !isMine && !isActive) return list.countMessage(message, this.breaksThroughMute(message));
    list.showSeenMessage(message);
    if (!isSilent && !isMine) void list.markConversationRead(conversationId);
  }

  /** Whether a message in a muted conversation may alert all the same. */
  private breaksThroughMute(message: ChatMessage): boolean {
    const row = this.list.findConversation(message.conversationId);
    if (!row?.muted || !message.isGroup || !message.mentionsUser(this.parts.viewerUid())) return false;
    return message.atAll ? row.muteExceptAtAll : row.muteExceptAtMe;
  }

  private async alert(message: ChatMessage): Promise<void> {
    const { list, parts } = this;
    const epoch = sessionEpoch();
    // A first message, or one that comes while the app starts, is there before its chat: its name and whether it is
    // muted.
    if (message.conversationId && !list.findConversation(message.conversationId))
      await withTimeLimit(parts.clock, rowLimitMs, list.refresh(), undefined);
    if (epoch !== sessionEpoch()) return;
    sessionSlots.alertIncoming({
      message,
      myUid: parts.viewerUid(),
      activeConversationId: list.state.activeConversationId,
      inBackground: parts.im.inBackground,
      muted: list.findConversation(message.conversationId)?.muted ?? false,
      breaksThrough: this.breaksThroughMute(message),
      callRunning: sessionSlots.isCallRunning(),
    });
  }

  private onGroupUpdate({ event, group }: JsonMap): void {
    if (event !== 'profile' || !isMap(group)) return;
    const groupId = textOf(group.group_id);
    const { conversations, activeConversationId } = this.list.state;
    const isOfGroup = (row: ConversationItem) =>
      row.conversationId === groupConversationId(groupId) || row.groupId === groupId;
    const row = groupId ? conversations.find(isOfGroup) : undefined;
    const change = groupNoticeChange(group, this.parts.clock.now());
    if (!row || !change) return;
    const alerts = row.muted && row.muteExceptNotice && row.conversationId !== activeConversationId;
    this.list.replaceRow(row.copyWith({ ...change, mentionUnread: row.mentionUnread + (alerts ? 1 : 0) }));
  }
}

/** A call that the user has taken or declined is no news to them. */
function isHeardCall({ msgType, content }: ChatMessage): boolean {
  return msgType === 'call' && ['completed', 'rejected', 'failed'].includes(textOf(content.status));
}
