/*
 * Decides which messages and favourites can be sent again and brings their content into the shape
 * for it. Both go through normalizeContent, which refuses the barred kinds and leaves the others
 * to a normalizer chosen by kind; undefined means "can't be sent" at each step. The normalizers
 * are constants defined below the object that uses them, so none of this can be called until the
 * module has finished loading.
 */
import { clamp, firstOf, intOf, isMap, type JsonMap, type JsonValue, textOf } from '@/base';
import { ChatMessage, MediaUrl } from '@/service';
import { groupIdOf } from '@/session';
import { withPublicNames } from '../record/withPublicNames';

interface NormalContent {
  msgType: string;
  content: JsonMap;
}

/** Money, calls and tips belong to the chat in which they happened. */
export const neverForwarded: readonly string[] = ['red_packet', 'transfer', 'system', 'call'];

/** Makes messages and favourites ready to be sent a second time. */
export const FavoriteForward = {
  /** What of a message can be sent again; none when it can't. */
  normalizeContent(msgType: string, content: JsonMap, preview = ''): NormalContent | undefined {
    const kind = msgType.trim() || 'text';
    if (neverForwarded.includes(kind)) return undefined;
    // The table is a Map, so a kind such as 'constructor' finds nothing in it and is treated as
    // unknown.
    const normalize = normalizers.get(kind) ?? plainOther;
    const normal = normalize(content, preview, kind);
    // Links and unknown kinds keep nothing but their words, so they go out as 'text'. The other
    // kinds keep their name.
    const isText = normalize === plainText || normalize === plainOther;
    return normal && { msgType: isText ? 'text' : kind, content: normal };
  },

  /** The very same message when nothing had to change. */
  scrubMessage(message: ChatMessage): ChatMessage | undefined {
    if (message.isRecalled || message.isSystem) return undefined;
    const normal = FavoriteForward.normalizeContent(message.msgType, message.content);
    if (!normal) return undefined;
    if (normal.msgType === message.msgType && mapEquals(normal.content, message.content)) return message;
    // Who may see or has read the message belongs to the chat it came from, so the copy starts
    // without any of it.
    return new ChatMessage(message, normal, {
      visibleUids: [],
      readUids: [],
      readCount: 0,
      receiverCount: 0,
    });
  },

  /** The message that a favourite becomes; none when it can't be sent. */
  toChatMessage(favorite: JsonMap): ChatMessage | undefined {
    // A missing type counts as text, but one that is present and blank makes the favourite
    // unsendable.
    const kind = textOf(favorite.msg_type, 'text').trim();
    if (!kind) return undefined;
    const content = isMap(favorite.content) ? favorite.content : {};
    const normal = FavoriteForward.normalizeContent(kind, content, textOf(favorite.preview).trim());
    if (!normal) return undefined;
    const favId = textOf(favorite.fav_id).trim();
    // The message keeps its own id if it has one; otherwise favourite 7 becomes "fav_7", and one
    // without any id gets the current time instead. clientMsgId stays empty in that last case.
    return new ChatMessage(normal, {
      msgId: textOf(favorite.msg_id).trim() || `fav_${favId || Date.now()}`,
      clientMsgId: favId && `fav_${favId}`,
      fromUid: intOf(favorite.from_uid),
      createdAt: textOf(favorite.created_at),
      ...chatOf(textOf(favorite.conversation_id)),
    });
  },
};

/** What the id of a conversation tells about a message in it. */
export function chatOf(conversationId: string) {
  // An id such as "g_42" gives group "42". Whatever yields no group id counts as private.
  const groupId = groupIdOf(conversationId);
  return { conversationId, chatType: groupId ? 'group' : 'private', groupId };
}

/** The messages that can go to other chats, ready to be sent. Voice notes are for those who were spoken to. */
export function filterForwardable(messages: readonly ChatMessage[]): ChatMessage[] {
  return messages.flatMap((message) => {
    const hasId = message.msgId !== '' || message.clientMsgId !== '';
    // Voice is refused here and not in normalizeContent, so a voice note kept as a favourite still
    // gets through toChatMessage.
    return hasId && !message.isVoice ? (FavoriteForward.scrubMessage(message) ?? []) : [];
  });
}

type Normalizer = (content: JsonMap, preview: string, kind: string) => JsonMap | undefined;

const textIn = (content: JsonMap, ...keys: string[]) => textOf(firstOf(content, ...keys));

const plainText: Normalizer = (content, preview) => {
  const text = textIn(content, 'text', 'content').trim() || preview;
  return text ? { text } : undefined;
};

/**
 * For kinds without an entry in the table. Unlike plainText, it uses the preview only when there
 * is no text field at all: a blank text with the preview "hi" gives nothing here, but "hi" there.
 */
const plainOther: Normalizer = (content, preview) => {
  const text = 'text' in content ? textOf(content.text).trim() : preview.trim();
  return text ? { text } : undefined;
};

const media: Normalizer = (content, _preview, kind) => {
  // The first key that is present decides, so an empty url isn't made up for by a path.
  const url = MediaUrl.resolve(textIn(content, 'url', 'path', 'image'));
  if (!url) return undefined;
  // A duration that can't be read counts as 0. Voice is held within 1 to 60, so 75 becomes 60, and
  // video within 0 to 300.
  const seconds = intOf(content.duration);
  return {
    ...content,
    url,
    ...(kind === 'file' && { name: textOf(firstOf(content, 'name', 'filename', 'file_name'), 'file') }),
    ...(kind === 'voice' && { duration: clamp(seconds, 1, 60) }),
    ...(kind === 'video' && { duration: clamp(seconds, 0, 300) }),
  };
};

const record: Normalizer = (content) =>
  Array.isArray(content.items) && content.items.length > 0
    ? withPublicNames({ ...content, title: textOf(content.title).trim() || '聊天记录' })
    : undefined;

const userCard: Normalizer = (content) => (intOf(content.user_id) > 0 ? { ...content } : undefined);

const place: Normalizer = (content) => {
  const lat = degreesOf(firstOf(content, 'lat', 'latitude'), 90);
  const lng = degreesOf(firstOf(content, 'lng', 'longitude'), 180);
  if (lat === undefined || lng === undefined) return undefined;
  // Built anew instead of spread from the content, so the alternative key names and any extra
  // fields are left behind.
  return {
    lat,
    lng,
    name: textIn(content, 'name', 'title').trim() || '位置',
    address: textOf(content.address).trim(),
    zoom: intOf(content.zoom, 16),
  };
};

const normalizers = new Map([
  ['text', plainText],
  ['link', plainText],
  ['image', media],
  ['video', media],
  ['voice', media],
  ['file', media],
  ['chat_history', record],
  ['user_card', userCard],
  ['location', place],
]);

function degreesOf(value: JsonValue | undefined, most: number): number | undefined {
  const text = textOf(value).trim();
  // Number('') is 0, which would put a place without coordinates on the equator, so blank text
  // becomes NaN. NaN fails the comparison below just as 95 fails against 90, and both give
  // undefined.
  const degrees = text ? Number(text) : Number.NaN;
  return Math.abs(degrees) <= most ? degrees : undefined;
}

/**
 * Compares one level deep. A nested list or map matches only if it is the same object, so one that
 * was rebuilt counts as a change and leads to a copy of the message.
 */
function mapEquals(a: JsonMap, b: JsonMap): boolean {
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key]);
}
