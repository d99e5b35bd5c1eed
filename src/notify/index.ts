/*
 * Connects the session to the alerts, whose code is loaded on demand. `fillAlerts` puts functions
 * into the session's slots, and each call waits for the shared load before it reaches a notifier.
 * `startAlerts` does the slower preparation once the page is idle.
 */
import { debugLog, failedUnasked } from '@/base';
import { notifications, preferences, soundPlayer, whenIdle } from '@/platform';
import { sessionController, sessionEpoch, sessionSlots } from '@/session';
import { askAtTouch } from './askAtTouch';

type Alerts = typeof import('./alerts');

let alerts: Promise<Alerts> | undefined;

/** The alerts' code isn't part of the first load. It is asked for once, though hundreds of messages come at a time. */
function loadAlerts(): Promise<Alerts> {
  alerts ??= import('./alerts').catch((error) => {
    // Forgets the failed load, so that the next alert tries again instead of getting the same
    // rejection.
    alerts = undefined;
    throw error;
  });
  return alerts;
}

function withAlerts(run: (alerts: Alerts) => void): void {
  loadAlerts()
    .then(run)
    .catch((error) => {
      failedUnasked(error);
      debugLog('[notify]', 'the alerts could not be loaded:', error);
    });
}

/** Lets the session alert the user. */
export function fillAlerts(): void {
  Object.assign(sessionSlots, {
    alertIncoming(incoming) {
      // Taken before the load, which may outlast the session; a message from an earlier epoch is
      // then dropped.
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
  // Comes before the first wait, so that a touch during the wait isn't missed.
  soundPlayer.unlockAtFirstTouch();
  await new Promise<void>((resolve) => whenIdle(resolve));
  const { messageBarNotifier } = await loadAlerts();
  await messageBarNotifier.init();
  // `askAtTouch` looks up its stored answer without waiting, so the preferences have to be there
  // first.
  await preferences.load();
  askAtTouch(notifications, preferences, sessionController, window);
}
