import { debugLog } from '@/base';
import { onSignIn } from '@/session';
import { signinSlots } from '@/signin';

const membership = () => import('@/membership');

/** Memberships and inviters are looked after at every sign-in, but no first picture waits for their code. */
export function fillMembership(): void {
  onSignIn({
    reload: () => attempt(async () => (await membership()).vipStore.reload()),
    reloaded: (uid) => void attempt(async () => (await membership()).inviteStore.applyAfterLogin(uid)),
  });
  Object.assign(signinSlots, {
    findInviteCode: async () =>
      (await attempt(async () => (await membership()).inviteStore.findCode())) ?? '',
    forgetInviter: () => attempt(async () => (await membership()).inviteStore.clearPending()),
  } satisfies typeof signinSlots);
}

/** Looks for an invitation while the splash is shown. */
export function captureInvite(): void {
  void attempt(async () => (await membership()).inviteStore.captureFromClipboardOnce());
}

async function attempt<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await work();
  } catch (error) {
    debugLog('[membership]', 'failed:', error);
    return undefined;
  }
}
