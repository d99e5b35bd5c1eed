import type { Lifecycle } from '../Lifecycle';

export class BrowserLifecycle implements Lifecycle {
  get isForeground(): boolean {
    return document.visibilityState === 'visible';
  }

  get isOnline(): boolean {
    return navigator.onLine;
  }

  onForegroundChange(listener: (isForeground: boolean) => void): () => void {
    // A page that returns from the browser's page cache or from a freeze doesn't always report that it is visible.
    const events = ['visibilitychange', 'pageshow', 'pagehide', 'freeze', 'resume'];
    return watch(events, () => this.isForeground, listener);
  }

  onOnlineChange(listener: (isOnline: boolean) => void): () => void {
    return watch(['online', 'offline'], () => this.isOnline, listener);
  }
}

/** Calls the listener when one of the events finds another value than the last. */
function watch(events: string[], read: () => boolean, listener: (value: boolean) => void): () => void {
  let last = read();
  const check = () => {
    const value = read();
    if (value === last) return;
    last = value;
    listener(value);
  };
  // Events of the document reach the window while they are captured.
  for (const event of events) window.addEventListener(event, check, true);
  return () => {
    for (const event of events) window.removeEventListener(event, check, true);
  };
}
