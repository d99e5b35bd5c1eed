import { intOf, isMap, type JsonMap, lineOf, textOf } from '@/base';
import { type ChatMessageFields, MessageFacts, userIds } from './MessageFacts';
import { wordsFor } from './wordsFor';

/** A chat message of any kind. It never changes; a new state is a new message. */
export class ChatMessage extends MessageFacts {
  static fromJson(map: JsonMap): ChatMessage {
    const readUids = [...new Set(userIds(map.read_uids))];
    const readCount = intOf(map.read_count);
    return new ChatMessage({
      msgId: textOf(map.msg_id),
      fromUid: intOf(map.from_uid),
      toUid: intOf(map.to_uid),
      conversationId: textOf(map.conversation_id),
      msgType: textOf(map.msg_type, 'text'),
      content: isMap(map.content) ? { ...map.content } : { text: textOf(map.content) },
      chatType: textOf(map.chat_type, 'private'),
      groupId: textOf(map.group_id),
      status: textOf(map.status, 'sent'),
      createdAt: textOf(map.created_at),
      clientMsgId: textOf(map.client_msg_id),
      visibleUids: userIds(map.visible_uids),
      readUids,
      readCount: readCount < 1 ? readUids.length : readCount,
      receiverCount: intOf(map.receiver_count),
    });
  }

  toJson(): JsonMap {
    return {
      msg_id: this.msgId,
      from_uid: this.fromUid,
      to_uid: this.toUid,
      conversation_id: this.conversationId,
      msg_type: this.msgType,
      content: this.content,
      chat_type: this.chatType,
      group_id: this.groupId,
      status: this.status,
      created_at: this.createdAt,
      client_msg_id: this.clientMsgId,
      ...(this.visibleUids.length > 0 && { visible_uids: [...this.visibleUids] }),
      ...(this.readUids.length > 0 && { read_uids: [...this.readUids] }),
      ...(this.readCount > 0 && { read_count: this.readCount }),
      ...(this.receiverCount > 0 && { receiver_count: this.receiverCount }),
    };
  }

  copyWith(
    changes: Partial<
      Pick<ChatMessageFields, 'content' | 'readCount' | 'readUids' | 'receiverCount' | 'status'>
    >,
  ): ChatMessage {
    return new ChatMessage(this, changes);
  }

  isVisibleTo(uid: number): boolean {
    return this.visibleUids.length === 0 || (uid > 0 && this.visibleUids.includes(uid));
  }

  mentionsUser(uid: number): boolean {
    return uid > 0 && (this.atAll || this.atUids.includes(uid));
  }

  /** What the user took out of this red packet. */
  myClaimFen(uid: number): number {
    const mine = intOf(this.content.my_claim_fen);
    if (mine > 0) return mine;
    const claims = this.content.claims;
    if (uid <= 0 || !Array.isArray(claims)) return 0;
    return intOf(claims.filter(isMap).find((claim) => intOf(claim.uid) === uid)?.fen);
  }

  /** Whether the user has taken something out of this red packet, which may be known before the amount is. */
  hasClaimed(uid: number): boolean {
    const { claimed_by_me, claimer_uids } = this.content;
    if (claimed_by_me === true || this.myClaimFen(uid) > 0) return true;
    return Array.isArray(claimer_uids) && claimer_uids.some((claimer) => intOf(claimer, -1) === uid);
  }

  /** All that the message says to this user. */
  wordsFor(viewerUid: number): string {
    return wordsFor(this, viewerUid);
  }
  /** The line that conversation rows and notices show to this user. */
  previewTextFor(viewerUid: number): string {
    return lineOf(this.wordsFor(viewerUid));
  }
  get previewText(): string {
    return this.previewTextFor(0);
  }
}
