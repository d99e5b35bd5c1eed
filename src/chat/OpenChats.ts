import type { Lifecycle } from '@/platform';
import type { ConversationList } from '@/session';

export interface OpenChat {
  readonly conversationId: string;
  /** The user looks at this chat from now on. */
  onSeen(): void;
}

/**
 * The chats that are open above each other. The topmost is the session's active conversation, but only while the
 * app is in front: what arrives in the background is not read, and has to alert.
 */
export class OpenChats {
  private chats: readonly OpenChat[] = [];
  private seen: OpenChat | undefined;

  constructor(
    private readonly conversationList: ConversationList,
    private readonly lifecycle: Lifecycle,
  ) {
    lifecycle.onForegroundChange(() => this.look());
  }

  add(chat: OpenChat): void {
    this.chats = [...this.chats, chat];
    this.look();
  }

  remove(chat: OpenChat): void {
    this.chats = this.chats.filter((other) => other !== chat);
    this.look();
  }

  isSeen(chat: OpenChat): boolean {
    return this.seen === chat;
  }

  /** The topmost chat speaks for all, so that the user isn't told twice. */
  isTopmost(chat: OpenChat): boolean {
    return this.chats.at(-1) === chat;
  }

  private look(): void {
    const seen = this.lifecycle.isForeground ? this.chats.at(-1) : undefined;
    if (seen === this.seen) return;
    this.seen = seen;
    this.conversationList.setActiveConversation(seen?.conversationId || null);
    seen?.onSeen();
  }
}
