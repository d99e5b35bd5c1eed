import { debugLog } from '@/base';

/** `logout`: nobody is signed in afterwards. `switch`: another account takes over at once. */
export type SessionEnd = 'logout' | 'switch';
type Reset = (end: SessionEnd) => void;

const resets = new Set<Reset>();
let epoch = 0;

/**
 * A number that changes whenever a session ends. Work that awaits takes it before and compares it after: with
 * another number the result belongs to somebody who is gone.
 */
export function sessionEpoch(): number {
  return epoch;
}

/** Registers what forgets the data of the session's user. The link is closed already, and it must not wait. */
export function onSessionEnd(reset: Reset): () => void {
  resets.add(reset);
  return () => resets.delete(reset);
}

/** Called by the session controller alone, before anything of the next session begins. */
export function endSession(end: SessionEnd): void {
  epoch++;
  for (const reset of [...resets]) {
    try {
      reset(end);
    } catch (error) {
      debugLog('[session]', 'reset failed:', error);
    }
  }
}
