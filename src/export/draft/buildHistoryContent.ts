/*
 * Turns a draft into the title and items of a chat-history record.
 */
import type { JsonMap } from '@/base';
import { ChatHistoryUtil, recordItems, sortChronological } from '@/forward';
import type { ChatExportDraft } from './ChatExportDraft';

/** The exported messages as a chat-history record, which every export carries whatever its file is. */
export function buildHistoryContent(draft: ChatExportDraft): JsonMap & { title: string; items: JsonMap[] } {
  const { conversationTitle, isGroup, format } = draft;
  const messages = sortChronological(
    draft.messages.filter((message) => message.msgId && !message.isRecalled && !message.isSystem),
  );
  // A copy, so that the resolved sender names don't get into the draft's own map.
  const names = new Map(draft.memberNames);
  for (const { fromUid } of messages)
    names.set(fromUid, ChatHistoryUtil.resolveSenderName(fromUid, names, conversationTitle));
  const mergeTitle = ChatHistoryUtil.buildMergeTitle({
    chatName: conversationTitle,
    isGroup,
    messages,
    memberNames: names,
  });
  // With a blank title, a PDF of the chat '陈屿' is called '陈屿', while a history skips the chat's
  // name and takes the merge title, such as '陈屿的聊天记录'.
  const chatTitle = format === 'history' ? '' : conversationTitle.trim();
  return {
    title: draft.title.trim() || chatTitle || mergeTitle.trim() || '聊天记录',
    source_chat_type: isGroup ? 'group' : 'private',
    items: recordItems(messages, names, draft.memberAvatars),
  };
}
