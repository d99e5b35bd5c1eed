import type { ChatMessage } from '@/service';

/**
 * Recalls that are shown already but not confirmed by the service. They live apart from the stored messages and
 * longer than a chat page: a refused recall, or one that never left the device, must not stay on it for ever.
 */
export class PendingRecalls {
  private readonly entries = new Map<string, { original: ChatMessage; shown: ChatMessage }>();
  private readonly refusalListeners = new Set<(original: ChatMessage) => void>();

  /** `shown` is the recalled form. A second recall of the same message keeps the first original. */
  begin(original: ChatMessage, shown: ChatMessage): void {
    if (!this.entries.has(original.msgId)) this.entries.set(original.msgId, { original, shown });
  }

  confirm(msgId: string): void {
    this.entries.delete(msgId);
  }

  /** Tells whoever shows the message that it stands as it was, and gives it. */
  refuse(msgId: string): ChatMessage | undefined {
    const original = this.entries.get(msgId)?.original;
    if (!original) return undefined;
    this.entries.delete(msgId);
    for (const listener of [...this.refusalListeners]) listener(original);
    return original;
  }

  onRefused(listener: (original: ChatMessage) => void): () => void {
    this.refusalListeners.add(listener);
    return () => this.refusalListeners.delete(listener);
  }

  get ids(): string[] {
    return [...this.entries.keys()];
  }

  clear(): void {
    this.entries.clear();
  }

  /** The message as the user sees it. */
  toShown(message: ChatMessage): ChatMessage {
    const entry = this.entries.get(message.msgId);
    if (!entry || message.isRecalled) return message;
    return message.copyWith({ status: entry.shown.status, content: entry.shown.content });
  }

  /** The message as it may be stored. A recall in any other form than the one shown is the service's own. */
  toStored(message: ChatMessage): ChatMessage {
    const entry = this.entries.get(message.msgId);
    if (!entry || !message.isRecalled) return message;
    if (message.content === entry.shown.content)
      return message.copyWith({ status: entry.original.status, content: entry.original.content });
    this.entries.delete(message.msgId);
    return message;
  }
}
