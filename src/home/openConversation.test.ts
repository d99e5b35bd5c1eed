/*
 * Checks that the last wish to open a chat wins while an earlier one still waits for the list. The
 * refresh is a promise that the test settles by hand, and the spy on navigation records which
 * groups were opened.
 */
import { expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { nav } from '@/nav';
import { chatOpen, conversationList } from '@/session';
import { openById } from './openConversation';

it('a chat that the list has to be asked for gives way to one that is opened meanwhile', async () => {
  const open = vi.spyOn(nav, 'open').mockResolvedValue(undefined as never);
  const opened = () => open.mock.calls.map(([, params]) => (params as { groupId: string }).groupId);
  let answer = () => {};
  const asking = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(conversationList, 'refresh').mockReturnValue(asking);
  vi.spyOn(chatOpen, 'warmDisk').mockResolvedValue();
  void openById('g_7');
  void chatOpen.openGroup('8', '八');
  await settle();
  expect(opened()).toEqual(['8']);
  answer();
  await settle();
  expect(opened()).toEqual(['8']);

  // The refresh has settled by now, yet the first call still yields at its await, so the second
  // wish overtakes it and 9 isn't opened.
  void openById('g_9');
  await openById('g_7');
  expect(opened()).toEqual(['8', '7']);
});
