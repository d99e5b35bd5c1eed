import type { ChatMessage } from '@/service';

/** Names a row for as long as it is shown: a sent message keeps its key when the service gives it an id. */
export function rowKey({ clientMsgId, fromUid, msgId, createdAt }: ChatMessage): string {
  if (clientMsgId) return `${fromUid}/${clientMsgId}`;
  return msgId || `local-${createdAt}`;
}
