import { codeSlots } from '@/codes';
import { nav } from '@/nav';
import { sessionSlots } from '@/session';
import { signinSlots } from '@/signin';
import { shareSlots } from '@/ui';
import { withMembership } from './membership';

// Answers what pages ask of rooms that they can't import.
Object.assign(signinSlots, {
  findInviteCode: async () => (await withMembership(({ inviteStore }) => inviteStore.findCode())) ?? '',
  forgetInviter: () => withMembership(({ inviteStore }) => inviteStore.clearPending()),
} satisfies typeof signinSlots);
codeSlots.openCode = async (text) => {
  const isStillWanted = nav.watchTop();
  const { qrAddFriendService } = await import('@/scan/scan');
  if (isStillWanted()) await qrAddFriendService.openFromScan(text);
};
Object.assign(shareSlots, {
  forwardMessage: async (message, options) =>
    (await import('@/forward')).ForwardActionSheet.show(message, options),
  forward: async (what) => (await import('@/forward')).forward(what),
  blockIfMinorMode: (tell) => sessionSlots.blockIfMinorMode(tell),
} satisfies Partial<typeof shareSlots>);
