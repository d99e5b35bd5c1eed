import type { HostBridge } from '../HostBridge';
import type { Notice, Notifications } from '../Notifications';

type Listener = (payload: string) => void;

/** What a service worker posts to the page when one of its notices is tapped or dismissed. */
export interface NoticeMessage {
  type: 'notice-tap' | 'notice-dismissal';
  payload: string;
}

/**
 * Notices of the host, else of the service worker (phones show no others), else of the page. A browser's notices have
 * no groups.
 */
export class BrowserNotifications implements Notifications {
  private readonly own = new Map<string, Notification>();
  private readonly tapListeners = new Set<Listener>();
  private readonly dismissListeners = new Set<Listener>();

  constructor(private readonly host: HostBridge) {}

  get isAllowed(): boolean {
    return this.isHosted || globalThis.Notification?.permission === 'granted';
  }

  async requestPermission(): Promise<boolean> {
    if (this.isHosted) return this.host.invoke('host/notify', 'requestPermission', undefined);
    if (!globalThis.Notification) return false;
    return (await Notification.requestPermission()) === 'granted';
  }

  async show(notice: Notice): Promise<void> {
    if (this.isHosted) return this.host.invoke('host/notify', 'show', notice);
    if (notice.isSummary) return;
    if (!this.isAllowed) throw new Error('notices are not allowed');
    const tag = tagOf(notice.id, notice.tag);
    const options = {
      body: notice.body,
      tag,
      icon: notice.icon,
      silent: Boolean(notice.isSilent || notice.isSoundOff),
      renotify: !notice.isSilent,
      timestamp: notice.timeMs,
      data: notice.payload,
    };
    const registration = await serviceWorker();
    if (registration) {
      return registration.showNotification(notice.title, {
        ...options,
        requireInteraction: notice.isCall,
        actions: notice.actions?.map(({ title, payload }) => ({ title, action: payload })),
        vibrate: options.silent ? undefined : notice.vibrationMs,
      } as NotificationOptions);
    }

    const shown = new Notification(notice.title, options);
    this.own.set(tag, shown);
    shown.onclick = () => {
      window.focus();
      shown.onclose = null;
      shown.close();
      this.forget(tag, shown);
      tell(this.tapListeners, notice.payload);
    };
    shown.onclose = () => {
      // Also comes when the app itself takes the notice away or replaces it.
      if (this.forget(tag, shown)) tell(this.dismissListeners, notice.payload);
    };
  }

  async cancel(id: number, tag: string): Promise<void> {
    if (this.isHosted) return this.host.invoke('host/notify', 'cancel', { id, tag });
    await this.close(tagOf(id, tag));
  }

  async cancelAll(): Promise<void> {
    if (this.isHosted) return this.host.invoke('host/notify', 'cancelAll', undefined);
    await this.close();
  }

  onTap(listener: Listener): () => void {
    const payload = takeLaunchTap();
    if (payload) setTimeout(() => listener(payload));
    return this.listen('notice-tap', 'host/notify/taps', this.tapListeners, listener);
  }

  onDismiss(listener: Listener): () => void {
    return this.listen('notice-dismissal', 'host/notify/dismissals', this.dismissListeners, listener);
  }

  private get isHosted(): boolean {
    return this.host.has('host/notify');
  }

  private listen(
    type: NoticeMessage['type'],
    channel: 'host/notify/taps' | 'host/notify/dismissals',
    listeners: Set<Listener>,
    listener: Listener,
  ): () => void {
    if (this.isHosted) return this.host.listen(channel, listener);
    listeners.add(listener);
    const hear = ({ data }: MessageEvent<NoticeMessage | undefined>) => {
      if (data?.type === type) listener(data.payload);
    };
    navigator.serviceWorker?.addEventListener('message', hear);
    return () => {
      listeners.delete(listener);
      navigator.serviceWorker?.removeEventListener('message', hear);
    };
  }

  private async close(tag?: string): Promise<void> {
    for (const [name, notice] of this.own) {
      if (tag !== undefined && name !== tag) continue;
      this.own.delete(name);
      notice.close();
    }
    const registration = await serviceWorker();
    for (const notice of (await registration?.getNotifications({ tag })) ?? []) notice.close();
  }

  /** False when the notice was no longer the one on screen. */
  private forget(tag: string, notice: Notification): boolean {
    return this.own.get(tag) === notice && this.own.delete(tag);
  }
}

/** The service worker opens the app for a tapped notice and leaves the payload in the address. */
function takeLaunchTap(): string | null {
  const address = new URL(location.href);
  const payload = address.searchParams.get('notice');
  if (payload === null) return null;
  address.searchParams.delete('notice');
  history.replaceState(history.state, '', address);
  return payload;
}

/** Notices of different conversations may share an id. */
function tagOf(id: number, tag: string): string {
  return `${id} ${tag}`;
}

function serviceWorker(): Promise<ServiceWorkerRegistration | undefined> {
  return navigator.serviceWorker?.getRegistration() ?? Promise.resolve(undefined);
}

function tell(listeners: Set<Listener>, payload: string): void {
  for (const listener of [...listeners]) listener(payload);
}
