import { type Clock, debugLog, Timer } from '@/base';
import type { ImClient } from './link/ImClient';
import { sessionEpoch } from './sessionResets';

/** The pauses after failures: each is twice as long as the one before. */
const firstPauseMs = 2000;
const longestPauseMs = 60_000;

export interface RefresherParts {
  clock: Clock;
  im: Pick<ImClient, 'isUp'>;
}

/** Asks the service for one thing that the signed-in user needs, and again by itself after a failure. */
export class Refresher {
  /** Whether the last answer failed. */
  hasFailed = false;
  private running: Promise<void> | undefined;
  private next: Promise<void> | undefined;
  private readonly retry: Timer;
  private pauseMs = firstPauseMs;

  constructor(
    /** For the log. */
    private readonly name: string,
    private readonly parts: RefresherParts,
    /** Takes the answer in, or fails. After each wait, `isCurrent` tells whether the session is still the same. */
    private readonly load: (isCurrent: () => boolean) => Promise<void>,
  ) {
    this.retry = new Timer(parts.clock);
  }

  /**
   * Never fails. Done after an answer that was asked for after the call: the caller may have just changed something
   * on the service, so a refresh that already runs won't do.
   */
  refresh(): Promise<void> {
    if (!this.running) return this.start();
    const isCurrent = guard();
    this.next ??= this.running.then(() => {
      if (!isCurrent()) return undefined;
      this.next = undefined;
      return this.refresh();
    });
    return this.next;
  }

  /** Begins anew, as for another user. Nobody waits any more for what was asked before. */
  startOver(): void {
    this.retry.cancel();
    this.pauseMs = firstPauseMs;
    this.hasFailed = false;
    this.running = undefined;
    this.next = undefined;
  }

  private start(): Promise<void> {
    this.retry.cancel();
    const isCurrent = guard();
    const isRunning = () => isCurrent() && this.running === run;
    const run: Promise<void> = this.load(isCurrent)
      .then(
        () => {
          if (!isRunning()) return;
          this.hasFailed = false;
          this.pauseMs = firstPauseMs;
        },
        (error) => {
          debugLog('[im]', `${this.name} failed:`, error);
          if (isRunning()) this.retryLater();
        },
      )
      .finally(() => {
        if (this.running === run) this.running = undefined;
      });
    this.running = run;
    return run;
  }

  /** When the link is down there is no need: the session refreshes what it lacks once it is up. */
  private retryLater(): void {
    this.hasFailed = true;
    if (!this.parts.im.isUp) return;
    this.retry.start(this.pauseMs, () => void this.refresh());
    this.pauseMs = Math.min(2 * this.pauseMs, longestPauseMs);
  }
}

function guard(): () => boolean {
  const epoch = sessionEpoch();
  return () => epoch === sessionEpoch();
}
