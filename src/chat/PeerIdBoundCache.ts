/** Whether other users' real names are verified, as far as it was asked in this session. */
export class PeerIdBoundCache {
  private readonly answers = new Map<number, boolean>();

  get(uid: number): boolean | undefined {
    return uid < 1 ? true : this.answers.get(uid);
  }

  put(uid: number, isBound: boolean): void {
    if (uid > 0) this.answers.set(uid, isBound);
  }

  clearMemory(): void {
    this.answers.clear();
  }
}
