import { expect, test } from 'vitest';
import { MemoryPreferences } from '@/platform/testing';
import { RestoreRequests } from './RestoreRequests';

test('each user asks for a page once, and a damaged record starts anew', async () => {
  const preferences = new MemoryPreferences({ link_restore_requests_1: '{"a' });
  const requests = new RestoreRequests(preferences);
  const ask = (uid: number, url: string, time: string) => requests.add(uid, { host: 'a.cn', url, time });
  await ask(1, 'https://a.cn', '1');
  await Promise.all([
    ask(1, 'https://a.cn/b', '2'),
    ask(1, 'https://a.cn', '3'),
    ask(2, 'https://a.cn', '4'),
  ]);
  const timesOf = (uid: number) =>
    JSON.parse(preferences.getString(`link_restore_requests_${uid}`)!).map(
      (entry: { time: string }) => entry.time,
    );
  expect([timesOf(1), timesOf(2)]).toEqual([['2', '3'], ['4']]);
});
