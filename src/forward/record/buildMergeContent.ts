import { compareText, type JsonMap } from '@/base';
import { directory } from '@/directory';
import type { ChatMessage } from '@/service';
import { filterForwardable } from '../content/FavoriteForward';
import { ChatHistoryUtil, type NamesByUid } from './ChatHistoryUtil';

interface RecordSource {
  isGroup: boolean;
  messages: readonly ChatMessage[];
  title: string;
  memberNames?: NamesByUid;
  /** Avatar addresses by user. */
  memberAvatars?: NamesByUid;
}

/** A new chat-history record. It has no items when none of the messages can be forwarded. */
export function buildMergeContent(source: RecordSource): JsonMap & { items: JsonMap[] } {
  const { isGroup, messages, title, memberNames, memberAvatars } = source;
  const items = recordItems(sortChronological(filterForwardable(messages)), memberNames, memberAvatars);
  return { title, source_chat_type: isGroup ? 'group' : 'private', items };
}

/** Messages as the items of a record. */
export function recordItems(
  messages: readonly ChatMessage[],
  names?: NamesByUid,
  avatars?: NamesByUid,
): JsonMap[] {
  return messages.map(({ msgId, fromUid, msgType, content, createdAt }) => ({
    msg_id: msgId,
    from_uid: fromUid,
    from_name: ChatHistoryUtil.resolveSenderName(fromUid, names),
    from_avatar: (avatars?.get(fromUid) ?? knownAvatar(fromUid)).trim(),
    msg_type: msgType,
    content: { ...content },
    created_at: createdAt,
  }));
}

/** The avatar of the user or of a friend. */
export function knownAvatar(uid: number): string {
  const mine = uid > 0 && uid === directory.myUid ? (directory.me?.avatar.trim() ?? '') : '';
  return mine || directory.friends.find(({ id, avatar }) => id === uid && avatar.trim())?.avatar.trim() || '';
}

/** Oldest first; messages without a time come last. */
export function sortChronological(messages: readonly ChatMessage[]): ChatMessage[] {
  return [...messages].sort((a, b) => {
    if (a.createdAt === b.createdAt) return compareText(a.msgId, b.msgId);
    if (!a.createdAt || !b.createdAt) return a.createdAt ? -1 : 1;
    return compareText(a.createdAt, b.createdAt);
  });
}
