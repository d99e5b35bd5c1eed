/*
 * Shows one system notice for a ringing call and withdraws it when the ringing ends. Showing waits
 * several times, and a cancel may arrive during any wait, so both raise the counter `shown`; a
 * showing whose number is outdated stops or takes its notice back. Taps return as payload strings,
 * which reach the owner through two replaceable callbacks.
 */
import { debugLog } from '@/base';
import type { HostBridge, Notice, Notifications } from '@/platform';
import type { NotificationPrefsStore } from '@/session';

const id = 91001;
const payload = 'incoming_call';
/**
 * Both button payloads begin with the notice's own payload, so a single prefix test in `onTap`
 * admits all three.
 */
const accept = `${payload}:accept`;
const reject = `${payload}:reject`;

interface CallNotifierParts {
  notifications: Notifications;
  host: HostBridge;
  prefs: NotificationPrefsStore;
  isInBackground: () => boolean;
}

/** The system's notice of an incoming call, by which it can be answered too. */
export class CallNotifier {
  onAccept = (): void => {};
  onReject = (): void => {};
  private shown = 0;

  constructor(private readonly parts: CallNotifierParts) {
    parts.notifications.onTap((tapped) => this.onTap(tapped));
  }

  async showIncoming(isVideo: boolean, callerName: string): Promise<void> {
    const round = ++this.shown;
    const { prefs, notifications, isInBackground } = this.parts;
    try {
      await prefs.init();
      const { callNotify, callRing } = prefs.state;
      if (!callNotify) return;
      const isAway = isInBackground();
      if (isAway) await this.bringAppToFront();
      // A cancel during the waits above makes `shown` 2 while `round` is still 1, and nothing is
      // displayed.
      if (round !== this.shown) return;
      const kind = isVideo ? '视频通话' : '语音通话';
      // In the foreground the notice is silent because `CallRinger` rings there. The setting
      // 'system' leaves `sound` undefined without turning sound off.
      const notice: Notice = {
        id,
        tag: '',
        title: kind,
        body: `${callerName} 邀请你${kind}`,
        payload,
        isSilent: !isAway,
        isSoundOff: callRing !== 'default' && callRing !== 'system',
        sound: callRing === 'default' ? 'incoming_call' : undefined,
        vibrationMs: [800, 400, 800, 400, 800],
        isCall: true,
        actions: [
          { title: '接听', payload: accept },
          { title: '拒绝', payload: reject },
        ],
        channel: { id: 'incoming_call_v5', name: '来电提醒', description: '音视频来电提示' },
      };
      await notifications.show(notice);
      debugLog('[call_notify]', `shown: ${notice.body} bg=${isAway}`);
      // The call may have ended while the notice was on its way.
      if (round !== this.shown) await notifications.cancel(id, '');
    } catch (error) {
      debugLog('[call_notify]', 'show failed:', error);
    }
  }

  async cancel(): Promise<void> {
    // Raised before the wait, so a showing still under way finds itself outdated.
    this.shown++;
    await this.parts.notifications.cancel(id, '').catch(() => {});
  }

  private async bringAppToFront(): Promise<void> {
    // A failure is only logged, so `showIncoming` still goes on to display the notice.
    await this.parts.host
      .invoke('brento/call', 'bringToFront', undefined)
      .catch((error) => debugLog('[call_notify]', 'bringToFront:', error));
  }

  /** A tap on the notice itself only brings the app: the call's page is open already. */
  private onTap(tapped: string): void {
    if (!tapped.startsWith(payload)) return;
    void this.bringAppToFront();
    if (tapped === accept) this.onAccept();
    if (tapped === reject) this.onReject();
  }
}
