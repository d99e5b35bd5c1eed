import { debugLog } from '@/base';
import type { SmallPicture } from '../smallPicture';

const atOnce = 2;
const kept = 600;

/** Small pictures by the id of their asset, each made once, and never many at a time: large photos take much memory. */
export class Thumbnails {
  private readonly ready = new Map<string, SmallPicture>();
  private readonly wanted = new Map<string, Promise<SmallPicture | undefined>>();
  private readonly waiting: (() => void)[] = [];
  private running = 0;

  constructor(private readonly make: (id: string) => Promise<SmallPicture | undefined>) {}

  peek(id: string): SmallPicture | undefined {
    return this.ready.get(id);
  }

  /** Never fails. */
  get(id: string): Promise<SmallPicture | undefined> {
    const ready = this.ready.get(id);
    if (ready) return Promise.resolve(ready);
    let wanted = this.wanted.get(id);
    if (!wanted) {
      wanted = this.made(id).finally(() => this.wanted.delete(id));
      this.wanted.set(id, wanted);
    }
    return wanted;
  }

  clear(): void {
    this.ready.clear();
  }

  private async made(id: string): Promise<SmallPicture | undefined> {
    if (this.running >= atOnce) await new Promise<void>((resolve) => this.waiting.push(resolve));
    this.running++;
    try {
      const thumbnail = await this.make(id);
      if (thumbnail) this.remember(id, thumbnail);
      return thumbnail;
    } catch (error) {
      debugLog('[album]', 'no thumbnail:', error);
      return undefined;
    } finally {
      this.running--;
      this.waiting.shift()?.();
    }
  }

  private remember(id: string, thumbnail: SmallPicture): void {
    this.ready.set(id, thumbnail);
    const [oldest] = this.ready.keys();
    if (this.ready.size > kept && oldest !== undefined) this.ready.delete(oldest);
  }
}
