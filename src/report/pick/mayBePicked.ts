import type { ChatMessage } from '@/service';
import { isPending } from '@/session';

/** What hasn't reached the service is known there under no id, and so proves nothing. */
export function mayBePicked(message: ChatMessage): boolean {
  return message.msgId !== '' && !message.isSystem && !isPending(message);
}
