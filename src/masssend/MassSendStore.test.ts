import { expect, test } from 'vitest';
import { FakeTabs, MemoryPreferences } from '@/platform/testing';
import { MassSendStore } from './MassSendStore';

test('each user has records of their own, and damaged ones count as none', async () => {
  let uid = 1;
  const preferences = new MemoryPreferences({
    mass_send_records_v1_1: '[{"preview":"新年好","created_at":"2024-01-01T08:00:00"},{"preview":"旧"}]',
    mass_send_records_v1_2: '{',
  });
  const store = new MassSendStore(preferences, new FakeTabs(), () => uid);
  await store.ensureLoaded();
  expect([store.listPreview, store.listUpdatedAt]).toEqual(['新年好', '2024-01-01T08:00:00']);
  uid = 2;
  await store.ensureLoaded();
  expect([store.listPreview, store.listUpdatedAt]).toEqual(['新建群发', '']);
});
