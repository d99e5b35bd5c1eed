/*
 * Records sounds and beeps in memory instead of playing them, so that a test can read what was
 * started and what was stopped since.
 */
import type { SoundOptions, SoundPlayer } from '../SoundPlayer';

export class FakeSoundPlayer implements SoundPlayer {
  /** Every sound started, in order. */
  readonly played: { url: string; options: SoundOptions; isStopped: boolean }[] = [];
  /**
   * While set, `play` rejects with it and records nothing; `beep` still counts.
   */
  failure: Error | undefined;
  beeps = 0;

  unlockAtFirstTouch(): void {}

  async play(url: string, options: SoundOptions = {}): Promise<() => void> {
    if (this.failure) throw this.failure;
    const sound = { url, options, isStopped: false };
    this.played.push(sound);
    return () => {
      sound.isStopped = true;
    };
  }

  async beep(): Promise<void> {
    this.beeps++;
  }
}
