/*
 * Records the counts in memory, or rejects with `failure` while one is set, recording nothing.
 */
import type { Badge } from '../Badge';

export class FakeBadge implements Badge {
  /** Every count shown, in order. */
  readonly counts: number[] = [];
  failure: Error | undefined;

  async show(count: number): Promise<void> {
    if (this.failure) throw this.failure;
    this.counts.push(count);
  }
}
