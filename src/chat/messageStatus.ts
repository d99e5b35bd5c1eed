import type { ChatMessage } from '@/service';
import { isPending, readersOf } from '@/session';

interface StatusRules {
  isGroup: boolean;
  /** Whether the peer's reading may be shown in a private chat. */
  showsReadStatus: boolean;
  /** Undefined until the group's settings are known. */
  readReceipt: boolean | undefined;
}

const mostReaders = 99_999;

/** What stands under a message of the user's own; empty for nothing. */
export function messageStatus(message: ChatMessage, rules: StatusRules): string {
  const status = message.status.trim().toLowerCase();
  if (message.isSystem || message.isRecalled) return '';
  if (rules.isGroup) {
    if (rules.readReceipt === false || status === 'sending' || isPending(message)) return '';
    return `${Math.min(readersOf(message), mostReaders)}人已读`;
  }
  if (status === 'failed') return '';
  if (status === 'sending') return '发送中';
  return status === 'read' && rules.showsReadStatus ? '已读' : '已发送';
}
