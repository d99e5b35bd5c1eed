import { type Clock, clamp, Store, sleep, Timer } from '@/base';
import type { Pullable } from '@/ui';

interface PullState {
  /** How far the list is pulled down, in px. */
  pull: number;
  /** Until the list is back in its place. */
  isRefreshing: boolean;
  /** For how long the list moves to `pull` by itself; 0 while it follows the finger. */
  settleMs: number;
}

export const triggerPx = 56;
const longestPull = 160;
const shortestRefreshMs = 220;

/** The feed under a finger that pulls it: it refreshes when it was pulled far enough. */
export class DiscoverPull extends Store<PullState> implements Pullable {
  private travelPx = 0;
  private readonly settling: Timer;

  constructor(
    private readonly clock: Clock,
    private readonly refresh: () => Promise<unknown>,
    private readonly tick: () => void,
  ) {
    super({ pull: 0, isRefreshing: false, settleMs: 0 });
    this.settling = new Timer(clock);
  }

  drag(travelPx: number): void {
    const step = travelPx - this.travelPx;
    this.travelPx = travelPx;
    if (this.state.isRefreshing) return;
    const { pull } = this.state;
    // It grows harder to pull, as if held by a spring.
    const next = travelPx <= 0 ? 0 : clamp(pull + (step * 0.52) / (1 + pull / 90), 0, longestPull);
    this.settling.cancel();
    this.update({ pull: next, settleMs: 0 });
  }

  async release(): Promise<void> {
    const { pull, isRefreshing } = this.state;
    this.travelPx = 0;
    if (isRefreshing) return;
    // Who takes the pull back has thought better of it.
    if (pull < triggerPx) return this.settle(pull < 2 ? 0 : clamp(Math.round(pull + 140), 140, 240));
    this.tick();
    this.update({ pull: clamp(pull, 48, 60), isRefreshing: true, settleMs: 140 });
    await Promise.all([this.refresh().catch(() => {}), sleep(this.clock, shortestRefreshMs)]);
    this.settle(200);
  }

  cancel(): void {
    this.travelPx = 0;
    if (!this.state.isRefreshing) this.settle(140);
  }

  private settle(settleMs: number): void {
    this.update({ pull: 0, settleMs });
    this.settling.start(settleMs, () => this.update({ isRefreshing: false, settleMs: 0 }));
  }
}
