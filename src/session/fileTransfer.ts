import type { ConversationItem } from '@/service';

const title = '文件传输助手';

/** The built-in conversation with oneself, for moving files and notes between devices. */
export const FileTransferHelper = {
  title,

  conversationIdFor(uid: number): string {
    return uid < 1 ? '' : `fh_${uid}`;
  },

  isHelperCid(conversationId: string, uid: number): boolean {
    return uid > 0 && conversationId.trim() === `fh_${uid}`;
  },

  /** The very same list when no title had to change. */
  rewriteTitles(rows: readonly ConversationItem[], uid: number): readonly ConversationItem[] {
    const isWrong = (row: ConversationItem) =>
      row.conversationId === FileTransferHelper.conversationIdFor(uid) && row.title !== title;
    if (uid < 1 || !rows.some(isWrong)) return rows;
    return rows.map((row) => (isWrong(row) ? row.copyWith({ title }) : row));
  },
};
