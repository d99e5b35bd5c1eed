import { vipStore } from '@/membership';
import { nav } from '@/nav';
import { showVemoConfirmDialog } from '@/ui';

/**
 * Whether the user may use what takes a membership, after offering one to whoever has none. Where nobody knows, the
 * service's own check decides.
 */
export async function ensureVip(message: string): Promise<boolean> {
  const isStillWanted = nav.watchTop();
  await vipStore.reload();
  if (vipStore.state.isVip !== false) return true;
  if (!isStillWanted()) return false;
  const isGoing = await showVemoConfirmDialog({ title: '需要开通 VIP', message, confirmLabel: '去开通' });
  if (!isGoing || !isStillWanted()) return false;
  await nav.open('buy-vip');
  await vipStore.reload();
  return vipStore.state.isVip !== false;
}
