import type { Clock } from '@/base';

/** The seconds until another code may be requested. */
export class Countdown {
  private cancel = () => {};

  constructor(
    private readonly clock: Clock,
    private readonly onChange: (secondsLeft: number) => void,
  ) {}

  start(seconds: number): void {
    this.stop();
    // Counted from the end, since a page in the background hears its timers late.
    const endMs = this.clock.now() + seconds * 1000;
    const tick = () => {
      const leftMs = endMs - this.clock.now();
      const left = Math.max(0, Math.ceil(leftMs / 1000));
      this.onChange(left);
      if (left > 0) this.cancel = this.clock.after(leftMs - (left - 1) * 1000, tick);
    };
    tick();
  }

  stop(): void {
    this.cancel();
  }
}
