/*
 * Turns what the app wants to send into packets and decides for each kind whether it is written
 * now, queued until the link is up, or refused. Chat messages, recalls and acks can wait in the
 * chat queue and call packets in a queue of their own, while anything else goes out only over a
 * link that is up. Chat messages are also kept in the outbox, from which `flush` puts the
 * unconfirmed ones back before both queues run. The queues belong to one token, so `connect` with
 * another token empties them before the new link begins.
 */
import { debugLog, encodeJson, type JsonMap, textOf } from '@/base';
import { CallQueue } from './CallQueue';
import { type ChatFrame, ChatQueue } from './ChatQueue';
import {
  chatPacket,
  documentContent,
  type FileMessage,
  type ImageMessage,
  imageContent,
  receiver,
  type SentMessage,
  type VideoMessage,
  type VoiceMessage,
  videoContent,
  voiceContent,
} from './chatPackets';
import { ImLink, type Surroundings } from './ImLink';
import type { Outbox } from './Outbox';

export type { Packet } from './ImLink';

/** The live connection to the service: what goes out over the link, and how. */
export class ImClient extends ImLink {
  private readonly clock;
  private readonly chatQueue: ChatQueue;
  private readonly callQueue: CallQueue;
  /** The token of the session whose frames wait in the queues. */
  private queuedFor = '';
  private lastIdMs = 0;
  /**
   * One number from 0 to 65535 for the life of this client. It only goes into the ids that
   * `sendImage` makes.
   */
  private readonly idSuffix = Math.floor(Math.random() * 0x10000);

  constructor(
    around: Surroundings,
    private readonly outbox: Outbox,
  ) {
    super(around);
    this.clock = around.clock;
    // The queues get functions instead of values, so they see the state of the link at the moment
    // they ask.
    const isUp = () => this.isUp;
    const write = (text: string) => this.write(text);
    this.chatQueue = new ChatQueue(around.clock, isUp, write);
    this.callQueue = new CallQueue(isUp, write);
    // The first to hear, so that everybody else finds the outbox up to date.
    this.onPacket((packet) => outbox.onPacket(packet));
  }

  override connect(token: string): Promise<void> {
    // Connecting again with the same token keeps what waits. For another token the queues must be
    // empty before the link starts, or frames of one session would go out in the next.
    if (token !== this.queuedFor) this.clearQueues();
    this.queuedFor = token;
    return super.connect(token);
  }

  /** The session is over, and with it what waited to be sent. */
  disconnect(): void {
    // The outbox isn't touched: its unconfirmed messages come back with a later `flush`. Recalls
    // and acks that waited here are gone.
    this.clearQueues();
    this.invalidateAuth();
  }

  /** False when the packet was neither sent nor kept for later. */
  send(type: string, data: JsonMap): boolean {
    // Comes before everything else, so a chat message sent while signed out doesn't reach the
    // outbox either.
    if (!this.token) {
      debugLog('[im]', 'send skipped, signed out:', type);
      return false;
    }
    const text = encodeJson({ type, data });
    if (type === 'chat.send') {
      // The outbox comes first. If the queue drops this frame, the failure that `queueChat` emits
      // must find an entry to mark as failed.
      this.outbox.add(data, text);
      this.queueChat(messageFrame(textOf(data.client_msg_id), text));
      return true;
    }
    if (type === 'chat.recall' || type === 'chat.ack') {
      // A recall that the queue drops is reported like an answer with code -1; an ack is dropped
      // silently. Both are written past the queue while the link is up, and join it only when that
      // fails.
      const ifLost = type === 'chat.recall' ? { type: 'chat.recall_result', code: -1, data } : undefined;
      if (!this.isUp || !this.write(text)) this.queueChat({ text, ifLost });
      return true;
    }
    if (type.startsWith('call.')) {
      // A call packet goes through its queue even when the link is up, so it can't overtake
      // earlier ones that still wait there.
      this.callQueue.add(text);
      this.release(this.callQueue, 'call');
      return true;
    }
    if (this.isUp) return this.write(text);
    debugLog('[im]', 'send skipped, not connected:', type);
    this.kick();
    return false;
  }

  /**
   * Passing an earlier `clientMsgId` repeats that message instead of making a new one. The result
   * of `send` isn't handed on.
   */
  sendChat(
    text: string,
    toUid: number,
    { clientMsgId = this.newId(), conversationId, quote }: SentMessage & { quote?: JsonMap } = {},
  ): void {
    const content = { text, ...(quote && { quote }) };
    this.send('chat.send', chatPacket({ to_uid: toUid }, 'text', content, clientMsgId, conversationId));
  }

  /**
   * No conversation id is given here; the outbox derives it from the group id.
   */
  sendGroupChat(
    groupId: string,
    text: string,
    {
      atAll = false,
      atUids = [],
      clientMsgId = this.newId(),
      quote,
    }: { atAll?: boolean; atUids?: number[]; clientMsgId?: string; quote?: JsonMap } = {},
  ): void {
    const content = { text, at_all: atAll, at_uids: atUids, ...(quote && { quote }) };
    this.send('chat.send', chatPacket({ group_id: groupId }, 'text', content, clientMsgId));
  }

  sendImage(image: ImageMessage): void {
    // With the id c_5000 and the suffix 42 this gives c_5000000_42. It is set before `sendMedia`,
    // which would otherwise make a plain id.
    const clientMsgId = image.clientMsgId ?? `${this.newId()}000_${this.idSuffix}`;
    this.sendMedia({ ...image, clientMsgId }, 'image', imageContent(image));
  }

  sendVideo(video: VideoMessage): void {
    this.sendMedia(video, 'video', videoContent(video));
  }

  sendVoice(voice: VoiceMessage): void {
    this.sendMedia(voice, 'voice', voiceContent(voice));
  }

  sendFile(file: FileMessage): void {
    this.sendMedia(file, 'file', documentContent(file));
  }

  sendChatHistory(clientMsgId: string, content: JsonMap, to: SentMessage): void {
    this.forwardMessage(clientMsgId, content, 'chat_history', to);
  }

  forwardMessage(clientMsgId: string, content: JsonMap, msgType: string, to: SentMessage): void {
    this.send('chat.send', chatPacket(receiver(to), msgType, content, clientMsgId));
  }

  /**
   * A blank id sends nothing and gives false. True may also mean that the recall is only queued.
   */
  recall(msgId: string): boolean {
    const id = msgId.trim();
    return id !== '' && this.send('chat.recall', { msg_id: id });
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

  /** What went out over an earlier link may never have arrived; the service takes a repeated message once. */
  protected override flush(): void {
    const unconfirmed = this.outbox.waiting();
    // The outbox stores the text alone, so each frame gets its failure packet anew. The order is
    // that of sending.
    this.chatQueue.putBack(unconfirmed.map(({ clientMsgId, frame }) => messageFrame(clientMsgId, frame)));
    this.chatQueue.run();
    this.callQueue.run();
  }

  private sendMedia(message: SentMessage, msgType: string, content: JsonMap): void {
    const { clientMsgId = this.newId(), conversationId } = message;
    this.send('chat.send', chatPacket(receiver(message), msgType, content, clientMsgId, conversationId));
  }

  private queueChat(frame: ChatFrame): void {
    // A frame that the queue gave up is reported as if the service had answered, after the rest
    // had its chance to go out.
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

  /** The service and the peers know a message by this id, so no two of one sender may be alike. */
  private newId(): string {
    // If the clock reads 1000 twice, the ids are c_1000 and c_1001. If it then falls back to 900,
    // the next is c_1002.
    this.lastIdMs = Math.max(this.clock.now(), this.lastIdMs + 1);
    return `c_${this.lastIdMs}`;
  }
}

/**
 * The packet has the shape by which `Outbox.onPacket` recognizes a failed message.
 */
function messageFrame(clientMsgId: string, text: string): ChatFrame {
  const lost = { event: 'chat_send_failed', client_msg_id: clientMsgId };
  return { text, ifLost: { type: 'sys', data: lost } };
}
