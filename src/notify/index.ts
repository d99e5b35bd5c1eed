import { systemClock } from '@/base';
import { hostBridge, notifications, preferences, soundPlayer, vibration } from '@/platform';
import {
  appIconBadge,
  chatMemberCache,
  chatOpenRequest,
  conversationList,
  friendList,
  notificationPrefsStore,
  sessionController,
  sessionSlots,
} from '@/session';
import { askAtTouch } from './askAtTouch';
import { loadNoticeIcon } from './loadNoticeIcon';
import { MessageBarNotifier } from './MessageBarNotifier';
import { MessageTipPlayer } from './MessageTipPlayer';

export const messageBarNotifier = new MessageBarNotifier({
  clock: systemClock,
  notifications,
  host: hostBridge,
  prefs: notificationPrefsStore,
  badge: appIconBadge,
  openRequest: chatOpenRequest,
  conversations: conversationList,
  friends: friendList,
  members: chatMemberCache,
  loadIcon: loadNoticeIcon,
});

export const messageTipPlayer = new MessageTipPlayer(
  systemClock,
  soundPlayer,
  vibration,
  notificationPrefsStore,
);

/** Lets the session alert the user. */
export function fillAlerts(): void {
  Object.assign(sessionSlots, {
    alertIncoming(incoming) {
      void messageTipPlayer.onIncomingMessage(incoming);
      void messageBarNotifier.onIncomingMessage(incoming);
    },
    cancelAlerts: (conversationId) => void messageBarNotifier.cancelConversation(conversationId),
    cancelAllAlerts: () => void messageBarNotifier.cancelAll(),
  } satisfies Partial<typeof sessionSlots>);
}

export async function startAlerts(): Promise<void> {
  soundPlayer.unlockAtFirstTouch();
  await messageBarNotifier.init();
  await preferences.load();
  askAtTouch(notifications, preferences, sessionController, window);
}
