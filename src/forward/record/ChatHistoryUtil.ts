import {
  intOf,
  isMap,
  type JsonMap,
  type JsonValue,
  lineOf,
  parseServiceTime,
  parseTime,
  textOf,
  twoDigits,
} from '@/base';
import { directory, publicNameOf } from '@/directory';
import { ChatMessage } from '@/service';

export type NamesByUid = ReadonlyMap<number, string>;

interface MergeTitleParts {
  /** The chat's public name; empty when it isn't known. */
  chatName: string;
  isGroup: boolean;
  messages: readonly ChatMessage[];
  memberNames?: NamesByUid;
}

const stranger = '用户';

/**
 * Reads chat-history records: several messages that travel as the content of one. A record has a `title`, a
 * `source_chat_type` and `items`, and whoever sends one may have written it by hand.
 */
export const ChatHistoryUtil = {
  titleOf(record: JsonMap): string {
    return lineOf(record.title).trim() || '聊天记录';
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
    return ChatHistoryUtil.messageFromItem(item).previewTextFor(directory.myUid);
  },

  /** Who said it, as this user knows them, and what was said. */
  previewLine(item: JsonMap): string {
    return `${ChatHistoryUtil.senderName(item)}: ${ChatHistoryUtil.itemPreview(item)}`;
  },

  /** The same for others to read. */
  publicLine(item: JsonMap): string {
    return `${publicSender(item)}: ${ChatHistoryUtil.itemPreview(item)}`;
  },

  senderName(item: JsonMap): string {
    const uid = intOf(item.from_uid);
    const note = uid !== directory.myUid && directory.friends.find(({ id }) => id === uid)?.remark.trim();
    return note || publicSender(item);
  },

  /** The name that a record gives to a sender. */
  resolveSenderName(uid: number, names?: NamesByUid, fallbackPeerTitle = ''): string {
    if (uid < 1) return stranger;
    const given = names?.get(uid)?.trim() ?? '';
    if (!isPlaceholder(given, uid)) return given;
    return publicNameOf({ peerUid: uid }) || fallbackPeerTitle.trim() || given || stranger;
  },

  buildMergeTitle({ chatName: given, isGroup, messages, memberNames = new Map() }: MergeTitleParts): string {
    const { myUid } = directory;
    const myName = publicNameOf({ peerUid: myUid });
    const chatName = given.trim() || (isGroup ? '群聊' : stranger);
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
    return [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':');
  },
};

/** The name in the record, unless it is none, or what somebody calls themselves or the user. */
function publicSender({ from_uid, from_name }: JsonMap): string {
  const uid = intOf(from_uid);
  const given = lineOf(from_name).trim();
  const isOwn = uid > 0 && uid === directory.myUid;
  return isOwn || isPlaceholder(given, uid) ? ChatHistoryUtil.resolveSenderName(uid) : given;
}

/** No name at all, one that only says the id again, or what everybody calls themselves. */
function isPlaceholder(name: string, uid: number): boolean {
  return !name || name === '我' || /^用户\d+$/.test(name) || name === String(uid);
}
