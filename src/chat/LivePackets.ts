import { intOf, isMap, type JsonMap, longToastMs, textOf } from '@/base';
import { ChatMessage } from '@/service';
import { needsFriendVerify, type Packet, refusalText, sessionSlots } from '@/session';
import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';
import type { GroupSide } from './GroupSide';
import type { MessageFeed } from './MessageFeed';
import { type ReadReceipts, withStatus } from './ReadReceipts';
import { withConversation } from './Recalls';

interface LiveHost {
  isTopmost(): boolean;
  changed(): void;
  /** A new message has joined the chat, whether or not its stretch is on display. */
  arrived(isMine: boolean): void;
}

/** Keeps one chat in step with what the service pushes. */
export class LivePackets {
  constructor(
    private readonly parts: ChatParts,
    private readonly chat: ChatIdentity,
    private readonly feed: MessageFeed,
    private readonly side: GroupSide,
    private readonly receipts: ReadReceipts,
    private readonly host: LiveHost,
  ) {}

  onPacket(packet: Packet): void {
    const type = textOf(packet.type);
    const data = isMap(packet.data) ? packet.data : undefined;
    if (type === 'chat.recall_result' && intOf(packet.code) !== 0) return this.tellRefusal(packet);
    if (!data) return;
    switch (type) {
      case 'sys':
        if (data.event === 'chat_send_failed') this.tellFailure(packet);
        return;
      case 'group.update':
        return this.side.onUpdate(data);
      case 'chat.history_result':
        return this.feed.history.onResult(data);
      case 'chat.message':
      case 'chat.sent':
      case 'chat.message_update':
        return this.onMessage(ChatMessage.fromJson(data), type === 'chat.message_update');
      case 'chat.status':
        return this.onStatus(data);
      case 'chat.recalled':
      case 'chat.recall_result':
        return this.onRecalled(data);
    }
  }

  private onMessage(message: ChatMessage, isUpdate: boolean): void {
    const { feed, chat } = this;
    if (!feed.filter.shows(message) || !chat.owns(message)) return;
    const isMine = message.fromUid === chat.myUid;
    const isKnown = feed.list.find(message) !== undefined;
    const isNew = !isKnown && !isUpdate;
    if (isNew && isMine) feed.showNewest();
    const row = feed.put(message);
    this.host.changed();
    if (isNew && (isMine || !message.isSystem)) this.host.arrived(isMine);
    if (!row) return;
    if (!isUpdate && !isMine && !message.isSystem) this.receipts.acknowledge([row]);
    if (row.isImage || row.isVideo) sessionSlots.warmMessageMedia([row]);
    // New messages are kept by the session already; here only what this chat knows better.
    if (isUpdate || row !== message || !message.conversationId) this.keep(row);
  }

  private onStatus(data: JsonMap): void {
    const { list } = this.feed;
    const id = textOf(data.msg_id);
    const row = list.findById(id) ?? list.findOwn(id, this.chat.myUid);
    if (!row) return;
    const next = withStatus(row, data, this.chat.isGroup);
    this.replace(row, next);
    this.keep(next);
  }

  private onRecalled(data: JsonMap): void {
    const row = this.feed.list.findById(textOf(data.msg_id).trim());
    if (!row) return;
    const content = { text: '', ...(isMap(data.content) ? data.content : row.content) };
    const recalled = row.copyWith({ status: 'recalled', content });
    this.parts.recalls.confirm(row.msgId);
    this.replace(row, recalled);
    this.parts.conversationList.applyMessageRecalled(withConversation(recalled, this.chat));
  }

  /** The session brings the message back; the chat says why. */
  private tellRefusal(packet: Packet): void {
    const msgId = isMap(packet.data) ? textOf(packet.data.msg_id) : '';
    // Whoever has deleted a message on its way has asked for no recall.
    if (this.parts.outbox.withdrawn.all().some(({ message }) => message.msgId === msgId)) return;
    if (this.host.isTopmost())
      this.parts.toast(refusalText(textOf(packet.msg).trim(), this.chat.isGroup), longToastMs);
  }

  private tellFailure(packet: Packet): void {
    // A message that waits for friendship says so itself, in its row.
    if (!needsFriendVerify(packet) && this.host.isTopmost())
      this.parts.toast(textOf(packet.msg, '发送失败'), longToastMs);
  }

  private replace(row: ChatMessage, message: ChatMessage): void {
    this.feed.list.replace(row, message);
    this.host.changed();
  }

  private keep(message: ChatMessage): void {
    void this.parts.messages.upsert(this.chat.conversationId, [message]);
  }
}
