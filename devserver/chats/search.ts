import { findPerson, peopleFor } from '../friends/people';
import { limitIn, textIn } from '../input';
import { rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal } from '../Service';
import { conversationIn, memberIn } from './members';
import {
  isVisible,
  type Message,
  messageColumns,
  messageJson,
  peerOf,
  readMessage,
  visibleValues,
} from './messages';
import { previewFor } from './preview';

/** The quick categories under the names that clients ask by, which are those they show. */
const categories: Record<string, string> = {
  图片与视频: "m.msg_type IN ('image', 'video')",
  文件: "m.msg_type = 'file'",
  链接: "m.msg_type = 'text' AND m.search_text LIKE '%http%://%'",
  音乐与音频: "m.msg_type = 'voice'",
};

export const search: Family = {
  operations: {
    'GET /api/im/conversation/search': searchConversation,
    'GET /api/im/search': searchAll,
  },
};

const contains = 'instr(lower(m.search_text), lower(?)) > 0';

function searchConversation({ service, uid, input }: Call): JsonMap[] {
  const member = memberIn(service, uid, conversationIn(input, uid));
  const category = textIn(input, 'category');
  const keyword = textIn(input, 'keyword', 100).trim();
  if (category && !Object.hasOwn(categories, category)) throw new Refusal('参数错误');
  return rows<object>(
    service.db,
    `SELECT ${messageColumns} FROM messages m
     WHERE ${isVisible} AND m.msg_type <> 'system' AND m.status <> 'recalled' AND ${categories[category] ?? '1'}
       AND (? = '' OR ${contains}) AND m.created_at >= ? AND m.created_at <= ? ORDER BY m.seq DESC LIMIT ?`,
    [
      ...visibleValues(member),
      keyword,
      keyword,
      textIn(input, 'time_from'),
      textIn(input, 'time_to') || '9999',
      limitIn(input, 50, 100),
    ],
  ).map((stored) => {
    const message = readMessage(stored);
    const sender = findPerson(service, message.from_uid);
    return {
      ...found(message, uid),
      from_nickname: sender.nickname || sender.username,
      from_avatar: sender.avatar,
    };
  });
}

function found(message: Message, viewer: number): JsonMap {
  return { ...messageJson(message), preview: previewFor(message, viewer) };
}

function searchAll({ service, uid, input }: Call): JsonMap {
  const keyword = textIn(input, 'keyword', 100).trim();
  const limit = limitIn(input, 20, 50);
  if (!keyword) return { friends: [], groups: [], messages: [] };
  const friends = peopleFor(
    service,
    uid,
    `f.uid IS NOT NULL AND instr(lower(f.remark || ' ' || u.nickname || ' ' || u.username || ' ' || u.vemo_id), lower(?))
     LIMIT ?`,
    [keyword, limit],
  );
  const groups = rows<{ group_id: string; name: string; avatar: string; member_count: number }>(
    service.db,
    `SELECT g.id AS group_id, g.name, g.avatar,
       (SELECT count(*) FROM group_members n WHERE n.group_id = g.id) AS member_count
     FROM groups g JOIN group_members m ON m.group_id = g.id AND m.uid = ?
     JOIN conversation_members c ON c.uid = m.uid AND c.conversation_id = 'g_' || g.id
     WHERE instr(lower(c.group_remark || ' ' || g.name), lower(?)) LIMIT ?`,
    [uid, keyword, limit],
  );
  const messages = rows<object & { group_name: string | null; group_avatar: string | null }>(
    service.db,
    `SELECT ${messageColumns}, g.name AS group_name, g.avatar AS group_avatar
     FROM conversation_members c JOIN messages m ON m.conversation_id = c.conversation_id AND m.seq > c.after_seq
     LEFT JOIN groups g ON g.id = substr(c.conversation_id, 3)
     WHERE c.uid = ? AND m.msg_type <> 'system' AND ${contains}
       AND (m.visible_uids = '' OR instr(m.visible_uids, ',' || c.uid || ','))
       AND NOT EXISTS (SELECT 1 FROM message_hides h WHERE h.uid = c.uid AND h.seq = m.seq)
     ORDER BY m.seq DESC LIMIT ?`,
    [uid, keyword, limit],
  ).map(({ group_name, group_avatar, ...stored }) => {
    const message = readMessage(stored);
    const peerUid = peerOf(message.conversation_id, uid);
    const peer = peerUid > 0 ? peopleFor(service, uid, 'u.id = ?', [peerUid])[0] : undefined;
    return {
      ...found(message, uid),
      peer_uid: peerUid,
      peer_name: peer?.remark || peer?.nickname || '',
      peer_avatar: peer?.avatar ?? '',
      group_name: group_name ?? '',
      group_avatar: group_avatar ?? '',
    };
  });
  return { friends, groups: groups.map((group): JsonMap => ({ ...group })), messages };
}
