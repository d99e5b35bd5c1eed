import { type Clock, Timer } from '@/base';

/** A link that ends this soon after a message may have ended because of it. */
const suspiciousMs = 3000;
/** For so long a link has to hold without a message that is said to break it. */
const proofMs = 1500;
const answerLimitMs = 40_000;
/** So often a message may stay without an answer before it lets the others go first, and before it fails. */
const [mostBeforeOthers, mostAtAll] = [2, 8];

interface Trial {
  times: number;
  /** When it may try again. */
  dueMs: number;
  /** The link holds without it, so it isn't the network that fails. */
  isProven: boolean;
}

interface LineHost {
  /** The link may take a message again. */
  wake(): void;
  giveUp(clientMsgId: string): void;
}

/** The wait before the next try, which grows with each that failed. */
export const retryPauseMs = (failures: number) => Math.min(5000 * 2 ** (failures - 1), 60_000);

/**
 * Tells which message the link takes next. After a link has broken, those it left without an answer go one at a time,
 * so that one that breaks the link each time is known and holds up no other.
 */
export class LinkLine {
  /** When the messages went out that the present link hasn't answered. */
  private readonly handed = new Map<string, number>();
  private readonly trials = new Map<string, Trial>();
  private readonly timer: Timer;
  private upSinceMs = 0;

  constructor(
    private readonly clock: Clock,
    private readonly host: LineHost,
  ) {
    this.timer = new Timer(clock);
  }

  /** Of all messages without an answer, in the order in which they were written. */
  next(ids: readonly string[]): string | undefined {
    const { handed, trials, timer } = this;
    const nowMs = this.clock.now();
    const ready = ids.filter((id) => !handed.has(id) && !((trials.get(id)?.dueMs ?? 0) > nowMs));
    const isSuspicious = [...handed.keys(), ...ready].some((id) => trials.has(id));
    const accused = [...trials.values()].filter(isAccused);
    const waitMs = Math.max(
      isSuspicious ? Math.max(...handed.values()) + suspiciousMs : 0,
      accused.length > 0 ? this.upSinceMs + proofMs : 0,
    );
    if (waitMs > nowMs) {
      timer.start(waitMs - nowMs, this.review);
      return undefined;
    }
    for (const trial of accused) trial.isProven = true;
    const next = ready.find((id) => !trials.get(id)?.isProven) ?? ready[0];
    if (next) handed.set(next, nowMs);
    if (ids.length > 0 && !timer.isRunning) timer.start(suspiciousMs, this.review);
    return next;
  }

  /** Whatever the answer was, also when nobody waits for it any more. */
  answered(id: string): void {
    this.handed.delete(id);
    if (this.trials.size > 0) this.timer.start(0, this.review);
    this.trials.delete(id);
  }

  linkUp(): void {
    this.upSinceMs = this.clock.now();
  }

  /** What went out over the link that broke may never have arrived. */
  linkLost(): void {
    // Nobody is to blame for a link that breaks by itself.
    if (this.handed.size === 0)
      for (const [id, trial] of this.trials) if (isAccused(trial)) this.trials.delete(id);
    const sinceMs = this.clock.now() - suspiciousMs;
    const suspects = [...this.handed].filter(([, atMs]) => atMs > sinceMs);
    this.handed.clear();
    for (const [id] of suspects) this.missed(id);
  }

  clear(): void {
    this.timer.cancel();
    this.handed.clear();
    this.trials.clear();
  }

  private readonly review = (): void => {
    const sinceMs = this.clock.now() - answerLimitMs;
    for (const [id, atMs] of this.handed) {
      if (atMs > sinceMs) continue;
      this.handed.delete(id);
      this.missed(id);
    }
    this.host.wake();
  };

  private missed(id: string): void {
    const { times, isProven } = this.trials.get(id) ?? { times: 0, isProven: false };
    const waitMs = times + 1 < mostBeforeOthers ? 0 : retryPauseMs(times);
    this.trials.set(id, { times: times + 1, dueMs: this.clock.now() + waitMs, isProven });
    if (times + 1 >= mostAtAll) this.host.giveUp(id);
  }
}

const isAccused = ({ times, isProven }: Trial) => times >= mostBeforeOthers && !isProven;
