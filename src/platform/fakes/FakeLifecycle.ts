/*
 * Holds a foreground and an online state that are changed by hand. The setters store the new value
 * before they tell the listeners, so one that reads the property sees the change.
 */
import type { Lifecycle } from '../Lifecycle';

export class FakeLifecycle implements Lifecycle {
  isForeground = true;
  isOnline = true;
  private readonly foregroundListeners = new Set<(isForeground: boolean) => void>();
  private readonly onlineListeners = new Set<(isOnline: boolean) => void>();

  /**
   * The listener hears of later changes, not of the present state.
   */
  onForegroundChange(listener: (isForeground: boolean) => void): () => void {
    this.foregroundListeners.add(listener);
    return () => this.foregroundListeners.delete(listener);
  }

  onOnlineChange(listener: (isOnline: boolean) => void): () => void {
    this.onlineListeners.add(listener);
    return () => this.onlineListeners.delete(listener);
  }

  setForeground(isForeground: boolean): void {
    // Setting the value it already has tells nobody.
    if (this.isForeground === isForeground) return;
    this.isForeground = isForeground;
    for (const listener of [...this.foregroundListeners]) listener(isForeground);
  }

  setOnline(isOnline: boolean): void {
    if (this.isOnline === isOnline) return;
    this.isOnline = isOnline;
    for (const listener of [...this.onlineListeners]) listener(isOnline);
  }
}
