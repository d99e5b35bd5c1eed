import type { Clock } from './clock';
import { Store } from './Store';

const frameMs = 16;

/** A store whose listeners hear of a single change at once, and of a burst of changes once per frame. */
export abstract class FrameStore<State extends object> extends Store<State> {
  private quietUntilMs = 0;
  private notifyPending = false;

  protected constructor(
    private readonly frameClock: Clock,
    state: State,
  ) {
    super(state);
  }

  protected override notify(): void {
    if (this.notifyPending) return;
    const waitMs = this.quietUntilMs - this.frameClock.now();
    // A clock that was set back must not silence the store.
    if (waitMs <= 0 || waitMs > frameMs) return this.notifyNow();
    this.notifyPending = true;
    this.frameClock.after(waitMs, () => this.notifyNow());
  }

  private notifyNow(): void {
    this.notifyPending = false;
    this.quietUntilMs = this.frameClock.now() + frameMs;
    super.notify();
  }
}
