import { debugLog, failedUnasked } from '@/base';
import { onSignIn } from '@/session';

/** Runs something with the room of memberships and inviters, for which no first picture waits. Never fails. */
export async function withMembership<Result>(
  work: (room: typeof import('@/membership')) => Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await work(await import('@/membership'));
  } catch (error) {
    failedUnasked(error);
    debugLog('[membership]', 'failed:', error);
    return undefined;
  }
}

export function followSignIns(): void {
  onSignIn({
    reload: async () => (await withMembership(({ vipStore }) => vipStore.reload())) ?? false,
    reloaded: (uid) => void withMembership(({ inviteStore }) => inviteStore.applyAfterLogin(uid)),
  });
}
