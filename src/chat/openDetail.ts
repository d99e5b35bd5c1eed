import type { ChatScroll } from './ChatScroll';
import type { ChatStore } from './ChatStore';

/** Opens the settings of the chat, from which the user may come back to a message. */
export async function openDetail(chat: ChatStore, scroll: ChatScroll): Promise<void> {
  const msgId = await chat.openDetail();
  if (msgId) await scroll.show(msgId);
}
