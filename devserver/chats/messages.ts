import { wordsOf } from '../input';
import { row, rows } from '../query';
import type { Json, JsonMap, Service } from '../Service';

/**
 * `seq` orders all messages and, as text, is a message's id. `visible_uids` is empty for everybody, else ",7,12,".
 * `missed_messages` holds what a sign-in's device had no open socket for: new messages, and changes of those it has.
 */
export const messagesSchema = `
  CREATE TABLE IF NOT EXISTS messages (
    seq INTEGER PRIMARY KEY AUTOINCREMENT,
    conversation_id TEXT NOT NULL,
    from_uid INTEGER NOT NULL,
    to_uid INTEGER NOT NULL,
    msg_type TEXT NOT NULL,
    content TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'sent',
    created_at TEXT NOT NULL,
    client_msg_id TEXT,
    visible_uids TEXT NOT NULL,
    receiver_count INTEGER NOT NULL,
    search_text TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS messages_by_conversation ON messages(conversation_id, seq);
  CREATE INDEX IF NOT EXISTS messages_by_time ON messages(conversation_id, created_at);
  CREATE UNIQUE INDEX IF NOT EXISTS messages_sent_once
    ON messages(from_uid, client_msg_id, conversation_id) WHERE client_msg_id IS NOT NULL;
  CREATE TABLE IF NOT EXISTS message_reads (
    seq INTEGER NOT NULL,
    uid INTEGER NOT NULL,
    UNIQUE (seq, uid)
  );
  CREATE TABLE IF NOT EXISTS message_hides (
    uid INTEGER NOT NULL,
    seq INTEGER NOT NULL,
    PRIMARY KEY (uid, seq)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS missed_messages (
    sign_in_id TEXT NOT NULL REFERENCES sign_ins(id) ON DELETE CASCADE,
    seq INTEGER NOT NULL,
    is_change INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (sign_in_id, seq)
  ) WITHOUT ROWID;`;

/** What a device gets of what it has missed; the rest is history. */
export const mostMissed = 200;

export interface Draft {
  conversationId: string;
  fromUid: number;
  type: string;
  content: JsonMap;
  clientMsgId?: string;
  /** Everybody in the conversation when absent. */
  visibleUids?: number[];
  /** For sample data; messages of one conversation must come in rising order. */
  createdAtMs?: number;
}

export interface Message {
  seq: number;
  conversation_id: string;
  from_uid: number;
  to_uid: number;
  msg_type: string;
  content: JsonMap;
  status: string;
  created_at: string;
  client_msg_id: string | null;
  visible_uids: string;
  receiver_count: number;
  read_uids: number[];
}

export const messageColumns = `m.seq, m.conversation_id, m.from_uid, m.to_uid, m.msg_type, m.content, m.status, m.created_at,
  m.client_msg_id, m.visible_uids, m.receiver_count,
  (SELECT json_group_array(r.uid ORDER BY r.rowid) FROM message_reads r WHERE r.seq = m.seq) AS read_uids`;

/** What a member may see; its values are those of `visibleValues`. */
export const isVisible = `m.conversation_id = ? AND m.seq > ? AND (m.visible_uids = '' OR instr(m.visible_uids, ?))
  AND NOT EXISTS (SELECT 1 FROM message_hides h WHERE h.uid = ? AND h.seq = m.seq)`;

/** Whether a message is gone and neither its sender nor whoever recalled it is the reader. */
export function isRecallOfOthers(reader: string): string {
  return `(m.status = 'recalled' AND m.from_uid <> ${reader} AND json_extract(m.content, '$.recall_by') IS NOT ${reader})`;
}

export function visibleValues(member: { conversation_id: string; uid: number; after_seq: number }) {
  return [member.conversation_id, member.after_seq, `,${member.uid},`, member.uid];
}

export function readMessage(stored: object): Message {
  const message = stored as Record<'content' | 'read_uids', string>;
  return {
    ...message,
    content: JSON.parse(message.content),
    read_uids: JSON.parse(message.read_uids),
  } as unknown as Message;
}

export function findMessage(service: Service, msgId: string): Message | undefined {
  const stored = row<object>(service.db, `SELECT ${messageColumns} FROM messages m WHERE m.seq = ?`, [
    Number(msgId) || 0,
  ]);
  return stored && readMessage(stored);
}

export function messageJson(message: Message): JsonMap {
  const isGroup = message.conversation_id.startsWith('g_');
  return {
    msg_id: String(message.seq),
    from_uid: message.from_uid,
    to_uid: message.to_uid,
    conversation_id: message.conversation_id,
    msg_type: message.msg_type,
    content: message.content,
    chat_type: isGroup ? 'group' : 'private',
    group_id: isGroup ? message.conversation_id.slice(2) : '',
    status: message.status,
    created_at: message.created_at,
    client_msg_id: message.client_msg_id ?? '',
    visible_uids: message.visible_uids.split(',').filter(Boolean).map(Number),
    read_uids: message.read_uids,
    read_count: message.read_uids.length,
    receiver_count: message.receiver_count,
  };
}

/** Tips that tell of money or of a new group leave the unread count alone. */
const quietEvents = new Set<Json | undefined>([
  'red_packet_claimed',
  'transfer_received',
  'transfer_refunded',
  'group_created',
  'group_created_notice',
  'group_created_tutorial',
  'friend_greet_divider',
]);

/** Stores a message and counts it for its receivers. The caller delivers it once its transaction has ended. */
export function storeMessage(service: Service, draft: Draft): Message {
  const { conversationId, fromUid, type, content } = draft;
  const { db } = service;
  return service.transaction(() => {
    db.run('UPDATE conversation_members SET is_listed = 1 WHERE conversation_id = ? AND uid = ?', [
      conversationId,
      fromUid,
    ]);
    const last = row<{ created_at: string }>(
      db,
      'SELECT created_at FROM messages WHERE conversation_id = ? ORDER BY seq DESC LIMIT 1',
      [conversationId],
    );
    const createdAtMs = Math.max(
      draft.createdAtMs ?? service.now(),
      last ? Date.parse(last.created_at) + 1 : 0,
    );
    const toUid = peerOf(conversationId, fromUid);
    const visibleUids = draft.visibleUids?.length ? `,${draft.visibleUids.join(',')},` : '';
    const { changes: receiverCount } = countUnread(service, draft, visibleUids);
    const { lastInsertRowid } = db.run(
      `INSERT INTO messages (conversation_id, from_uid, to_uid, msg_type, content, created_at, client_msg_id,
         visible_uids, receiver_count, search_text) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        conversationId,
        fromUid,
        toUid,
        type,
        JSON.stringify(content),
        new Date(createdAtMs).toISOString(),
        draft.clientMsgId || null,
        visibleUids,
        receiverCount,
        searchText(type, content),
      ],
    );
    return {
      seq: Number(lastInsertRowid),
      conversation_id: conversationId,
      from_uid: fromUid,
      to_uid: toUid,
      msg_type: type,
      content,
      status: 'sent',
      created_at: new Date(createdAtMs).toISOString(),
      client_msg_id: draft.clientMsgId || null,
      visible_uids: visibleUids,
      receiver_count: receiverCount,
      read_uids: [],
    };
  });
}

/** What the callee did themselves is no news to them: only a call that they missed waits to be seen. */
const heardCalls = new Set<Json | undefined>(['completed', 'rejected', 'failed']);

function isQuiet({ type, content }: Draft): boolean {
  return type === 'call'
    ? heardCalls.has(content.status)
    : type === 'system' && quietEvents.has(content.event);
}

/** A mention counts apart where it breaks through the member's mute. */
function countUnread(service: Service, draft: Draft, visibleUids: string) {
  const { conversationId, fromUid, type, content } = draft;
  const isSystem = type === 'system';
  const isNotice = isSystem && content.event === 'group_notice';
  const isForAll = content.at_all === true;
  const mentioned = JSON.stringify(!isSystem && Array.isArray(content.at_uids) ? content.at_uids : []);
  const breaksThrough = isNotice
    ? 'mute_except_notice'
    : isForAll
      ? 'mute_except_at_all'
      : 'mute_except_at_me AND uid IN (SELECT value FROM json_each(?))';
  return service.db.run(
    `UPDATE conversation_members SET is_listed = 1, unread = unread + ?,
       mention_unread = mention_unread + (muted AND ${breaksThrough})
     WHERE conversation_id = ? AND uid <> ? AND (? = '' OR instr(?, ',' || uid || ','))`,
    [
      isQuiet(draft) ? 0 : 1,
      ...(isNotice || isForAll ? [] : [mentioned]),
      conversationId,
      fromUid,
      visibleUids,
      visibleUids,
    ],
  );
}

/** The words by which a message is found. */
function searchText(type: string, content: JsonMap): string {
  if (type === 'system') return '';
  const keys = type === 'chat_history' ? ['title'] : ['text', 'name', 'address', 'nickname'];
  const isPicture = type === 'image' || type === 'video' || type === 'voice';
  return isPicture ? '' : keys.map((key) => wordsOf(content[key])).join(' ');
}

/** The other one of a private chat; 0 in a group. */
export function peerOf(conversationId: string, uid: number): number {
  if (conversationId.startsWith('fh_')) return uid;
  if (!conversationId.startsWith('p_')) return 0;
  const [low = 0, high = 0] = conversationId.slice(2).split('_').map(Number);
  return low === uid ? high : low;
}

export function memberUids(service: Service, conversationId: string): number[] {
  return rows<{ uid: number }>(service.db, 'SELECT uid FROM conversation_members WHERE conversation_id = ?', [
    conversationId,
  ]).map(({ uid }) => uid);
}

/** Sends messages to every device of those who may see them; a device without a socket gets them when it asks. */
export function deliver(service: Service, ...messages: Message[]): void {
  for (const message of messages) {
    const packet = { type: 'chat.message', data: messageJson(message) };
    const readers = memberUids(service, message.conversation_id).filter(
      (uid) => !message.visible_uids || message.visible_uids.includes(`,${uid},`),
    );
    const reached = readers.flatMap((uid) => service.push(uid, packet));
    noteMissed(service, message.seq, readers, reached);
    // A device that is long away gets the newest only. Tidying now and then keeps sending quick.
    if (message.seq % 50 === 0) forgetOldMissed(service);
  }
}

/**
 * Keeps a message for the devices of `readers` that weren't `reached`. A changed one that a device still has to get
 * stays a new one.
 */
export function noteMissed(
  service: Service,
  seq: number,
  readers: number[],
  reached: string[],
  isChange = false,
): void {
  service.db.run(
    `INSERT OR IGNORE INTO missed_messages (sign_in_id, seq, is_change) SELECT id, ?, ? FROM sign_ins
     WHERE end_reason IS NULL AND uid IN (SELECT value FROM json_each(?))
       AND id NOT IN (SELECT value FROM json_each(?))`,
    [seq, isChange ? 1 : 0, JSON.stringify(readers), JSON.stringify(reached)],
  );
}

function forgetOldMissed(service: Service): void {
  const full = rows<{ sign_in_id: string; is_change: number }>(
    service.db,
    'SELECT sign_in_id, is_change FROM missed_messages GROUP BY sign_in_id, is_change HAVING count(*) > ?',
    [mostMissed],
  );
  for (const { sign_in_id, is_change } of full) {
    const kind = [sign_in_id, is_change];
    service.db.run(
      `DELETE FROM missed_messages WHERE sign_in_id = ? AND is_change = ? AND seq <
         (SELECT seq FROM missed_messages WHERE sign_in_id = ? AND is_change = ? ORDER BY seq DESC LIMIT 1 OFFSET ?)`,
      [...kind, ...kind, mostMissed - 1],
    );
  }
}
