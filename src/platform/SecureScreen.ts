import type { HostBridge } from './HostBridge';

/** Keeps the app's window out of screenshots and recordings while somebody holds it, where a native shell can. */
export class SecureScreen {
  private holders = 0;
  private applied: boolean | undefined;
  private applying: Promise<void> | undefined;

  constructor(private readonly host: HostBridge) {}

  async acquire(): Promise<void> {
    this.holders++;
    await this.apply();
  }

  async release(): Promise<void> {
    if (this.holders === 0) return;
    this.holders--;
    await this.apply();
  }

  /** One call at a time: a later one could otherwise be overtaken and leave the window in the wrong state. */
  private apply(): Promise<void> {
    this.applying ??= this.applyWanted();
    return this.applying;
  }

  private async applyWanted(): Promise<void> {
    // One protected page that takes another's place releases and acquires in one go; the window never notices.
    await Promise.resolve();
    let secure: boolean;
    do {
      secure = this.holders > 0;
      if (secure === this.applied) break;
      try {
        await this.host.invoke('ostrel/secure_screen', 'setSecure', { secure });
        this.applied = secure;
      } catch {
        // The next change tries again.
      }
    } while (secure !== this.holders > 0);
    this.applying = undefined;
  }
}
