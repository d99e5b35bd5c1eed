import { debugLog, encodeJson, isMap, type JsonMap } from '@/base';
import type { Preferences } from '@/platform';
import { ChatMessage } from '@/service';
import { decodeStored } from './LocalDatabase';

interface Entry {
  original: ChatMessage;
  shown: ChatMessage;
}

const prefixOf = (uid: number) => `im_recall_${uid}_`;

/**
 * Recalls that are shown already but not confirmed by the service. They live apart from the stored messages: a refused
 * recall must not stay on the device for ever. Each account keeps its own until the service has answered, and each
 * recall has a preference of its own, so that two tabs don't undo each other's.
 */
export class PendingRecalls {
  private readonly refusalListeners = new Set<(original: ChatMessage) => void>();
  private owner: { uid: number; entries: Map<string, Entry> } | undefined;

  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  /** `shown` is the recalled form. A second recall of the same message keeps the first original. */
  begin(original: ChatMessage, shown: ChatMessage): void {
    if (this.entries.has(original.msgId)) return;
    this.entries.set(original.msgId, { original, shown });
    this.write(original.msgId, { original: original.toJson(), content: shown.content });
  }

  confirm(msgId: string): void {
    if (this.entries.delete(msgId)) this.write(msgId, null);
  }

  /** Tells whoever shows the message that it stands as it was, and gives it. */
  refuse(msgId: string): ChatMessage | undefined {
    const original = this.entries.get(msgId)?.original;
    if (!original) return undefined;
    this.confirm(msgId);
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
    this.confirm(message.msgId);
    return message;
  }

  /** Read anew whenever another user has signed in. */
  private get entries(): Map<string, Entry> {
    const uid = this.myUid();
    if (this.owner?.uid !== uid) this.owner = { uid, entries: this.read(uid) };
    return this.owner.entries;
  }

  private read(uid: number): Map<string, Entry> {
    const entries = new Map<string, Entry>();
    const prefix = prefixOf(uid);
    for (const key of this.preferences.keys().filter((name) => name.startsWith(prefix))) {
      const stored = decodeStored(this.preferences.getString(key) ?? '');
      if (!isMap(stored) || !isMap(stored.original) || !isMap(stored.content)) continue;
      const original = ChatMessage.fromJson(stored.original);
      const shown = original.copyWith({ status: 'recalled', content: stored.content });
      entries.set(key.slice(prefix.length), { original, shown });
    }
    return entries;
  }

  private write(msgId: string, value: JsonMap | null): void {
    const uid = this.myUid();
    if (uid < 1) return;
    this.preferences
      .write({ [prefixOf(uid) + msgId]: value && encodeJson(value) })
      .catch((error) => debugLog('[recall]', 'not stored:', error));
  }
}
