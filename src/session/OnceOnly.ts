import { type Clock, withTimeLimit } from '@/base';
import { verdictOn } from './outbox/http/verdictOn';
import { sessionEpoch } from './sessionResets';

const askLimitMs = 5000;

/**
 * Changes that the service makes once. One whose answer was lost may have been made all the same, and its repetition
 * would be refused, or count twice. So from then on it is first asked how things stand.
 */
export class OnceOnly {
  /** The session in which a change got no answer. */
  private unansweredIn: number | undefined;

  constructor(private readonly clock: Clock) {}

  async make(change: () => Promise<unknown>, isMade: () => Promise<boolean>): Promise<void> {
    const epoch = sessionEpoch();
    /** Also when another session has begun, for which nothing may be changed. */
    const isOver = async () => {
      const isDone = await withTimeLimit(this.clock, askLimitMs, isMade(), false).catch(() => false);
      return isDone || epoch !== sessionEpoch();
    };
    if (this.unansweredIn !== epoch || !(await isOver())) {
      try {
        await change();
      } catch (error) {
        if (verdictOn(error) !== 'refused') this.unansweredIn = epoch;
        if (this.unansweredIn !== epoch || !(await isOver())) throw error;
      }
    }
    this.unansweredIn = undefined;
  }
}
