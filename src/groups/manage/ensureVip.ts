import { vipStore } from '@/membership';
import { nav } from '@/nav';
import { showVemoConfirmDialog } from '@/ui';

/**
 * Whether the user may use what takes a membership, after offering one to whoever has none. Where nobody knows, the
 * service's own check decides.
 */
export async function ensureVip(message: string, isShown: () => boolean): Promise<boolean> {
  await vipStore.reload();
  if (vipStore.state.isVip !== false) return true;
  if (!isShown()) return false;
  const isGoing = await showVemoConfirmDialog({ title: '需要开通 VIP', message, confirmLabel: '去开通' });
  if (!isGoing || !isShown()) return false;
  await nav.open('buy-vip');
  await vipStore.reload();
  return vipStore.state.isVip !== false;
}
