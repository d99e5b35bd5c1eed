/*
 * Builds the one tone player and the one message bar notifier that the page uses, both on the same
 * clock and preferences store. `index.ts` loads this module by a dynamic import; a static import
 * elsewhere would pull it into the first load.
 */
import { systemClock } from '@/base';
import { hostBridge, notifications, soundPlayer, vibration } from '@/platform';
import {
  appIconBadge,
  chatMemberCache,
  chatOpenRequest,
  conversationList,
  friendList,
  notificationPrefsStore,
} from '@/session';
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

/**
 * The pause between two cues is remembered in this instance, so a second player would sound on its
 * own count.
 */
export const messageTipPlayer = new MessageTipPlayer(
  systemClock,
  soundPlayer,
  vibration,
  notificationPrefsStore,
);
