/*
 * Loads twice from one stubbed service, which first fails and then gives partly unusable data.
 */
import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { MessageReceipts } from './MessageReceipts';

test('receipts count as the service says, and by those listed where it says nothing', async () => {
  // Of the three readers just the first has a usable id, yet the count given, 3, stands. `unread`
  // is no list and has no count, so it becomes empty and 0.
  const reply: JsonMap = {
    read: [{ user_id: '57', nickname: ' ' }, { user_id: 0 }, 'x'],
    read_count: '3',
    unread: 'none',
  };
  const api = { messageReceipts: vi.fn(async () => reply) };
  api.messageReceipts.mockRejectedValueOnce(new Error('网络异常'));
  const receipts = new MessageReceipts('9', api, { readCount: 1, unreadCount: 2 });
  await receipts.load();
  expect(receipts.state).toMatchObject({ error: '网络异常', readCount: 1, unreadCount: 2 });
  await receipts.load();
  const read = [{ id: 57, name: '用户57', avatar: '' }];
  expect(receipts.state).toMatchObject({ error: '', read, readCount: 3, unread: [], unreadCount: 0 });
});
