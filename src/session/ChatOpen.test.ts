import { expect, test, vi } from 'vitest';
import { settle } from '@/base/testing';
import { nav } from '@/nav';
import { ChatOpen } from './ChatOpen';
import { TestSession } from './testing';

test('a double tap opens one chat, and one whose user has signed out opens none', async () => {
  const open = vi.spyOn(nav, 'open').mockResolvedValue(undefined as never);
  const session = new TestSession();
  const { controller, messages, members, api } = session;
  await session.signIn();
  const chats = new ChatOpen(controller, messages, members, api);
  void chats.openPrivate(5, 'a');
  void chats.openPrivate(5, 'a');
  await settle();
  expect(open).toHaveBeenCalledOnce();
  void chats.openPrivate(6, 'b');
  void controller.logout();
  await settle();
  expect(open).toHaveBeenCalledOnce();
});
