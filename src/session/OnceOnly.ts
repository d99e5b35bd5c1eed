import { type Clock, withTimeLimit } from '@/base';
import { isOwnRefusal, isRefusal } from '@/service';
import { sessionEpoch } from './sessionResets';

const askLimitMs = 5000;

/**
 * Changes that the service makes once. One whose answer was lost may have been made all the same, and its repetition
 * would be refused, or count twice. So before the next one it is first asked how things stand.
 */
export class OnceOnly {
  /** The session in which a change got no answer, and what was heard instead. */
  private unanswered?: { epoch: number; error: unknown };

  constructor(private readonly clock: Clock) {}

  /** Fails unless the change is known to be made. `isMade` may not know, either. */
  async make(change: () => Promise<unknown>, isMade: () => Promise<boolean | undefined>): Promise<void> {
    const epoch = sessionEpoch();
    const ask = () => {
      const answer = isMade().catch((error) => (isRefusal(error) ? false : undefined));
      return withTimeLimit(this.clock, askLimitMs, answer, undefined);
    };
    let before = this.unanswered?.epoch === epoch ? this.unanswered : undefined;
    if (before) {
      const isKnown = await ask();
      // For another session nothing may be changed.
      if (!isKnown && epoch !== sessionEpoch()) throw before.error;
      if (isKnown !== undefined) before = undefined;
      this.unanswered = before;
      if (isKnown) return;
    }
    try {
      await change();
    } catch (error) {
      const isRefused = isOwnRefusal(error);
      if (!isRefused) this.unanswered = { epoch, error };
      // A refusal may only mean that the one before was made.
      if ((isRefused && !before) || epoch !== sessionEpoch() || !(await ask())) throw error;
    }
    this.unanswered = undefined;
  }
}
