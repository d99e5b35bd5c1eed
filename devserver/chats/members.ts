import { intIn, textIn } from '../input';
import { row } from '../query';
import { type JsonMap, Refusal, type Service } from '../Service';
import { peerOf } from './messages';

/**
 * Who takes part in a conversation, with the settings and counts that each has there. The row is a group member's
 * right to read: it goes when the member goes. `after_seq` is the last message that the member can't see.
 */
export const membersSchema = `
  CREATE TABLE IF NOT EXISTS conversation_members (
    uid INTEGER NOT NULL,
    conversation_id TEXT NOT NULL,
    is_listed INTEGER NOT NULL DEFAULT 1,
    listed_at TEXT NOT NULL,
    after_seq INTEGER NOT NULL DEFAULT 0,
    unread INTEGER NOT NULL DEFAULT 0,
    mention_unread INTEGER NOT NULL DEFAULT 0,
    pinned INTEGER NOT NULL DEFAULT 0,
    muted INTEGER NOT NULL DEFAULT 0,
    folded INTEGER NOT NULL DEFAULT 0,
    saved INTEGER NOT NULL DEFAULT 0,
    show_member_nick INTEGER NOT NULL DEFAULT 1,
    mute_except_at_me INTEGER NOT NULL DEFAULT 1,
    mute_except_at_all INTEGER NOT NULL DEFAULT 1,
    mute_except_notice INTEGER NOT NULL DEFAULT 1,
    screenshot_tip INTEGER NOT NULL DEFAULT 1,
    read_receipt INTEGER NOT NULL DEFAULT 1,
    group_remark TEXT NOT NULL DEFAULT '',
    background TEXT NOT NULL DEFAULT '',
    cleared_at TEXT NOT NULL DEFAULT '',
    notice_read_at TEXT NOT NULL DEFAULT '',
    PRIMARY KEY (uid, conversation_id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS conversation_members_by_conversation ON conversation_members(conversation_id);`;

export interface Member {
  uid: number;
  conversation_id: string;
  after_seq: number;
  screenshot_tip: number;
}

/** The conversation that a request means by "group_id", "conversation_id" or the other one's id. */
export function conversationIn(input: JsonMap, uid: number, peerKey = 'peer_uid'): string {
  const groupId = textIn(input, 'group_id').trim();
  if (groupId) return `g_${groupId}`;
  const conversationId = textIn(input, 'conversation_id').trim();
  const peer = intIn(input, peerKey);
  if (!conversationId && peer > 0) return privateId(uid, peer);
  if (conversationId === `fh_${uid}` || conversationId.startsWith('g_')) return conversationId;
  const other = peerOf(conversationId, uid);
  if (other > 0 && conversationId === privateId(uid, other)) return conversationId;
  throw new Refusal('会话不存在', 404);
}

export function privateId(uid: number, other: number): string {
  return `p_${Math.min(uid, other)}_${Math.max(uid, other)}`;
}

/** Undefined for strangers to the conversation, and in a private chat that nobody has opened yet. */
export function findMember(service: Service, uid: number, conversationId: string): Member | undefined {
  return row(
    service.db,
    `SELECT uid, conversation_id, after_seq, screenshot_tip FROM conversation_members
     WHERE uid = ? AND conversation_id = ?`,
    [uid, conversationId],
  );
}

export function memberIn(service: Service, uid: number, conversationId: string): Member {
  const member = findMember(service, uid, conversationId);
  if (!member) throw new Refusal(conversationId.startsWith('g_') ? '你不在该群聊中' : '会话不存在', 403);
  return member;
}

export function joinConversation(service: Service, uid: number, conversationId: string, afterSeq = 0): void {
  service.db.run(
    `INSERT INTO conversation_members (uid, conversation_id, listed_at, after_seq) VALUES (?, ?, ?, ?)
     ON CONFLICT DO NOTHING`,
    [uid, conversationId, service.timestamp(), afterSeq],
  );
}
