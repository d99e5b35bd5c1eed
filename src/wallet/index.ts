import { databases } from '@/platform';
import { imApi } from '@/service';
import { onSessionEnd, sessionController } from '@/session';
import { PayBriefStore } from './assistant/PayBrief';
import { WalletLedgerCache } from './ledger/WalletLedgerCache';

export const walletLedgerCache = new WalletLedgerCache(databases, () => sessionController.myUid);
export const payBriefStore = new PayBriefStore(walletLedgerCache, imApi);

onSessionEnd(() => {
  walletLedgerCache.clearMemory();
  payBriefStore.clear();
});
