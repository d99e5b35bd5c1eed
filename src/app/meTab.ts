/** The home's last tab with what it counts of other rooms. */
export { default } from '@/me';

import { debugLog } from '@/base';
import { courseRecordStore } from '@/export';
import { meSlots } from '@/me';

Object.assign(meSlots, {
  exportRecords: {
    subscribe: courseRecordStore.subscribe,
    count: () => courseRecordStore.state.records.length,
    load: (uid, isForced) =>
      (isForced ? courseRecordStore.reload(uid) : courseRecordStore.ensureLoaded(uid)).catch((error) =>
        debugLog('[export]', 'the records are not to be read:', error),
      ),
  },
} satisfies Partial<typeof meSlots>);
