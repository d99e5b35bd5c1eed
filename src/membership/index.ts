/*
 * Creates the stores for membership and invitations that the app shares, and ties the membership
 * to the session.
 */
import { systemClock } from '@/base';
import { hostBridge, peekClipboard, preferences } from '@/platform';
import { imApi } from '@/service';
import { onSessionEnd, sessionController } from '@/session';
import { InviteStore } from './InviteStore';
import { VipStore } from './VipStore';

export type { InviteStore } from './InviteStore';
export { buildInviteCode, buildInviteLink, buildInviteText, parseInviteUid } from './invitePayload';
export type { VipStore } from './VipStore';

export const vipStore = new VipStore({
  preferences,
  api: imApi,
  clock: systemClock,
  // Read at each call, because the user can change while the store lives on.
  viewerUid: () => sessionController.myUid,
});

export const inviteStore = new InviteStore({
  preferences,
  api: imApi,
  host: hostBridge,
  startAddress: () => location.href,
  peekClipboard: () => peekClipboard(hostBridge),
});

// This also overtakes answers still on their way, which would otherwise bring the former user's
// status back.
onSessionEnd(() => vipStore.clearMemory());
