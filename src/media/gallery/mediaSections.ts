/*
 * Orders, filters and groups the messages of the media gallery, without changing the arrays it is
 * given. buildSections keeps the order it receives, so its messages must be sorted beforehand.
 */
import { compareText, parseTime } from '@/base';
import type { ChatMessage } from '@/service';

interface MediaSection {
  title: string;
  messages: readonly ChatMessage[];
}

export function itemKey({ msgId, clientMsgId, createdAt, mediaUrl }: ChatMessage): string {
  // An empty msgId falls through to clientMsgId, then to time and address; two messages that share
  // both of these would share a key.
  return msgId || clientMsgId || `${createdAt}_${mediaUrl}`;
}

/** Newest first; what has no time comes last. */
export function sortMedia(messages: readonly ChatMessage[]): ChatMessage[] {
  return messages.toSorted((a, b) =>
    a.createdAt === b.createdAt ? compareText(b.msgId, a.msgId) : compareText(b.createdAt, a.createdAt),
  );
}

/** `query` is trimmed and in lower case. */
export function searchMedia(messages: readonly ChatMessage[], query: string): readonly ChatMessage[] {
  if (!query) return messages;
  return messages.filter(({ text, fileName }) => `${text} ${fileName}`.toLowerCase().includes(query));
}

/** By the days of the user's own time zone. Sections without messages are left out. */
export function buildSections(messages: readonly ChatMessage[], now: Date): MediaSection[] {
  // Days since Monday: getDay counts from Sunday, so Sunday gives 6 and Wednesday 2.
  const sinceMonday = (now.getDay() + 6) % 7;
  // Date accepts days below 1: for Wednesday 1 May 2024, day 1 - 2 = -1 becomes 29 April.
  const weekStart = new Date(now.getFullYear(), now.getMonth(), now.getDate() - sinceMonday).getTime();
  const monthStart = new Date(now.getFullYear(), now.getMonth(), 1).getTime();
  const sections = { 本周: [] as ChatMessage[], 本月: [] as ChatMessage[], 更早: [] as ChatMessage[] };
  for (const message of messages) {
    const at = timeOf(message.createdAt);
    // The week is tested first, since early in a month it can begin before the month does.
    const title = at === undefined ? '更早' : at >= weekStart ? '本周' : at >= monthStart ? '本月' : '更早';
    sections[title].push(message);
  }
  return Object.entries(sections)
    .map(([title, messages]) => ({ title, messages }))
    .filter(({ messages }) => messages.length > 0);
}

function timeOf(text: string): number | undefined {
  return parseTime(text) ?? parseTime(text.replaceAll('Z', ''));
}
