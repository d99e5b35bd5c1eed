import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { MomentStore } from '../MomentStore';
import { MomentNotices } from './MomentNotices';

test('what is known stays when a later question fails, and when an older answer comes late', async () => {
  const requests: { answer: (notices: JsonMap[]) => void; fail: (error: Error) => void }[] = [];
  let hear = (_packet: JsonMap) => {};
  const page = new MomentNotices({
    store: new MomentStore({ momentDetail: vi.fn() }),
    read: () => new Promise((answer, fail) => requests.push({ answer, fail })),
    onPacket: (listener) => {
      hear = listener;
      return () => {};
    },
    toast: vi.fn(),
  });
  page.enter();
  hear({ type: 'moment.interaction' });
  requests[1]!.fail(new Error('offline'));
  await settle();
  expect(page.state.isLoading).toBe(true);
  requests[0]!.answer([{ moment_id: 'first' }]);
  await settle();
  expect(page.state).toMatchObject({ notices: [{ moment_id: 'first' }], isLoading: false });

  hear({ type: 'moment.interaction' });
  hear({ type: 'moment.interaction' });
  requests[3]!.answer([{ moment_id: 'new' }]);
  await settle();
  requests[2]!.answer([]);
  await settle();
  expect(page.state.notices).toEqual([{ moment_id: 'new' }]);
});
