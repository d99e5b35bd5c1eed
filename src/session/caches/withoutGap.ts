import type { ChatMessage } from '@/service';
import { isPending, sortAt } from './mergeServerPage';

/**
 * The rows of a kept list that may stand beside `page`, a full page of the conversation's newest messages.
 * `afterGap` are the ids of rows that came one by one: messages may be missing before each of them. Only the other
 * rows prove, by being in the page too, that nothing is missing in between; without such a row everything older
 * than the page goes, and paging brings it back.
 */
export function withoutGap(
  list: readonly ChatMessage[],
  afterGap: ReadonlySet<string>,
  page: readonly ChatMessage[],
): ChatMessage[] {
  const pageIds = new Set(page.map(({ msgId }) => msgId));
  const solid = list.filter((message) => !isPending(message) && !afterGap.has(message.msgId));
  const isJoined = solid.some(({ msgId }) => pageIds.has(msgId));
  const start = Math.min(...(isJoined ? [...solid, ...page] : page).map(sortAt));
  return list.filter((message) => isPending(message) || sortAt(message) >= start);
}
