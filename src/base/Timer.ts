import type { Clock } from './clock';

/** One alarm of a state machine: starting it again replaces what it waited for. */
export class Timer {
  private cancelRun: (() => void) | undefined;

  constructor(private readonly clock: Clock) {}

  get isRunning(): boolean {
    return this.cancelRun !== undefined;
  }

  start(delayMs: number, run: () => void): void {
    this.cancel();
    this.cancelRun = this.clock.after(delayMs, () => {
      this.cancelRun = undefined;
      run();
    });
  }

  repeat(periodMs: number, run: () => void): void {
    this.start(periodMs, () => {
      this.repeat(periodMs, run);
      run();
    });
  }

  cancel(): void {
    this.cancelRun?.();
    this.cancelRun = undefined;
  }
}
