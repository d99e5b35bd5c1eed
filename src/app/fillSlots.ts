import { listenForCalls, showCallMediaSheet } from '@/calls';
import { contactSlots } from '@/contacts';
import { nav } from '@/nav';
import { fillAlerts } from '@/notify';
import { lifecycle } from '@/platform';
import { featureFlags, imClient, pendingFriendApplyStore, sessionSlots } from '@/session';
import { askYesOrNo, avatarCache, brokenPictures, provideFeatureDots, VemoToast } from '@/ui';
import { payBriefStore } from '@/wallet';
import { followSignIns } from './membership';

/** Answers what lower rooms ask of higher ones. */
export function fillSlots(): void {
  fillAlerts();
  followSignIns();
  listenForCalls();
  Object.assign(sessionSlots, {
    toast: (message, durationMs) => VemoToast.show(message, durationMs),
    ask: ({ yes, no, ...question }) =>
      askYesOrNo({ ...question, confirmLabel: yes, cancelLabel: no, isUnasked: true }),
    friendAccepted: (uid) => void pendingFriendApplyStore.clear(uid),
    isMinorMode: async () => (await import('@/security')).accountSecurityStore.minorModeEnabled(),
    // Who has gone on meanwhile, or has tapped twice, wants it no more.
    blockIfMinorMode: async (tell) => {
      const isStillWanted = nav.watchTop();
      const { accountSecurityStore } = await import('@/security');
      return (await accountSecurityStore.blockIfMinorMode(tell)) || !isStillWanted();
    },
    paid: () => payBriefStore.refreshSoon(),
    warmAvatars: (addresses) => avatarCache.warmAll(addresses),
  } satisfies Partial<typeof sessionSlots>);
  Object.assign(contactSlots, { showCallMediaSheet } satisfies typeof contactSlots);
  provideFeatureDots({
    subscribe: featureFlags.subscribe,
    labelOf: (key) => (featureFlags.hasRedDot(key) ? featureFlags.redDotText(key) : undefined),
  });
  retryPictures();
}

/** A short loss of the network may leave the link standing, and the service may be away while there is a network. */
function retryPictures(): void {
  lifecycle.onOnlineChange((isOnline) => isOnline && brokenPictures.linkReturned());
  let wasLinkUp = false;
  imClient.subscribe(() => {
    if (imClient.isUp && !wasLinkUp) brokenPictures.linkReturned();
    wasLinkUp = imClient.isUp;
  });
}
