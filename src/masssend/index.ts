import { preferences } from '@/platform';
import { onSessionEnd, sessionController } from '@/session';
import { MassSendStore } from './MassSendStore';

export const massSendStore = new MassSendStore(preferences, () => sessionController.myUid);

onSessionEnd(() => massSendStore.clear());
