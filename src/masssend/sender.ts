import { systemClock } from '@/base';
import { fileStore, preferences, tabs } from '@/platform';
import { imClient, outbox, sessionController } from '@/session';
import { massSendStore } from './index';
import { MassSender } from './sending/MassSender';

export const massSender = new MassSender({
  clock: systemClock,
  preferences,
  tabs,
  files: fileStore,
  store: massSendStore,
  outbox,
  im: imClient,
  myUid: () => sessionController.myUid,
});
