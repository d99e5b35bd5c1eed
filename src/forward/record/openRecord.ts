/*
 * Opens the chat-history page with a title that is never blank and only those items that are maps.
 */
import type { JsonMap } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { ChatHistoryUtil } from './ChatHistoryUtil';

interface Opening {
  /**
   * When given, the page's actions forward or keep this message instead of building one.
   */
  message?: ChatMessage;
  conversationId?: string;
  showAvatars?: boolean;
}

/** Shows what a chat-history record holds. */
export async function openRecord(record: JsonMap, opening: Opening = {}): Promise<void> {
  // The opening is spread last so that its showAvatars replaces the default.
  await nav.open('chat-history', {
    title: ChatHistoryUtil.titleOf(record),
    items: ChatHistoryUtil.parseItems(record.items),
    showAvatars: true,
    showTimes: true,
    ...opening,
  });
}
