import { type Clock, textOf } from '@/base';
import type { ImageSource } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';

interface MediaCacheParts {
  clock: Clock;
  /** Fetches a picture onto the device. */
  fetch(source: ImageSource): Promise<unknown>;
  /** Makes it ready to be painted. */
  decode(source: ImageSource): Promise<unknown>;
}

const atOnce = 6;
const batchPauseMs = 40;
const decodeLimitMs = 6000;
const afterBatch = 6;

/** Fetches the pictures of messages before anybody looks at them. Nothing here ever fails. */
export class ChatMediaCache {
  private readonly queued = new Set<string>();
  private isPumping = false;
  private batches = 0;

  constructor(private readonly parts: MediaCacheParts) {}

  /** The pictures of the newest messages, newest first, each once. */
  urlsFromMessages(messages: readonly ChatMessage[], max: number): string[] {
    const urls = new Set<string>();
    for (const message of messages.toReversed()) {
      const url = MediaUrl.resolve(pictureOf(message));
      if (url) urls.add(url);
      if (urls.size >= Math.max(1, max)) break;
    }
    return [...urls];
  }

  /** Done when all of them are there, or can't be had. */
  async precacheMessages(messages: readonly ChatMessage[], max = 8): Promise<void> {
    await Promise.all(this.urlsFromMessages(messages, max).map((url) => this.warm(url)));
  }

  /** In the background, a few at a time. */
  warmMessages(messages: readonly ChatMessage[], max = 12): void {
    this.warmAll(this.urlsFromMessages(messages, max));
  }

  warmAll(values: readonly (string | null | undefined)[]): void {
    for (const value of values) {
      const url = MediaUrl.resolve(value);
      if (url) this.queued.add(url);
    }
    void this.pump();
  }

  /** Many pictures are being sent: warming steps back until `endBatchSend`. */
  beginBatchSend(): void {
    this.batches++;
  }

  endBatchSend(sent: readonly string[]): void {
    this.batches = Math.max(0, this.batches - 1);
    this.warmAll(sent.slice(0, afterBatch));
  }

  private async pump(): Promise<void> {
    if (this.isPumping) return;
    this.isPumping = true;
    await Promise.resolve();
    while (this.queued.size > 0) {
      const group = [...this.queued].slice(0, this.batches > 0 ? 1 : atOnce);
      for (const url of group) this.queued.delete(url);
      await Promise.all(group.map((url) => this.warm(url)));
      await this.pause(this.batches > 0 ? batchPauseMs : 0);
    }
    this.isPumping = false;
  }

  private async warm(url: string): Promise<void> {
    const source = MediaUrl.provider(url);
    if (!source) return;
    await this.parts.fetch(source).catch(() => {});
    if (this.batches === 0)
      await Promise.race([this.parts.decode(source).catch(() => {}), this.pause(decodeLimitMs)]);
  }

  private pause(ms: number): Promise<void> {
    return new Promise((resolve) => void this.parts.clock.after(ms, resolve));
  }
}

function pictureOf(message: ChatMessage): string {
  if (message.isImage) return message.mediaUrl;
  if (message.isVideo) return message.mediaThumbUrl;
  return message.isMomentShare ? textOf(message.content.thumb, textOf(message.content.cover)).trim() : '';
}
