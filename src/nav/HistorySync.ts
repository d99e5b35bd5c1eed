import type { Clock } from '@/base';

/** The tab's history as the page stack sees it: each history entry carries how many stack entries belong to it. */
export interface HistoryPort {
  readonly depth: number;
  push(depth: number): void;
  /** Comes into force later, and then calls the listener of `onMove`. */
  go(steps: number): void;
  onMove(listener: () => void): () => void;
}

interface Stack {
  readonly depth: number;
  back(): boolean;
  subscribe(listener: () => void): () => void;
}

const lostMoveMs = 1000;

/**
 * Keeps one history entry for each entry of the stack. The stack leads: going back asks it to close its top, and
 * whatever it then decides, the history is brought to its depth. A move of our own takes time, and everything
 * that happens meanwhile is settled when it arrives.
 */
export class HistorySync {
  private depth: number;
  private stopWaiting: (() => void) | null = null;
  private isScheduled = false;

  constructor(
    private readonly stack: Stack,
    private readonly history: HistoryPort,
    private readonly clock: Clock,
  ) {
    this.depth = history.depth;
  }

  start(): () => void {
    const stops = [this.stack.subscribe(() => this.schedule()), this.history.onMove(() => this.moved())];
    // After a reload the tab may still stand at a page that is gone.
    this.adjust();
    return () => {
      for (const stop of stops) stop();
      this.stopWaiting?.();
      this.stopWaiting = null;
    };
  }

  /** Changes made in one go become one move, so that closing one page and opening another costs nothing. */
  private schedule(): void {
    if (this.isScheduled) return;
    this.isScheduled = true;
    queueMicrotask(() => {
      this.isScheduled = false;
      this.adjust();
    });
  }

  private moved(): void {
    this.stopWaiting?.();
    this.stopWaiting = null;
    const before = this.depth;
    this.depth = this.history.depth;
    if (this.depth < before) this.stack.back();
    this.adjust(before);
  }

  /**
   * Entries up to `existing` are still ahead in the history. Going forward to them is better than pushing new
   * ones: browsers skip an entry on the way back when it was followed by one that no tap asked for.
   */
  private adjust(existing = this.depth): void {
    if (this.stopWaiting) return;
    const wanted = this.stack.depth;
    const reachable = Math.min(wanted, Math.max(existing, this.depth));
    if (reachable !== this.depth) {
      this.move(reachable);
      return;
    }
    while (this.depth < wanted) this.history.push(++this.depth);
  }

  private move(depth: number): void {
    this.history.go(depth - this.depth);
    this.depth = depth;
    this.stopWaiting = this.clock.after(lostMoveMs, () => {
      this.stopWaiting = null;
      this.depth = this.history.depth;
      this.adjust();
    });
  }
}
