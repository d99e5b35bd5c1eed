import { intOf, isMap, type JsonMap, textOf } from '@/base';
import { directory, publicNameOf } from '@/directory';

const ending = '的聊天记录';

/**
 * A record ready to leave the device. One that has been kept for long may call people, and its chat, by the user's
 * own names for them. The very same record when it calls nobody so.
 */
export function withPublicNames(record: JsonMap): JsonMap {
  const items = Array.isArray(record.items) ? record.items : [];
  const named = items.map((item) => (isMap(item) ? withPublicSender(item) : item));
  const title = publicTitle(textOf(record.title));
  const isSame = title === textOf(record.title) && named.every((item, at) => item === items[at]);
  return isSame ? record : { ...record, title, items: named };
}

function withPublicSender(item: JsonMap): JsonMap {
  const peerUid = intOf(item.from_uid);
  const note = directory.friends.find(({ id }) => id === peerUid)?.remark.trim();
  const isNote = note && textOf(item.from_name).trim() === note;
  const { content } = item;
  const inner = item.msg_type === 'chat_history' && isMap(content) ? withPublicNames(content) : content;
  if (!isNote && inner === content) return item;
  return { ...item, ...(isNote && { from_name: publicNameOf({ peerUid }) }), content: inner! };
}

/** Titles are a name, or are made of one or two names. */
function publicTitle(title: string): string {
  const names = new Map([
    ...directory.friends.map(({ id, remark }) => [remark.trim(), publicNameOf({ peerUid: id })] as const),
    ...directory.conversations.map(
      ({ groupId, groupRemark }) => [groupRemark.trim(), publicNameOf({ groupId })] as const,
    ),
  ]);
  names.delete('');
  const hasEnding = title.endsWith(ending);
  const subject = hasEnding ? title.slice(0, -ending.length) : title;
  const parts = names.has(subject) ? [subject] : subject.split(/([与和])/);
  return parts.map((part) => names.get(part) ?? part).join('') + (hasEnding ? ending : '');
}
