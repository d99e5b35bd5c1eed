import { longToastMs } from '@/base';
import type { RouteName } from '@/nav';
import { nav } from '@/nav';
import { sessionSlots } from '@/session';
import { VemoToast } from '@/ui';

/** Opens a page on which money moves, which an account that is set to a minor's use doesn't get to see. */
export async function openForAdults(route: Extract<RouteName, 'wallet' | 'wallet-recharge'>): Promise<void> {
  if (!(await sessionSlots.blockIfMinorMode((message) => VemoToast.show(message, longToastMs))))
    await nav.open(route);
}
