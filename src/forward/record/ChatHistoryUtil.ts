import { intOf, isMap, type JsonMap, type JsonValue, parseServiceTime, parseTime, textOf } from '@/base';
import { ChatMessage } from '@/service';
import { around, myName } from '../around';

export type NamesByUid = ReadonlyMap<number, string>;

interface MergeTitleParts {
  chatName: string;
  isGroup: boolean;
  messages: readonly ChatMessage[];
  myName: string;
  myUid: number;
  memberNames?: NamesByUid;
}

const stranger = '用户';

/**
 * Reads chat-history records: several messages that travel as the content of one. A record has a `title`, a
 * `source_chat_type` and `items`, and whoever sends one may have written it by hand.
 */
export const ChatHistoryUtil = {
  titleOf(record: JsonMap): string {
    return textOf(record.title).trim() || '聊天记录';
  },

  parseItems(items: JsonValue | undefined): JsonMap[] {
    return Array.isArray(items) ? items.filter(isMap) : [];
  },

  messageFromItem(item: JsonMap): ChatMessage {
    return new ChatMessage({
      msgId: textOf(item.msg_id),
      fromUid: intOf(item.from_uid),
      msgType: textOf(item.msg_type, 'text'),
      content: isMap(item.content) ? { ...item.content } : { text: textOf(item.content) },
      createdAt: textOf(item.created_at),
    });
  },

  itemPreview(item: JsonMap): string {
    return ChatHistoryUtil.messageFromItem(item).previewTextFor(around.myUid);
  },

  /** The sender's name and what was said. */
  previewLine(item: JsonMap): string {
    const uid = intOf(item.from_uid);
    const given = textOf(item.from_name).trim();
    const name = isPlaceholder(given, uid) ? ChatHistoryUtil.resolveSenderName(uid) : given;
    return `${name}: ${ChatHistoryUtil.itemPreview(item)}`;
  },

  resolveSenderName(uid: number, names?: NamesByUid, fallbackPeerTitle = ''): string {
    if (uid < 1) return stranger;
    const given = names?.get(uid)?.trim() ?? '';
    if (!isPlaceholder(given, uid)) return given;
    if (uid === around.myUid) return myName();
    const friend = around.friends.find(({ id }) => id === uid);
    return friend?.displayName.trim() || fallbackPeerTitle.trim() || given || stranger;
  },

  buildMergeTitle({
    chatName,
    isGroup,
    messages,
    myName,
    myUid,
    memberNames = new Map(),
  }: MergeTitleParts): string {
    const senders = [...new Set(messages.map(({ fromUid }) => fromUid).filter((uid) => uid > 0))];
    const nameOf = (uid: number) => memberNames.get(uid) ?? (uid === myUid ? myName : chatName);
    const [first] = senders;
    const isAlone = first !== undefined && senders.length === 1;
    if (isGroup) return `${isAlone ? (memberNames.get(first) ?? stranger) : chatName}的聊天记录`;
    if (isAlone) return `${nameOf(first)}的聊天记录`;
    const [one, other] = senders.map(nameOf).filter(Boolean);
    return one && other ? `${one}与${other}的聊天记录` : `${chatName}和${myName}的聊天记录`;
  },

  parseTime(text: string): Date | undefined {
    const ms = parseTime(text) ?? parseServiceTime(text);
    return ms === undefined ? undefined : new Date(ms);
  },

  /** The day of the first item that tells one. */
  headerDate(items: readonly JsonMap[]): string {
    for (const item of items) {
      const time = ChatHistoryUtil.parseTime(textOf(item.created_at));
      if (time) return `${time.getFullYear()}年${time.getMonth() + 1}月${time.getDate()}日`;
    }
    return '';
  },

  detailTime(text: string): string {
    const time = ChatHistoryUtil.parseTime(text);
    if (!time) return '';
    return [time.getHours(), time.getMinutes(), time.getSeconds()]
      .map((part) => String(part).padStart(2, '0'))
      .join(':');
  },
};

/** No name at all, or one that only says the id again. */
function isPlaceholder(name: string, uid: number): boolean {
  return !name || /^用户\d+$/.test(name) || name === String(uid);
}
