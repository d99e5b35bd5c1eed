import { expect, test } from 'vitest';
import { FakeHostBridge } from './fakes/FakeHostBridge';
import { OtherApps } from './OtherApps';

test.each([
  ['https://a.cn/b.pdf', true],
  ['javascript:alert(1)', false],
  ['intent://a#Intent;end', false],
  ['/b.pdf', false],
])('%s reaches other apps: %s', async (url, isOpened) => {
  const host = new FakeHostBridge({ 'host/apps': { open: () => {} } });
  const opening = new OtherApps(host).open(url);
  await (isOpened ? expect(opening).resolves.toBeUndefined() : expect(opening).rejects.toThrow());
  expect(host.calls).toHaveLength(isOpened ? 1 : 0);
});
