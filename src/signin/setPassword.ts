import { systemClock } from '@/base';
import { authService } from '@/service';
import { OnceOnly } from '@/session';

const changes = new OnceOnly(systemClock);

/** Gives the account another login password by `change`. */
export function setPassword(password: string, change: () => Promise<void>): Promise<void> {
  return changes.make(change, async () => {
    await authService.verifyPassword(password);
    return true;
  });
}
