import { debugLog, failedUnasked } from '@/base';
import { notifications, preferences, soundPlayer, whenIdle } from '@/platform';
import { sessionController, sessionEpoch, sessionSlots } from '@/session';

import { askAtTouch } from './askAtTouch';

/** Runs the alerts, whose code isn't part of the first load. */
function withAlerts(run: (alerts: typeof import('./alerts')) => void): void {
  import('./alerts').then(run).catch((error) => {
    failedUnasked(error);
    debugLog('[notify]', 'the alerts could not be loaded:', error);
  });
}

/** Lets the session alert the user. */
export function fillAlerts(): void {
  Object.assign(sessionSlots, {
    alertIncoming(incoming) {
      const epoch = sessionEpoch();
      withAlerts(({ messageTipPlayer, messageBarNotifier }) => {
        if (epoch !== sessionEpoch()) return;
        void messageTipPlayer.onIncomingMessage(incoming);
        void messageBarNotifier.onIncomingMessage(incoming);
      });
    },
    cancelAlerts: (conversationId) =>
      withAlerts(({ messageBarNotifier }) => void messageBarNotifier.cancelConversation(conversationId)),
    cancelAllAlerts: () => withAlerts(({ messageBarNotifier }) => void messageBarNotifier.cancelAll()),
  } satisfies Partial<typeof sessionSlots>);
}

export async function startAlerts(): Promise<void> {
  soundPlayer.unlockAtFirstTouch();
  await new Promise<void>((resolve) => whenIdle(resolve));
  const { messageBarNotifier } = await import('./alerts');
  await messageBarNotifier.init();
  await preferences.load();
  askAtTouch(notifications, preferences, sessionController, window);
}
