import { expect, it } from 'vitest';
import type { ChatView } from '@/bubbles';
import { ChatMessage } from '@/service';
import { idOfRecord, keepMessages } from './keepMessages';

it.each(['sending', 'failed'])('a picture that is %s can’t be kept', async (status) => {
  const message = new ChatMessage({ msgId: 'c_1', msgType: 'image', status });
  await expect(keepMessages([message], {} as ChatView)).rejects.toThrow('发送完成后才能收藏');
});

it('the same messages have the same id, which never gets too long', () => {
  expect(idOfRecord(['20', '3', '', '100'])).toBe('merge_100_20_3');
  const long = (length: number) => ['a', 'b'.repeat(length)];
  expect(idOfRecord(long(172))).toHaveLength(180);
  expect(idOfRecord(long(173))).toBe(`merge_a_${'b'.repeat(173)}_2`);
});
