import { type Clock, debugLog, FrameStore, Timer } from '@/base';
import type { ImApiService } from '@/service';
import type { ImClient } from '../link/ImClient';
import { sessionEpoch } from '../sessionResets';

const quietMs = 2000;
/** The pauses after failures: each is twice as long as the one before. */
const firstPauseMs = 2000;
const longestPauseMs = 60_000;

export interface ListParts {
  clock: Clock;
  api: ImApiService;
  /** 0 while nobody is signed in. */
  viewerUid: () => number;
  im: Pick<ImClient, 'isUp'>;
}

/** A store that follows one list of the signed-in user on the service. */
export abstract class ServiceList<State extends object> extends FrameStore<State> {
  private running: Promise<void> | undefined;
  private next: Promise<void> | undefined;
  private readonly quiet: Timer;
  private readonly retry: Timer;
  private pauseMs = firstPauseMs;

  constructor(
    /** For the log. */
    private readonly name: string,
    protected readonly parts: ListParts,
    private readonly empty: State,
  ) {
    super(parts.clock, empty);
    this.quiet = new Timer(parts.clock);
    this.retry = new Timer(parts.clock);
  }

  /**
   * Asks the service, and never fails. Done after an answer that was asked for after the call: the caller may have
   * just changed something there, so a refresh that already runs won't do. After a failure the list asks again by
   * itself, with growing pauses.
   */
  refresh(): Promise<void> {
    if (this.parts.viewerUid() < 1) return Promise.resolve();
    if (!this.running) return this.start();
    const isCurrent = this.guard();
    this.next ??= this.running.then(() => {
      if (!isCurrent()) return undefined;
      this.next = undefined;
      return this.refresh();
    });
    return this.next;
  }

  /** Refreshes two seconds after the last call. */
  refreshSoon(): void {
    this.quiet.start(quietMs, () => void this.refresh());
  }

  /** Begins anew for another user, or for nobody, with what the device has kept. */
  startOver(kept: Partial<State> = {}): void {
    this.quiet.cancel();
    this.retry.cancel();
    this.pauseMs = firstPauseMs;
    this.running = undefined;
    this.next = undefined;
    this.update({ ...this.empty, ...kept });
  }

  /** Brings the state up to date, or fails. After each wait, `isCurrent` tells whether the session is still the same. */
  protected abstract load(isCurrent: () => boolean): Promise<void>;

  protected guard(): () => boolean {
    const epoch = sessionEpoch();
    return () => epoch === sessionEpoch();
  }

  private start(): Promise<void> {
    this.retry.cancel();
    const isCurrent = this.guard();
    const run = this.load(isCurrent)
      .then(
        () => {
          if (isCurrent()) this.pauseMs = firstPauseMs;
        },
        (error) => {
          debugLog('[im]', `${this.name} failed:`, error);
          if (isCurrent()) this.retryLater();
        },
      )
      .finally(() => {
        if (this.running === run) this.running = undefined;
      });
    this.running = run;
    return run;
  }

  /** When the link is down there is no need: all lists are refreshed once it is up. */
  private retryLater(): void {
    if (!this.parts.im.isUp) return;
    this.retry.start(this.pauseMs, () => void this.refresh());
    this.pauseMs = Math.min(2 * this.pauseMs, longestPauseMs);
  }
}
