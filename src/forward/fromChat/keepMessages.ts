import { compareText } from '@/base';
import type { ChatView } from '@/bubbles';
import { publicNameOf } from '@/directory';
import { type ChatMessage, imApi } from '@/service';
import { isPending } from '@/session';
import { buildMergeContent, sortChronological } from '../record/buildMergeContent';
import { ChatHistoryUtil } from '../record/ChatHistoryUtil';
import { hashOf } from '../record/hashOf';
import { peopleOf } from './peopleOf';

/** Makes messages of a chat a favourite; several become one record. False when there was nothing to keep. */
export async function keepMessages(messages: readonly ChatMessage[], chat: ChatView): Promise<boolean> {
  const [first, ...others] = sortChronological(messages.filter((one) => !one.isRecalled && !one.isSystem));
  if (!first) return false;
  // A record tells what was said, and a message that never went out wasn't.
  const isUnfit = others.length > 0 ? isPending : isUploading;
  if ([first, ...others].some(isUnfit)) throw new Error('发送完成后才能收藏');
  const favorite = others.length > 0 ? recordOf([first, ...others], chat) : plain(first, chat);
  await imApi.addFavorite({ ...favorite, sourceName: publicNameOf(chat.target) });
  return true;
}

/** What it shows is on this device only: a favourite of it would be empty everywhere. */
function isUploading({ status, msgType, mediaUrl }: ChatMessage): boolean {
  const isFile = ['image', 'video', 'voice', 'file'].includes(msgType);
  return isFile && !mediaUrl && (status === 'sending' || status === 'failed');
}

function plain(message: ChatMessage, chat: ChatView) {
  const { msgId, msgType, content, fromUid, previewText: preview } = message;
  const conversationId = message.conversationId || chat.conversationId;
  return { msgId, msgType, content, fromUid, preview, conversationId };
}

function recordOf(messages: readonly ChatMessage[], chat: ChatView) {
  const { isGroup, myUid, conversationId, target } = chat;
  const { names: memberNames, avatars: memberAvatars } = peopleOf(chat);
  const title = ChatHistoryUtil.buildMergeTitle({
    chatName: publicNameOf(target),
    isGroup,
    messages,
    memberNames,
  });
  const content = buildMergeContent({ isGroup, messages, title, memberNames, memberAvatars });
  // Voice notes, for one, have no place in records.
  if (content.items.length === 0) throw new Error('所选消息不支持合并收藏');
  const lines = ChatHistoryUtil.parseItems(content.items).slice(0, 3).map(ChatHistoryUtil.publicLine);
  return {
    msgId: idOfRecord(messages.map(({ msgId }) => msgId)),
    msgType: 'chat_history',
    content,
    fromUid: myUid,
    conversationId,
    preview: lines.join('\n') || title,
  };
}

/** The service takes no longer ones. */
const longestId = 180;

/** The same messages give the same id, and so one favourite however often they are kept. */
export function idOfRecord(msgIds: readonly string[]): string {
  const ids = msgIds.filter(Boolean).sort(compareText);
  const id = `merge_${ids.join('_')}`;
  if (id.length <= longestId) return id;
  // Selections that differ in the middle only have the same ends and length.
  return `merge_${ids[0]}_${ids.at(-1)}_${ids.length}_${hashOf(id)}`;
}
