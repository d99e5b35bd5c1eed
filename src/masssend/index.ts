import { preferences, tabs } from '@/platform';
import { onSessionEnd, sessionController } from '@/session';
import { MassSendStore } from './MassSendStore';

export const massSendStore = new MassSendStore(preferences, tabs, () => sessionController.myUid);

onSessionEnd(() => massSendStore.clear());
