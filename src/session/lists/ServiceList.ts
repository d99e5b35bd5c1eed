import { type Clock, debugLog, FrameStore, Timer } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '../sessionResets';

const quietMs = 2000;

export interface ListParts {
  clock: Clock;
  api: ImApiService;
  /** 0 while nobody is signed in. */
  viewerUid: () => number;
}

/** A store that follows one list of the signed-in user on the service. */
export abstract class ServiceList<State extends object> extends FrameStore<State> {
  private running: Promise<void> | undefined;
  private next: Promise<void> | undefined;
  private readonly quiet: Timer;

  constructor(
    protected readonly parts: ListParts,
    private readonly empty: State,
  ) {
    super(parts.clock, empty);
    this.quiet = new Timer(parts.clock);
  }

  /**
   * Asks the service, and never fails. Done after an answer that was asked for after the call: the caller may have
   * just changed something there, so a refresh that already runs won't do.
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
    this.running = undefined;
    this.next = undefined;
    this.update({ ...this.empty, ...kept });
  }

  /** Brings the state up to date. After each wait, `isCurrent` tells whether the session is still the same. */
  protected abstract load(isCurrent: () => boolean): Promise<void>;

  protected guard(): () => boolean {
    const epoch = sessionEpoch();
    return () => epoch === sessionEpoch();
  }

  private start(): Promise<void> {
    const run = this.load(this.guard())
      .catch((error) => debugLog('[im]', 'refresh failed:', error))
      .finally(() => {
        if (this.running === run) this.running = undefined;
      });
    this.running = run;
    return run;
  }
}
