/** Who may be heard: one recording or video at a time, and none during a call. */
export class SoundFocus {
  private silence = (): void => {};
  private call: object | undefined;

  /**
   * Whatever was heard before falls silent. `silence` does the same for the new sound; one that goes on gives the same
   * again. False during a call.
   */
  take(silence: () => void): boolean {
    if (this.call) return false;
    if (silence !== this.silence) this.silence();
    this.silence = silence;
    return true;
  }

  /** Lasts until the returned function is called. */
  holdForCall(): () => void {
    this.take(() => {});
    const call = {};
    this.call = call;
    return () => {
      if (this.call === call) this.call = undefined;
    };
  }
}
