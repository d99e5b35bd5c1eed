import type { JsonMap } from '@/base';
import { imApi } from '@/service';
import { sessionEpoch } from '@/session';

let reading: Promise<unknown> = Promise.resolve();

/** Who has liked and commented the user's moments. To get the list is to have read it. */
export function readInteractions(): Promise<readonly JsonMap[]> {
  const loading = load();
  reading = loading.catch(() => {});
  return loading;
}

/** Until then the service still counts what the user has seen. */
export function untilInteractionsAreRead(): Promise<unknown> {
  return reading;
}

async function load(): Promise<readonly JsonMap[]> {
  const epoch = sessionEpoch();
  const loaded = await imApi.momentInteractions();
  if (epoch !== sessionEpoch()) return [];
  await imApi.markMomentInteractionsRead();
  return loaded;
}
