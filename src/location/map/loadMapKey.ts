import { imApi } from '@/service';
import { tencentMapKeyStore } from './TencentMapKeyStore';

let loading: Promise<void> | undefined;

/** Asks the service for the key of its maps, unless there is one or the service has said that it has none. Never fails. */
export async function loadMapKey(): Promise<void> {
  if (tencentMapKeyStore.state.jsKey) return;
  loading ??= imApi.mapStatus().then(
    (status) => tencentMapKeyStore.apply(status),
    // Plain maps need no key, and the next one to be shown asks again.
    () => {
      loading = undefined;
    },
  );
  await loading;
}
