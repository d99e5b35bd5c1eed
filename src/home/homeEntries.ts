import { parseTime } from '@/base';
import type { ConversationItem } from '@/service';
import { unreadBadgeTotal } from '@/session';

/** One row of the conversation list. */
export type HomeEntry =
  | { kind: 'conversation'; row: ConversationItem }
  | { kind: 'mass-send' }
  | { kind: 'pay' }
  /** Stands for the conversations that the user folded away. */
  | { kind: 'folded'; count: number; unread: number };

interface Assistants {
  /** When the assistant was last active, as the service wrote it. Empty leaves its row out. */
  massSendAt: string;
  payAt: string;
}

/** Pinned conversations, then all others and the assistants by time, then the folded ones behind their header. */
export function homeEntries(
  conversations: readonly ConversationItem[],
  { massSendAt, payAt }: Assistants,
  isExpanded: boolean,
): HomeEntry[] {
  const asEntry = (row: ConversationItem): HomeEntry => ({ kind: 'conversation', row });
  const folded = conversations.filter((row) => row.folded);
  const open = conversations.filter((row) => !row.folded);
  const timed = open
    .filter((row) => !row.pinned)
    .map((row) => ({ entry: asEntry(row), at: parseTime(row.updatedAt) ?? 0 }));
  if (massSendAt) timed.push({ entry: { kind: 'mass-send' }, at: parseTime(massSendAt) ?? 0 });
  if (payAt) timed.push({ entry: { kind: 'pay' }, at: parseTime(payAt) ?? 0 });
  const entries = [
    ...open.filter((row) => row.pinned).map(asEntry),
    ...timed.sort((a, b) => b.at - a.at).map(({ entry }) => entry),
  ];
  if (folded.length === 0) return entries;
  const unread = unreadBadgeTotal(folded);
  entries.push({ kind: 'folded', count: folded.length, unread });
  return isExpanded ? [...entries, ...folded.map(asEntry)] : entries;
}

export function keyOf(entry: HomeEntry): string {
  return entry.kind === 'conversation' ? entry.row.conversationId : entry.kind;
}
