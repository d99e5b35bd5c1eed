import { compareText } from '@/base';
import type { ConversationItem } from '@/service';

type Rows = readonly ConversationItem[];

/** Newest first; rows without a time come last. Times sort as text: the service sends one fixed form. */
function compareUpdatedAtDesc(a: ConversationItem, b: ConversationItem): number {
  return compareText(b.updatedAt, a.updatedAt) || compareText(a.conversationId, b.conversationId);
}

/** Pinned rows first, each part by time. */
export function sortConversations(rows: Rows): Rows {
  if (rows.length < 2) return rows;
  const pinned = rows.filter((row) => row.pinned).sort(compareUpdatedAtDesc);
  const others = rows.filter((row) => !row.pinned).sort(compareUpdatedAtDesc);
  return [...pinned, ...others];
}

/** The list with one changed row at the place that its time and pin give it. */
export function placeConversation(rows: Rows, changed: ConversationItem): Rows {
  const others = rows.filter((row) => row.conversationId !== changed.conversationId);
  if (others.length === rows.length) return rows;
  const comesFirst = (row: ConversationItem) =>
    row.pinned === changed.pinned ? compareUpdatedAtDesc(changed, row) < 0 : changed.pinned;
  const place = others.findIndex(comesFirst);
  return place < 0 ? [...others, changed] : [...others.slice(0, place), changed, ...others.slice(place)];
}

/** The list with one changed row where it was. */
export function replaceConversation(rows: Rows, changed: ConversationItem): Rows {
  return rows.map((row) => (row.conversationId === changed.conversationId ? changed : row));
}

/** A muted conversation counts the mentions alone. */
export function unreadBadgeTotal(rows: Rows): number {
  return rows.reduce((sum, row) => sum + (row.muted ? row.mentionUnread : row.unread), 0);
}
