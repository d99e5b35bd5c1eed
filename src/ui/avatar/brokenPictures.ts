import { imageStore, lifecycle } from '@/platform';

interface Broken {
  /** Of the picture in the `imageStore`. */
  readonly cacheKey: string | undefined;
  readonly retry: () => void;
  isInSight?: boolean;
}

/**
 * The pictures on open pages that couldn't be loaded. Each tries again once whenever the link returns, it comes into
 * sight anew or somebody else has got it. Pictures that are there cost nothing.
 */
export class BrokenPictures {
  private readonly all = new Set<Broken>();
  private readonly byBox = new Map<Element, Broken>();
  /** Each box costs a little with every frame of scrolling. */
  private observer?: IntersectionObserver;

  /** Until the returned function is called. Without a box only the link counts. */
  add(cacheKey: string | undefined, retry: () => void, box?: Element | null): () => void {
    const broken: Broken = { cacheKey, retry };
    this.all.add(broken);
    if (box) {
      this.byBox.set(box, broken);
      // Without a network all may be broken, and looking again helps none.
      if (lifecycle.isOnline) this.observe(box);
    }
    return () => {
      this.all.delete(broken);
      if (!box) return;
      this.byBox.delete(box);
      this.observer?.unobserve(box);
    };
  }

  linkReturned(): void {
    for (const { retry } of [...this.all]) retry();
    for (const box of this.byBox.keys()) this.observe(box);
  }

  arrived(cacheKey: string): void {
    for (const broken of [...this.all]) if (broken.cacheKey === cacheKey) broken.retry();
  }

  private observe(box: Element): void {
    this.observer ??= new IntersectionObserver((entries) => this.look(entries));
    this.observer.observe(box);
  }

  private look(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const broken = this.byBox.get(target);
      if (!broken) continue;
      // The first report only tells where it stands.
      if (isIntersecting && broken.isInSight === false) broken.retry();
      broken.isInSight = isIntersecting;
    }
  }
}

export const brokenPictures = new BrokenPictures();
imageStore.onArrival = (cacheKey) => brokenPictures.arrived(cacheKey);
