import { intOf, type JsonMap, textOf } from '@/base';
import type { ParamsOf } from '@/nav';
import type { ChatMessage } from '@/service';
import { FileTransferHelper, groupConversationId, privateConversationId } from '@/session';

/** What a chat is opened with. */
export type ChatTarget = Readonly<Omit<ParamsOf<'chat'>, 'locateMsgId'>>;

/** Which conversation a chat shows, and what belongs to it. */
export class ChatIdentity {
  readonly peerUid: number;
  readonly groupId: string;
  /** Empty when there is no conversation, as while signed out. */
  readonly conversationId: string;
  readonly isGroup: boolean;
  readonly isFileHelper: boolean;
  readonly isSelfChat: boolean;

  constructor(
    target: ChatTarget,
    readonly myUid: number,
  ) {
    this.peerUid = target.peerUid ?? 0;
    this.groupId = target.groupId ?? '';
    this.isGroup = this.groupId !== '';
    this.conversationId = target.conversationId?.trim() || this.ownConversationId();
    this.isFileHelper = FileTransferHelper.isHelperCid(this.conversationId, myUid);
    this.isSelfChat = !this.isGroup && !this.isFileHelper && myUid > 0 && this.peerUid === myUid;
  }

  get isSelfLike(): boolean {
    return this.isSelfChat || this.isFileHelper;
  }

  /** How the service is told which history is meant. */
  get historyKeys(): { peerUid?: number; groupId?: string; conversationId?: string } {
    const { peerUid, groupId, conversationId } = this;
    if (this.isGroup) return { groupId };
    return this.isFileHelper ? { peerUid, conversationId } : { peerUid };
  }

  owns(message: ChatMessage): boolean {
    if (message.conversationId) return message.conversationId === this.conversationId;
    if (this.isGroup) return message.groupId === this.groupId;
    const sides = [message.fromUid, message.toUid];
    return !message.groupId && sides.includes(this.peerUid) && sides.includes(this.myUid);
  }

  /** Whether a history reply repeats the keys that this chat asks with; undefined when it repeats none. */
  isAskedBy(reply: JsonMap): boolean | undefined {
    if (!('peer_uid' in reply || 'group_id' in reply || 'conversation_id' in reply)) return undefined;
    const { peerUid = 0, groupId = '', conversationId = '' } = this.historyKeys;
    return (
      intOf(reply.peer_uid) === peerUid &&
      textOf(reply.group_id) === groupId &&
      textOf(reply.conversation_id) === conversationId
    );
  }

  private ownConversationId(): string {
    return groupConversationId(this.groupId) || privateConversationId(this.myUid, this.peerUid);
  }
}
