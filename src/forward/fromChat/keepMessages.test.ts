/*
 * Checks which messages keepMessages refuses and how idOfRecord sorts, joins and shortens ids. A
 * lone message is kept as it is while several become a record, so a voice note passes alone but
 * not with only another voice note.
 */
import { describe, expect, it, vi } from 'vitest';
import type { ChatView } from '@/bubbles';
import { surround } from '@/directory/testing';
import { ChatMessage, imApi } from '@/service';
import { idOfRecord, keepMessages } from './keepMessages';

// The check throws before anything is read from the chat, so an empty object is enough here.
it.each(['sending', 'failed'])('a picture that is %s can’t be kept', async (status) => {
  const message = new ChatMessage({ msgId: 'c_1', msgType: 'image', status });
  await expect(keepMessages([message], {} as ChatView)).rejects.toThrow('发送完成后才能收藏');
});

it('messages that no record takes can’t be kept together', async () => {
  surround();
  const addFavorite = vi.spyOn(imApi, 'addFavorite').mockResolvedValue({});
  const chat = { target: { title: '陈屿' }, state: { group: { members: new Map() } } } as unknown as ChatView;
  const of = (msgId: string, msgType: string) =>
    new ChatMessage({ msgId, msgType, content: { text: '好', url: 'a' } });
  // Two voice notes leave the record without items, and one text beside them is enough to make it
  // valid.
  const voices = [of('1', 'voice'), of('2', 'voice')];
  await expect(keepMessages(voices, chat)).rejects.toThrow('所选消息不支持合并收藏');
  expect(addFavorite).not.toHaveBeenCalled();
  expect(await keepMessages([...voices, of('3', 'text')], chat)).toBe(true);
  expect(await keepMessages(voices.slice(1), chat)).toBe(true);
});

describe('the id of a record', () => {
  // Any fifteen of these 13-digit ids make 6 + 15 * 13 + 14 = 215 characters, over the limit of
  // 180, so the shortened form is what gets compared.
  const ids = Array.from({ length: 16 }, (_, index) => String(1_798_338_853_205 + index));
  const without = (left: number) => idOfRecord(ids.filter((_, index) => index !== left));

  it('is the same for the same messages', () => {
    // The empty id is dropped and the others sort as text, not as numbers: 100, 20, 3.
    expect(idOfRecord(['20', '3', '', '100'])).toBe('merge_100_20_3');
    expect(idOfRecord([...ids].reverse())).toBe(idOfRecord(ids));
  });

  it('tells long selections apart that differ in the middle, and stays short', () => {
    expect(without(7)).not.toBe(without(8));
    expect(without(7).length).toBeLessThan(60);
  });

  it('is short only where it has to be', () => {
    // The prefix takes 6 characters, "a_" takes 2, and 172 more make exactly 180, which still
    // fits.
    expect(idOfRecord(['a', 'b'.repeat(172)])).toHaveLength(180);
    expect(idOfRecord(['a', 'b'.repeat(173)])).toMatch(/^merge_a_b+_2_\d+$/);
  });
});
