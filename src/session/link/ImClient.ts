import { debugLog, encodeJson, type JsonMap } from '@/base';
import { CallQueue } from './CallQueue';
import { type ChatFrame, ChatQueue } from './ChatQueue';
import { ImLink, type LinkParts, type Packet } from './ImLink';

export type { Packet } from './ImLink';

/** The live connection to the service: what goes out over the link, and how. */
export class ImClient extends ImLink {
  /** Where the messages come from that wait to be sent. */
  messages: { take(): string | undefined } = { take: () => undefined };
  private readonly chatQueue: ChatQueue;
  private readonly callQueue: CallQueue;
  /** The token of the session whose frames wait in the queues. */
  private queuedFor = '';

  constructor(parts: LinkParts) {
    super(parts);
    const isUp = () => this.isUp;
    const write = (text: string) => this.write(text);
    this.chatQueue = new ChatQueue(parts.clock, isUp, write, () => this.messages.take());
    this.callQueue = new CallQueue(isUp, write);
  }

  override connect(token: string): Promise<void> {
    if (token !== this.queuedFor) this.clearQueues();
    this.queuedFor = token;
    return super.connect(token);
  }

  /** The session is over, and with it what waited to be sent. */
  disconnect(): void {
    this.clearQueues();
    this.invalidateAuth();
  }

  /** False when the packet was neither sent nor kept for later. */
  send(type: string, data: JsonMap): boolean {
    if (!this.token) {
      debugLog('[im]', 'send skipped, signed out:', type);
      return false;
    }
    const text = encodeJson({ type, data });
    if (type === 'chat.recall' || type === 'chat.ack') {
      if (!this.isUp || !this.write(text)) this.queueChat(frameOf(type, data));
      return true;
    }
    if (type.startsWith('call.')) {
      this.callQueue.add(text);
      this.release(this.callQueue, 'call');
      return true;
    }
    if (this.isUp) return this.write(text);
    debugLog('[im]', 'send skipped, not connected:', type);
    this.kick();
    return false;
  }

  /** Messages are waiting at their source. */
  sendMessages(): void {
    if (!this.token) return;
    if (this.isUp) this.chatQueue.run();
    else this.kick();
  }

  /** For what the service has answered to a request: everybody hears it as if it had come over the link. */
  receiveOwn(packet: Packet): void {
    this.emit(packet);
  }

  recall(msgId: string): boolean {
    const id = msgId.trim();
    return id !== '' && this.send('chat.recall', { msg_id: id });
  }

  /** Recalls as many as there may be, at a pace that the service accepts. */
  recallAll(msgIds: readonly string[]): void {
    for (const id of msgIds) this.queueChat(frameOf('chat.recall', { msg_id: id }));
  }

  history(of: { peerUid?: number; groupId?: string; conversationId?: string; beforeMsgId?: string }): void {
    this.send('chat.history', {
      peer_uid: of.peerUid ?? null,
      group_id: of.groupId ?? null,
      conversation_id: of.conversationId ?? null,
      before_msg_id: of.beforeMsgId ?? null,
      limit: 30,
    });
  }

  pullOffline(): boolean {
    return this.send('chat.pull', { limit: 50 });
  }

  protected override flush(): void {
    this.chatQueue.run();
    this.callQueue.run();
  }

  private queueChat(frame: ChatFrame): void {
    const dropped = this.chatQueue.add(frame);
    this.release(this.chatQueue, 'offline');
    if (dropped?.ifLost) this.emit(dropped.ifLost);
  }

  private release(queue: ChatQueue | CallQueue, kind: string): void {
    if (this.isUp) {
      queue.run();
    } else {
      debugLog('[im]', `queued ${kind} send (${queue.length})`);
      this.kick();
    }
  }

  private clearQueues(): void {
    this.chatQueue.clear();
    this.callQueue.clear();
  }
}

function frameOf(type: string, data: JsonMap): ChatFrame {
  const ifLost = type === 'chat.recall' ? { type: 'chat.recall_result', code: -1, data } : undefined;
  return { text: encodeJson({ type, data }), ifLost };
}
