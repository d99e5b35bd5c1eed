import type { ChatMessage } from '@/service';

/** What hasn't reached the service is known there under no id, and so proves nothing. */
export function mayBePicked({ msgId, msgType, status }: ChatMessage): boolean {
  return msgId !== '' && msgType !== 'system' && status !== 'sending' && status !== 'failed';
}
