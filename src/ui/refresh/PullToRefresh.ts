import { clamp, Store } from '@/base';

interface PullState {
  /** How far the list is pulled down, 0 to 96 px. */
  pull: number;
  isRefreshing: boolean;
}

export const triggerDistance = 64;

const maxPull = 96;
/** The list follows more slowly than the finger, as if held by a spring. */
const followShare = 0.55;
const minChange = 0.4;

/** When a pull refreshes. */
export class PullToRefresh extends Store<PullState> {
  constructor(private readonly refresh: () => Promise<unknown>) {
    super({ pull: 0, isRefreshing: false });
  }

  /** The finger is so far below where it took hold. */
  drag(travelPx: number): void {
    const pull = clamp(travelPx * followShare, 0, maxPull);
    const hasCrossed = pull >= triggerDistance !== this.state.pull >= triggerDistance;
    if (this.state.isRefreshing) return;
    if (hasCrossed || pull === 0 || Math.abs(pull - this.state.pull) >= minChange) this.update({ pull });
  }

  async release(): Promise<void> {
    const isArmed = this.state.pull >= triggerDistance;
    this.update({ pull: 0 });
    if (!isArmed || this.state.isRefreshing) return;
    this.update({ isRefreshing: true });
    try {
      await this.refresh();
    } finally {
      this.update({ isRefreshing: false });
    }
  }

  /** The finger was taken away by something else. */
  cancel(): void {
    this.update({ pull: 0 });
  }
}
