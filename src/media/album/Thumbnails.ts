import { debugLog } from '@/base';
import type { SmallPicture } from '../smallPicture';

const atOnce = 2;
const kept = 600;

interface Wish {
  readonly id: string;
  readonly signal: AbortSignal;
  readonly resolve: (picture: SmallPicture | undefined) => void;
}

/**
 * Small pictures by the id of their asset, each made once, and never many at a time: large photos take much memory.
 * The latest wishes come first, and those that have ended before their turn don't come at all.
 */
export class Thumbnails {
  private readonly ready = new Map<string, SmallPicture>();
  private readonly running = new Set<string>();
  /** In the order of their turns. */
  private wishes: Wish[] = [];
  /** Of this moment: they keep their order, so that a page fills from its top. */
  private latest: Wish[] = [];

  constructor(private readonly make: (id: string) => Promise<SmallPicture | undefined>) {}

  peek(id: string): SmallPicture | undefined {
    return this.ready.get(id);
  }

  /** Never fails, and says nothing to a wish that has ended. */
  get(id: string, signal: AbortSignal): Promise<SmallPicture | undefined> {
    const ready = this.ready.get(id);
    if (ready) return Promise.resolve(ready);
    if (this.latest.length === 0) queueMicrotask(() => this.takeLatest());
    return new Promise((resolve) => this.latest.push({ id, signal, resolve }));
  }

  private takeLatest(): void {
    this.wishes = [...this.latest, ...this.wishes];
    this.latest = [];
    this.run();
  }

  private run(): void {
    this.wishes = this.wishes.filter(({ signal }) => !signal.aborted);
    for (const { id } of this.wishes) {
      if (this.running.size >= atOnce) return;
      if (!this.running.has(id)) void this.fulfil(id);
    }
  }

  private async fulfil(id: string): Promise<void> {
    this.running.add(id);
    const picture = await this.make(id).catch((error) => {
      debugLog('[album]', 'no thumbnail:', error);
      return undefined;
    });
    this.running.delete(id);
    if (picture) this.remember(id, picture);
    for (const wish of this.wishes) if (wish.id === id) wish.resolve(picture);
    this.wishes = this.wishes.filter((wish) => wish.id !== id);
    this.run();
  }

  private remember(id: string, thumbnail: SmallPicture): void {
    this.ready.set(id, thumbnail);
    const [oldest] = this.ready.keys();
    if (this.ready.size > kept && oldest !== undefined) this.ready.delete(oldest);
  }
}
