import { intOf, type JsonMap, textOf } from '@/base';
import type { ChatMessage } from '@/service';
import { type ImClient, isPending, readersOf } from '@/session';

const batchSize = 80;

/** Tells the service which messages the user has seen, each once for as long as the link holds. */
export class ReadReceipts {
  private told = new Set<string>();
  /** Shown while the user looked elsewhere. */
  private waiting: string[] = [];

  constructor(
    private readonly im: ImClient,
    private readonly myUid: number,
    private readonly isGroup: boolean,
    private readonly isSeen: () => boolean,
  ) {}

  acknowledge(messages: readonly ChatMessage[]): void {
    for (const message of messages) {
      const { msgId } = message;
      if (!this.isOwed(message) || this.told.has(msgId)) continue;
      this.told.add(msgId);
      this.waiting.push(msgId);
    }
    this.flush();
  }

  flush(): void {
    if (!this.isSeen()) return;
    const ids = this.waiting;
    this.waiting = [];
    for (let start = 0; start < ids.length; start += batchSize)
      this.im.send('chat.ack', { msg_ids: ids.slice(start, start + batchSize), status: 'read' });
  }

  /** The link was lost, and perhaps receipts with it: the next lists are acknowledged again. */
  startOver(): void {
    this.told = new Set(this.waiting);
  }

  private isOwed(message: ChatMessage): boolean {
    if (message.fromUid === this.myUid || message.isRecalled || message.isSystem) return false;
    if (!message.msgId.trim() || isPending(message)) return false;
    return this.isGroup || message.status !== 'read';
  }
}

/** A row after the service said that somebody received or read it. */
export function withStatus(row: ChatMessage, data: JsonMap, isGroup: boolean): ChatMessage {
  const readerUid = intOf(data.by_uid);
  const isNewReader = readerUid > 0 && !row.readUids.includes(readerUid);
  const readUids = isNewReader ? [...row.readUids, readerUid] : row.readUids;
  const given = intOf(data.read_count);
  const receivers = intOf(data.receiver_count);
  return row.copyWith({
    readUids,
    readCount: given >= 1 ? given : Math.max(readersOf(row), readUids.length),
    status: (!isGroup && textOf(data.status)) || row.status,
    receiverCount: receivers >= 1 ? receivers : row.receiverCount,
  });
}

/** Read figures never fall, except when members have left the group: then the service's copy tells them all. */
export function withFewerReceivers(row: ChatMessage, copy: ChatMessage): ChatMessage {
  if (copy.receiverCount < 1 || copy.receiverCount === row.receiverCount) return row;
  return row.copyWith({
    readUids: copy.readUids.length > 0 ? copy.readUids : row.readUids,
    readCount: readersOf(copy) || row.readCount,
    receiverCount: copy.receiverCount,
  });
}
