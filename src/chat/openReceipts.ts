/*
 * Works out the counts that the receipts page shows until the service answers.
 */
import { clamp } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { isPending, readersOf } from '@/session';
import type { ChatStore } from './ChatStore';

/** Who has read a message of the user's own in a group. */
export async function openReceipts(message: ChatMessage, { target }: ChatStore): Promise<void> {
  const { msgId, receiverCount } = message;
  if (!msgId || isPending(message)) return;
  const readCount = readersOf(message);
  // Five receivers and two readers give 3; with seven readers the -2 is raised to 0.
  const unreadCount = receiverCount < 1 ? 0 : clamp(receiverCount - readCount, 0, receiverCount);
  const { groupId = '' } = target;
  await nav.open('message-receipts', { msgId, groupId, readCount, unreadCount });
}
