/*
 * Keeps notices in a list and passes taps and dismissals on to listeners. A notice is known by its
 * id and tag together, so showing the same pair again replaces the earlier one. `tap` and
 * `dismiss` call the listeners but leave `shown` as it is.
 */
import type { Notice, Notifications } from '../Notifications';

export class FakeNotifications implements Notifications {
  isAllowed = true;
  /** The notices on screen, oldest first. */
  shown: Notice[] = [];
  private readonly tapListeners = new Set<(payload: string) => void>();
  private readonly dismissListeners = new Set<(payload: string) => void>();

  async requestPermission(): Promise<boolean> {
    return this.isAllowed;
  }

  async show(notice: Notice): Promise<void> {
    if (!this.isAllowed) throw new Error('notices are not allowed');
    // Taking the old notice out first puts its replacement at the end, which keeps the list in
    // order of showing.
    await this.cancel(notice.id, notice.tag);
    this.shown.push(notice);
  }

  async cancel(id: number, tag: string): Promise<void> {
    this.shown = this.shown.filter((notice) => notice.id !== id || notice.tag !== tag);
  }

  async cancelAll(): Promise<void> {
    this.shown = [];
  }

  onTap(listener: (payload: string) => void): () => void {
    this.tapListeners.add(listener);
    return () => this.tapListeners.delete(listener);
  }

  onDismiss(listener: (payload: string) => void): () => void {
    this.dismissListeners.add(listener);
    return () => this.dismissListeners.delete(listener);
  }

  tap(payload: string): void {
    for (const listener of [...this.tapListeners]) listener(payload);
  }

  dismiss(payload: string): void {
    for (const listener of [...this.dismissListeners]) listener(payload);
  }
}
