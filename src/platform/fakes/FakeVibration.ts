/*
 * Keeps each pattern it is asked to vibrate, in call order.
 */
import type { Vibration } from '../Vibration';

export class FakeVibration implements Vibration {
  readonly patterns: (number | number[])[] = [];

  vibrate(pattern: number | number[]): void {
    this.patterns.push(pattern);
  }
}
