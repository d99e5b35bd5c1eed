import type { ConversationItem } from '@/service';
import { FileTransferHelper } from '@/session';

/** The line below the title. */
export function previewOf(row: ConversationItem, myUid: number): string {
  const preview = row.preview || emptyPreview(row, myUid);
  if (!row.muted || row.unread < 1) return preview;
  return `[${row.unread < 1000 ? row.unread : '999+'}条] ${preview}`;
}

function emptyPreview(row: ConversationItem, myUid: number): string {
  if (row.chatType === 'group') return '[群聊]';
  return FileTransferHelper.isHelperCid(row.conversationId, myUid) ? '手机与电脑互传文件' : '暂无消息';
}

/** A muted conversation counts mentions only; its other messages are a plain dot. */
export function badgeOf(row: ConversationItem): { count: number; dot: boolean } {
  if (!row.muted) return { count: row.unread, dot: false };
  return row.mentionUnread > 0 ? { count: row.mentionUnread, dot: false } : { count: row.unread, dot: true };
}
