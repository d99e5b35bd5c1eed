import { systemClock } from '@/base';
import { preferences } from '@/platform';
import { imApi } from '@/service';
import { onSessionEnd, sessionController } from '@/session';
import { VipStore } from './VipStore';

export type { VipStore } from './VipStore';

export const vipStore = new VipStore({
  preferences,
  api: imApi,
  clock: systemClock,
  viewerUid: () => sessionController.myUid,
});

onSessionEnd(() => vipStore.clearMemory());
