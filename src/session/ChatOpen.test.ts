/*
 * Opens chats against a signed-in test session and checks how many reach the screen. The first
 * test replaces nav.open and counts its calls; the second uses the real page stack and reads its
 * depth.
 */
import { expect, test, vi } from 'vitest';
import { settle } from '@/base/testing';
import { nav } from '@/nav';
import { ChatOpen } from './ChatOpen';
import { TestSession } from './testing';

test('a double tap opens one chat, and one whose user has signed out opens none', async () => {
  const open = vi.spyOn(nav, 'open').mockResolvedValue(undefined as never);
  const session = new TestSession();
  const { controller, conversationList, messages, members, api } = session;
  await session.signIn();
  const chats = new ChatOpen(controller, conversationList, messages, members, api);
  void chats.openPrivate(5, 'a');
  void chats.openPrivate(5, 'a');
  await settle();
  expect(open).toHaveBeenCalledOnce();
  // Logout comes while the chat is still being prepared, so the count stays at one.
  void chats.openPrivate(6, 'b');
  void controller.logout();
  await settle();
  expect(open).toHaveBeenCalledOnce();
  open.mockRestore();
});

test('a chat opens only while the page that asked is open, and comes to the front when it is open', async () => {
  const session = new TestSession();
  const { controller, conversationList, messages, members, api } = session;
  await session.signIn();
  const chats = new ChatOpen(controller, conversationList, messages, members, api);
  void nav.show('page', () => 'search');
  void chats.openPrivate(5, 'a');
  nav.back();
  await settle();
  expect(nav.depth).toBe(0);
  void chats.openPrivate(5, 'a');
  await settle();
  void nav.show('page', () => 'details');
  // Chat 5 lies under the details page. Bringing it to the front takes the depth from 2 to 1,
  // while chat 6 then adds a page.
  void chats.openPrivate(5, 'a');
  await settle();
  expect(nav.depth).toBe(1);
  void chats.openPrivate(6, 'b');
  await settle();
  expect(nav.depth).toBe(2);
});
