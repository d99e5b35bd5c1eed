import { expect, test, vi } from 'vitest';
import { settle } from '@/base/testing';
import { BrowserTabs } from './BrowserTabs';

/** A tab whose requests for the lock are answered by the test. */
function openTab() {
  const requests: { grant: () => void; reject: (error: Error) => void }[] = [];
  const request = (_name: string, _options: object, grant: () => void) =>
    new Promise((_resolve, reject) => requests.push({ grant, reject }));
  vi.stubGlobal('navigator', { locks: { request } });
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      close() {}
    },
  );
  const tab = new BrowserTabs('test');
  const turns: boolean[] = [];
  tab.onTurn(() => turns.push(tab.isOwner));
  return { requests, turns };
}

test('a tab that loses the lock is the owner no longer, until it has it again', async () => {
  const { requests, turns } = openTab();
  requests[0]!.grant();
  requests[0]!.reject(new DOMException('stolen', 'AbortError'));
  await settle();
  expect(turns).toEqual([true, false]);
  requests[1]!.grant();
  expect(turns).toEqual([true, false, true]);
});

test('a tab that is refused the lock asks no more, and sends by itself', async () => {
  const { requests, turns } = openTab();
  requests[0]!.reject(new DOMException('denied', 'SecurityError'));
  await settle();
  expect([requests.length, turns]).toEqual([1, [true]]);
});
