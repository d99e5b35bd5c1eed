import type { HostBridge, HostEvents } from '@/platform';

export interface WebView {
  place(area: WebViewArea): Promise<void>;
  /** False when there is no page to go back to. */
  goBack(): Promise<boolean>;
  reload(): Promise<void>;
  close(): Promise<void>;
}

interface WebViewArea {
  left: number;
  top: number;
  width: number;
  height: number;
  /** Whether something of the app lies over it. */
  isCovered: boolean;
}

interface WebViewWatcher {
  /** Asked before the view goes anywhere. */
  mayOpen(url: string): boolean;
  onStarted(url: string): void;
  onFinished(url: string, title: string | null): void;
}

/** The web views of a native shell. A plain browser has none. */
export class HostWebViews {
  private lastView = 0;

  constructor(private readonly host: HostBridge) {}

  get areThere(): boolean {
    return this.host.has('host/web_view') && this.host.has('host/web_view/events');
  }

  async open(url: string, userAgent: string, watcher: WebViewWatcher): Promise<WebView> {
    const { host } = this;
    const view = ++this.lastView;
    const stop = host.listen('host/web_view/events', (event) => {
      if (event.view === view) this.tell(watcher, event);
    });
    try {
      await host.invoke('host/web_view', 'open', { view, url, userAgent });
    } catch (error) {
      stop();
      throw error;
    }
    return {
      place: (area) => host.invoke('host/web_view', 'place', { view, ...area }),
      goBack: () => host.invoke('host/web_view', 'goBack', { view }),
      reload: () => host.invoke('host/web_view', 'reload', { view }),
      close() {
        stop();
        return host.invoke('host/web_view', 'close', { view });
      },
    };
  }

  private tell(watcher: WebViewWatcher, event: HostEvents['host/web_view/events']): void {
    if (event.type === 'started') watcher.onStarted(event.url);
    else if (event.type === 'finished') watcher.onFinished(event.url, event.title);
    else {
      const { view, request, url } = event;
      void this.host.invoke('host/web_view', 'decide', { view, request, isAllowed: watcher.mayOpen(url) });
    }
  }
}
