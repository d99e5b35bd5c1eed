import { systemClock } from '@/base';
import { databases } from '@/platform';
import { imApi } from '@/service';
import { imClient, onSessionEnd, sessionController } from '@/session';
import { PayBriefStore } from './assistant/PayBrief';
import { WalletLedgerCache } from './ledger/WalletLedgerCache';

const viewerUid = () => sessionController.myUid;
export const walletLedgerCache = new WalletLedgerCache(databases, viewerUid);
export const payBriefStore = new PayBriefStore(walletLedgerCache, imApi, viewerUid, {
  clock: systemClock,
  im: imClient,
});

imClient.onPacket(payBriefStore.onPacket);
imClient.subscribe(() => imClient.isUp && payBriefStore.catchUp());

onSessionEnd(() => {
  walletLedgerCache.clearMemory();
  payBriefStore.clear();
});
