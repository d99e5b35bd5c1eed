import { codeSlots } from '@/codes';
import { signinSlots } from '@/signin';
import { withMembership } from './membership';

// Answers what pages ask of rooms that they can't import.
Object.assign(signinSlots, {
  findInviteCode: async () => (await withMembership(({ inviteStore }) => inviteStore.findCode())) ?? '',
  forgetInviter: () => withMembership(({ inviteStore }) => inviteStore.clearPending()),
} satisfies typeof signinSlots);
codeSlots.openCode = async (text) => {
  const { qrAddFriendService } = await import('@/scan/scan');
  await qrAddFriendService.openFromScan(text);
};
