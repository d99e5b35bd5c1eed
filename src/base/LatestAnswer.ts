/**
 * Of several answers to the same question, the one that was asked for last counts, in whatever order they arrive. A
 * question that gets no answer changes nothing.
 */
export class LatestAnswer {
  private lastAsked = 0;
  private lastTaken = 0;

  /** To be called before asking. The result stands for the question. */
  ask(): number {
    return ++this.lastAsked;
  }

  /** Whether a newer answer has been taken meanwhile. */
  isOvertaken(question: number): boolean {
    return question <= this.lastTaken;
  }

  /** True when the answer to the question counts; older ones then don't any more. */
  take(question: number): boolean {
    if (this.isOvertaken(question)) return false;
    this.lastTaken = question;
    return true;
  }

  /** What is known now is newer than whatever is still on its way. */
  overtake(): void {
    this.lastTaken = this.lastAsked;
  }
}
