import { longToastMs } from '@/base';
import { ChatMessage } from '@/service';
import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';
import type { GroupSide } from './GroupSide';
import type { MessageFeed } from './MessageFeed';
import { canRecall, isManagerOf, isRecallable } from './recallRules';

interface RecallHost {
  changed(): void;
  nameOf(uid: number): string;
}

/** Recalls of the user: shown at once, and taken back when the service refuses. */
export class Recalls {
  constructor(
    private readonly parts: ChatParts,
    private readonly chat: ChatIdentity,
    private readonly feed: MessageFeed,
    private readonly side: GroupSide,
    private readonly host: RecallHost,
  ) {}

  isAllowed(message: ChatMessage): boolean {
    return canRecall(message, this.chat, this.side.group, this.parts.clock.now());
  }

  recall(message: ChatMessage): void {
    if (!this.isAllowed(message)) return;
    this.warnOffline();
    if (!this.send(message)) this.say('撤回失败，请稍后重试');
  }

  recallSelected(msgIds: ReadonlySet<string>): number {
    const chosen = this.feed.list.rows.filter((row) => msgIds.has(row.msgId) && isRecallable(row));
    if (!isManagerOf(this.chat, this.side.group)) this.say('仅群主或管理员可多选撤回');
    else if (chosen.length === 0) this.say('没有可撤回的消息');
    else {
      this.warnOffline();
      const count = chosen.filter((message) => this.send(message)).length;
      this.say(count > 0 ? `已撤回 ${count} 条消息` : '撤回失败，请稍后重试');
      return count;
    }
    return 0;
  }

  /** The service refused, or never heard of it. A row that has changed since is newer. */
  onRefused(original: ChatMessage): void {
    const row = this.feed.list.findById(original.msgId);
    if (!row?.isRecalled) return;
    this.feed.list.replace(row, original);
    this.host.changed();
  }

  /** False when the recall can't even wait for the link; the message then stands as it was. */
  private send({ msgId }: ChatMessage): boolean {
    const { im, recalls, conversationList } = this.parts;
    const original = this.feed.list.findById(msgId);
    if (!original) return false;
    const { myUid } = this.chat;
    const content = {
      text: '',
      recall_by: myUid,
      recall_by_name: this.host.nameOf(myUid),
      owner_recall: isManagerOf(this.chat, this.side.group) && original.fromUid !== myUid,
    };
    const shown = original.copyWith({ status: 'recalled', content });
    recalls.begin(withConversation(original, this.chat), shown);
    this.feed.list.replace(original, shown);
    this.host.changed();
    conversationList.applyMessageRecalled(withConversation(shown, this.chat));
    if (im.recall(msgId)) return true;
    recalls.refuse(msgId);
    return false;
  }

  private warnOffline(): void {
    if (!this.parts.im.isUp) this.say('网络未连接，撤回将在恢复后自动完成');
  }

  private say(text: string): void {
    this.parts.toast(text, longToastMs);
  }
}

/** The session keeps messages by conversation, which the service sometimes leaves out. */
export function withConversation(message: ChatMessage, chat: ChatIdentity): ChatMessage {
  return message.conversationId ? message : new ChatMessage(message, { conversationId: chat.conversationId });
}
