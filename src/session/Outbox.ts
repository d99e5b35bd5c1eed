import { type Clock, compareText, debugLog, encodeJson, intOf, isMap, type JsonMap, textOf } from '@/base';
import type { Preferences } from '@/platform';
import { ChatMessage } from '@/service';
import { groupConversationId, privateConversationId } from './conversationIds';
import type { Packet } from './ImLink';
import { decodeStored } from './LocalDatabase';
import { asFailed, needsFriendVerify } from './sendFailure';

interface Entry {
  message: ChatMessage;
  /** The text that goes over the link; empty once the message has failed. */
  frame: string;
}

/**
 * The messages of the signed-in user that the service hasn't confirmed: those on their way until it answers, and
 * those that failed until the user deletes them. They outlive the page and wait for their user's next session. Each
 * has a preference of its own, so that two tabs don't undo each other's.
 */
export class Outbox {
  constructor(
    private readonly clock: Clock,
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  /** Keeps the data of a "chat.send" packet, and the frame that carries it. */
  add(data: JsonMap, frame: string): void {
    const clientMsgId = textOf(data.client_msg_id);
    const fromUid = this.myUid();
    const groupId = textOf(data.group_id);
    // Later than all others, whatever the clock says: this is the order in which they are sent.
    const lastMs = Math.max(0, ...this.entries().map(({ message }) => Date.parse(message.createdAt)));
    const message = ChatMessage.fromJson({
      ...data,
      msg_id: /^(c|local)_/.test(clientMsgId) ? clientMsgId : `local_${clientMsgId}`,
      from_uid: fromUid,
      conversation_id:
        textOf(data.conversation_id) ||
        groupConversationId(groupId) ||
        privateConversationId(fromUid, intOf(data.to_uid)),
      chat_type: groupId ? 'group' : 'private',
      status: 'sending',
      created_at: new Date(Math.max(this.clock.now(), lastMs + 1)).toISOString(),
    });
    this.keep({ message, frame });
  }

  addFailed(message: ChatMessage): void {
    this.keep({ message, frame: '' });
  }

  /** What is on its way, in the order of sending. */
  waiting(): { clientMsgId: string; frame: string }[] {
    return this.entries()
      .filter(({ frame }) => frame)
      .map(({ message, frame }) => ({ clientMsgId: message.clientMsgId, frame }));
  }

  messagesOf(conversationId: string): ChatMessage[] {
    return this.entries()
      .map(({ message }) => message)
      .filter((message) => message.conversationId === conversationId);
  }

  /** Forgets messages that failed; one on its way can't be called back. */
  forgetFailed(isGone: (message: ChatMessage) => boolean): void {
    for (const { message, frame } of this.entries())
      if (!frame && isGone(message)) this.write(message.clientMsgId, null);
  }

  onPacket(packet: Packet): void {
    const { type, data } = packet;
    if (!isMap(data)) return;
    const clientMsgId = textOf(data.client_msg_id).trim();
    if (type === 'sys' && data.event === 'chat_send_failed') {
      this.fail(clientMsgId, needsFriendVerify(packet));
    } else if (type === 'chat.sent' || (type === 'chat.message' && intOf(data.from_uid) === this.myUid())) {
      if (this.find(clientMsgId)) this.write(clientMsgId, null);
    }
  }

  /** The message moves to the present, so that the user finds the failure at the end of the chat. */
  private fail(clientMsgId: string, needFriendVerify: boolean): void {
    const entry = this.find(clientMsgId);
    if (!entry?.frame) return;
    const createdAt = new Date(this.clock.now()).toISOString();
    this.addFailed(new ChatMessage(asFailed(entry.message, needFriendVerify), { createdAt }));
  }

  private entries(): Entry[] {
    const prefix = this.keyOf('');
    return this.preferences
      .keys()
      .filter((key) => key.startsWith(prefix))
      .flatMap((key) => this.find(key.slice(prefix.length)) ?? [])
      .sort((a, b) => compareText(a.message.createdAt, b.message.createdAt));
  }

  private find(clientMsgId: string): Entry | undefined {
    const stored = decodeStored(this.preferences.getString(this.keyOf(clientMsgId)) ?? '');
    if (!isMap(stored) || !isMap(stored.message)) return undefined;
    return { message: ChatMessage.fromJson(stored.message), frame: textOf(stored.frame) };
  }

  private keep({ message, frame }: Entry): void {
    this.write(message.clientMsgId, encodeJson({ message: message.toJson(), frame }));
  }

  /** Memory knows it at once, and the device a moment later. */
  private write(clientMsgId: string, value: string | null): void {
    if (!clientMsgId || this.myUid() < 1) return;
    this.preferences
      .write({ [this.keyOf(clientMsgId)]: value })
      .catch((error) => debugLog('[im]', 'outbox not stored:', error));
  }

  private keyOf(clientMsgId: string): string {
    return `im_outbox_${this.myUid()}_${clientMsgId}`;
  }
}
