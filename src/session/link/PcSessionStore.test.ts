/*
 * Checks which answer wins when questions to the service overlap, by settling the requests by hand
 * in a chosen order.
 */
import { expect, it } from 'vitest';
import type { JsonValue } from '@/base';
import { PcSessionStore } from './PcSessionStore';

const online = { online: true, device_name: '书房电脑' };

/** Each question waits until the test answers it. */
function openStore() {
  const answers: { resolve: (data: JsonValue) => void; reject: (error: Error) => void }[] = [];
  // Keeps the settlers in the order of the requests, so `answers[0]` belongs to the first
  // `refresh`.
  const get = () => new Promise<JsonValue>((resolve, reject) => answers.push({ resolve, reject }));
  return { store: new PcSessionStore({ get } as never), answers };
}

it('takes the first answer, though a second question fails', async () => {
  const { store, answers } = openStore();
  expect(store.state.online).toBeUndefined();
  const done = [store.refresh(), store.refresh()];
  // The newer question fails first. Asking alone does not outdate the older question, so its
  // answer still counts.
  answers[1]!.reject(new Error('502'));
  answers[0]!.resolve(online);
  await Promise.all(done);
  expect(store.state).toEqual({ online: true, deviceName: '书房电脑' });
});

it.each([
  ['a newer answer', (store: PcSessionStore) => store.applyOffline(), false],
  ['the end of the session', (store: PcSessionStore) => store.clear(), undefined],
])('drops an answer that %s has overtaken', async (_what, overtake, expected) => {
  const { store, answers } = openStore();
  const done = store.refresh();
  // Comes between question and answer; without it both cases would end with `online` true.
  overtake(store);
  answers[0]!.resolve(online);
  await done;
  expect(store.state.online).toBe(expected);
});
