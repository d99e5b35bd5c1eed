import type { ChatMessage, ConversationItem } from '@/service';

/**
 * Tells which messages an unread count holds already. The same message reaches the device in several ways: pushed,
 * in the service's count, and again after the link was down.
 */
export class UnreadCounts {
  /** Conversations read here while the service may still count their messages, with the newest time then. */
  private readonly readUpTo = new Map<string, string>();
  /** The time of the newest message in the service's count of a conversation. */
  private readonly countedUpTo = new Map<string, string>();
  /** The messages that came since, by conversation. */
  private readonly seen = new Map<string, Set<string>>();

  markRead(conversationId: string, newestAt: string): void {
    this.readUpTo.set(conversationId, newestAt);
  }

  markUnread(conversationId: string): void {
    this.readUpTo.delete(conversationId);
  }

  /** Keeps how far the row's count reaches. Its time may then say something else. */
  countTo({ conversationId, updatedAt }: ConversationItem): string {
    const countedUpTo = this.countedUpTo.get(conversationId) ?? updatedAt;
    this.countedUpTo.set(conversationId, countedUpTo);
    return countedUpTo;
  }

  /** Takes a message in, and tells whether the row's count lacks it. */
  take(row: ConversationItem, { msgId, createdAt }: ChatMessage): boolean {
    const { conversationId } = row;
    const countedUpTo = this.countTo(row);
    const seen = this.seen.get(conversationId) ?? new Set();
    this.seen.set(conversationId, seen);
    if (seen.has(msgId) || (createdAt && createdAt <= countedUpTo)) return false;
    if (msgId) seen.add(msgId);
    return true;
  }

  /** Takes in the count that the service gave, and tells whether all of it has been read here. */
  isRead({ conversationId, updatedAt, unread }: ConversationItem): boolean {
    this.countedUpTo.set(conversationId, updatedAt);
    this.seen.delete(conversationId);
    const readUpTo = this.readUpTo.get(conversationId);
    const isRead = readUpTo !== undefined && updatedAt <= readUpTo;
    if (!isRead || unread < 1) this.readUpTo.delete(conversationId);
    return isRead;
  }

  clear(): void {
    this.readUpTo.clear();
    this.countedUpTo.clear();
    this.seen.clear();
  }
}
