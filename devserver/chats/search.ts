/*
 * Searches messages through the full-text table `message_terms`, whose rowid is the message's
 * `seq`. One operation looks inside a single conversation by category, keyword and time; the other
 * looks for a keyword among friends, groups and all the user's chats. Both put the conversation
 * ids into the match itself, then join `messages` to drop what the user may not see. Finds run
 * from newest to oldest and carry the preview line of the conversation list.
 */
import { findPerson, peopleFor } from '../friends/people';
import { limitIn, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { conversationIn, type Member, memberIn } from './members';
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
import { anyTerm, termsWith } from './searchTerms';

/** What finds each quick category, under the names that clients ask by, which are those they show. */
const categories = new Map([
  ['图片与视频', anyTerm(['image', 'video'])],
  ['文件', anyTerm(['file'])],
  // What chats show as links.
  ['链接', `${anyTerm(['text'])} AND (${['http://', 'https://', 'www.'].map(termsWith).join(' OR ')})`],
  ['音乐与音频', anyTerm(['voice'])],
]);

export const search: Family = {
  operations: {
    'GET /api/im/conversation/search': searchConversation,
    'GET /api/im/search': searchAll,
  },
};

function searchConversation({ service, uid, input }: Call): JsonMap[] {
  // Refuses anyone without a row in the conversation; the row also brings the `after_seq` from
  // which they may read.
  const member = memberIn(service, uid, conversationIn(input, uid));
  const category = textIn(input, 'category');
  const keyword = textIn(input, 'keyword', 100).trim();
  // Must come before the terms are built, which take for granted that the category exists.
  if (category && !categories.has(category)) throw new Refusal('参数错误');
  // The conversation's term is always there, so a request with neither category nor keyword still
  // has something to match and lists the latest messages.
  const terms = [
    anyTerm([member.conversation_id]),
    ...(category ? [categories.get(category)!] : []),
    ...(keyword ? [termsWith(keyword)] : []),
  ];
  const span = spanOf(service, member, textIn(input, 'time_from'), textIn(input, 'time_to'));
  // With CROSS JOIN, SQLite keeps the order of the tables: the matches come first and each message
  // is then looked up by its key. The values must follow the placeholders: match, span, the four
  // of `visibleValues`, limit.
  return rows<object>(
    service.db,
    `SELECT ${messageColumns} FROM message_terms t CROSS JOIN messages m ON m.seq = t.rowid
     WHERE t.terms MATCH ? AND t.rowid BETWEEN ? AND ? AND ${isVisible}
       AND m.msg_type <> 'system' AND m.status <> 'recalled' ORDER BY t.rowid DESC LIMIT ?`,
    [terms.join(' AND '), ...span, ...visibleValues(member), limitIn(input, 50, 100)],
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

/** The first and the last message of a time; each end may be left open. */
function spanOf(service: Service, { conversation_id }: Member, from: string, to: string): [number, number] {
  // Turns a time into a `seq`. This works because `storeMessage` makes each message of a
  // conversation at least 1 ms later than the one before, so both orders agree. Times are compared
  // as text and have to be written as `toISOString` writes them.
  const nearest = (condition: string, time: string, order: string) =>
    row<{ seq: number }>(
      service.db,
      `SELECT seq FROM messages WHERE conversation_id = ? AND created_at ${condition} ?
       ORDER BY created_at ${order} LIMIT 1`,
      [conversation_id, time],
    )?.seq;
  // An end without any message on its side makes the span empty. A start after the last message
  // becomes the greatest safe integer, and an end before the first becomes 0, below every `seq`.
  return [
    from ? (nearest('>=', from, 'ASC') ?? Number.MAX_SAFE_INTEGER) : 0,
    to ? (nearest('<=', to, 'DESC') ?? 0) : Number.MAX_SAFE_INTEGER,
  ];
}

function found(message: Message, viewer: number): JsonMap {
  return { ...messageJson(message), preview: previewFor(message, viewer) };
}

function searchAll({ service, uid, input }: Call): JsonMap {
  const keyword = textIn(input, 'keyword', 100).trim();
  const limit = limitIn(input, 20, 50);
  // An empty keyword would otherwise match every name, since `instr` finds '' in any text.
  if (!keyword) return { friends: [], groups: [], messages: [] };
  // The names are joined with spaces and searched as one text, so a hit in any of them will do.
  const friends = peopleFor(
    service,
    uid,
    `f.uid IS NOT NULL AND instr(lower(f.remark || ' ' || u.nickname || ' ' || u.username || ' ' || u.vemo_id), lower(?))
     LIMIT ?`,
    [keyword, limit],
  );
  // Needs both the membership and the conversation row, which holds the user's own remark for the
  // group. The remark and the real name are both searched.
  const groups = rows<{ group_id: string; name: string; avatar: string; member_count: number }>(
    service.db,
    `SELECT g.id AS group_id, g.name, g.avatar,
       (SELECT count(*) FROM group_members n WHERE n.group_id = g.id) AS member_count
     FROM groups g JOIN group_members m ON m.group_id = g.id AND m.uid = ?
     JOIN conversation_members c ON c.uid = m.uid AND c.conversation_id = 'g_' || g.id
     WHERE instr(lower(c.group_remark || ' ' || g.name), lower(?)) LIMIT ?`,
    [uid, keyword, limit],
  );
  const messages = findMessages(service, uid, keyword, limit);
  return { friends, groups: groups.map((group): JsonMap => ({ ...group })), messages };
}

/** The newest ones that the user may see, with the names of their chats. */
function findMessages(service: Service, uid: number, keyword: string, limit: number): JsonMap[] {
  const chats = rows<{ conversation_id: string }>(
    service.db,
    'SELECT conversation_id FROM conversation_members WHERE uid = ?',
    [uid],
  ).map(({ conversation_id }) => conversation_id);
  // Without chats there would be no conversation to put into the match.
  if (chats.length === 0) return [];
  // Repeats the rules of `isVisible` against `c`, because each chat here has its own `after_seq`.
  // `substr` from 3 cuts off the "g_" to get the group's id; the LEFT JOIN keeps private chats,
  // whose group columns are null.
  return rows<object & { group_name: string | null; group_avatar: string | null }>(
    service.db,
    `SELECT ${messageColumns}, g.name AS group_name, g.avatar AS group_avatar
     FROM message_terms t CROSS JOIN messages m ON m.seq = t.rowid
     JOIN conversation_members c ON c.uid = ? AND c.conversation_id = m.conversation_id AND m.seq > c.after_seq
     LEFT JOIN groups g ON g.id = substr(c.conversation_id, 3)
     WHERE t.terms MATCH ? AND m.msg_type <> 'system'
       AND (m.visible_uids = '' OR instr(m.visible_uids, ',' || c.uid || ','))
       AND NOT EXISTS (SELECT 1 FROM message_hides h WHERE h.uid = c.uid AND h.seq = m.seq)
     ORDER BY t.rowid DESC LIMIT ?`,
    [uid, `${termsWith(keyword)} AND ${anyTerm(chats)}`, limit],
  ).map(({ group_name, group_avatar, ...stored }) => {
    const message = readMessage(stored);
    const peerUid = peerOf(message.conversation_id, uid);
    // `peerOf` gives 0 in a group, which then has no peer to look up and gets an empty name and
    // avatar.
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
}
