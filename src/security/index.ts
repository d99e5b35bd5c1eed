/*
 * Creates the one account security store that the app shares, with the real clock, preferences and
 * service.
 */
import { systemClock } from '@/base';
import { preferences } from '@/platform';
import { apiClient } from '@/service';
import { sessionController } from '@/session';
import { AccountSecurityStore } from './AccountSecurityStore';
import { GuardianApi } from './minor/GuardianApi';

export const accountSecurityStore = new AccountSecurityStore({
  preferences,
  clock: systemClock,
  api: new GuardianApi(apiClient),
  // Read at each call, so the store follows a change of account.
  viewerUid: () => sessionController.myUid,
});
