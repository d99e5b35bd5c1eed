import { imApi } from '@/service';
import { payBriefStore } from '..';

/** The user's money, in fen. Nothing else tells who was paid by code, or whose recharge came late. */
export async function walletBalance(): Promise<number> {
  const balanceFen = await imApi.walletBalance();
  payBriefStore.hearBalance(balanceFen);
  return balanceFen;
}
