import type { Clock } from '@/base';
import type { HostBridge } from './HostBridge';

const shortestPauseMs = 2000;

/** Tells when the user takes a screenshot, where a native shell can see that. */
export class ScreenshotWatch {
  private listeners: (() => void)[] = [];
  private stopListening: (() => void) | undefined;
  private toldAtMs = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly host: HostBridge,
    private readonly clock: Clock,
  ) {}

  addListener(listener: () => void): void {
    this.listeners = [...this.listeners, listener];
    this.stopListening ??= this.host.listen('ostrel/screenshot', () => this.notify());
  }

  /** Takes the listener off once, however often it was added. */
  removeListener(listener: () => void): void {
    const index = this.listeners.indexOf(listener);
    this.listeners = this.listeners.filter((_, other) => other !== index);
    if (this.listeners.length > 0) return;
    this.stopListening?.();
    this.stopListening = undefined;
  }

  private notify(): void {
    const now = this.clock.now();
    if (Math.abs(now - this.toldAtMs) < shortestPauseMs) return;
    this.toldAtMs = now;
    for (const listener of this.listeners) {
      try {
        listener();
      } catch {
        // The others hear of it all the same.
      }
    }
  }
}
