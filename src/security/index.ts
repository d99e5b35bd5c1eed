import { systemClock } from '@/base';
import { preferences } from '@/platform';
import { sessionController } from '@/session';
import { AccountSecurityStore } from './AccountSecurityStore';

export const accountSecurityStore = new AccountSecurityStore({
  preferences,
  clock: systemClock,
  viewerUid: () => sessionController.myUid,
});
