import type { RouteName } from '@/nav';
import { nav } from '@/nav';
import { sessionSlots } from '@/session';
import { VemoToast } from '@/ui';

/** Opens a page on which money moves, which an account that is set to a minor's use doesn't get to see. */
export async function openForAdults(route: Extract<RouteName, 'wallet' | 'wallet-recharge'>): Promise<void> {
  if (await sessionSlots.isMinorMode()) VemoToast.show('未成年人模式下不可使用此功能', 4000);
  else await nav.open(route);
}
