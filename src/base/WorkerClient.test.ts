/*
 * Checks that `WorkerClient` recovers from a failed start, using plain objects as workers.
 */
import { expect, test } from 'vitest';
import { type Call, WorkerClient, WorkerMissing } from './WorkerClient';

/**
 * `hears` runs inside `postMessage`, when the client has already set its handlers and noted the
 * call as waiting.
 */
function workerThat(hears: (worker: Worker, call: Call) => void): Worker {
  const worker = { terminate() {}, postMessage: (call: Call) => hears(worker, call) } as Worker;
  return worker;
}

test('a worker that is refused or lost is named as such, and the next call starts another', async () => {
  const starts = [
    () => {
      throw new DOMException('The operation is insecure.', 'SecurityError');
    },
    // Only what goes wrong within a worker has a message.
    () => workerThat((worker) => worker.onerror!({} as ErrorEvent)),
    () => workerThat((worker, { id }) => worker.onmessage!({ data: { id, result: 'done' } } as MessageEvent)),
  ];
  // Each start uses up one entry, so the third call succeeds only if the client dropped the lost
  // worker.
  const client = new WorkerClient<{ work: (argument: string) => string }>(() => starts.shift()!());
  await expect(client.call('work', '')).rejects.toThrow(WorkerMissing);
  await expect(client.call('work', '')).rejects.toThrow(WorkerMissing);
  expect(await client.call('work', '')).toBe('done');
});
