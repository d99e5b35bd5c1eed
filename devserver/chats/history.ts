/*
 * Gives users their past messages and keeps track of what they have hidden, read or missed. Pages
 * of history come from findPage, over HTTP and as a chat packet alike. A device that was away
 * pulls the entries noted for its sign-in, which are then dropped. Acknowledging stores reads,
 * lowers the reader's counters through readUpTo and tells the authors. A message id is its seq as
 * text, so a higher id is a later message, and a member's after_seq is the border below which
 * nothing is shown.
 */
import { ringAgain } from '../calls/calls';
import { findPerson } from '../friends/people';
import { tellInvites } from '../groups/groupJoining';
import { limitIn, listIn, requiredText, textIn, wordsOf } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { conversationIn, findMember, type Member, memberIn } from './members';
import {
  findMessage,
  isVisible,
  type Message,
  memberUids,
  messageColumns,
  messageJson,
  mostMissed,
  readMessage,
  visibleValues,
} from './messages';
import { recalledJson } from './recall';

export const history: Family = {
  operations: {
    'GET /api/im/message/history': readHistory,
    'GET /api/im/message/hidden': ({ service, uid, input }) => {
      const hidden = rows<{ seq: number }>(
        service.db,
        `SELECT h.seq FROM message_hides h JOIN messages m ON m.seq = h.seq
         WHERE h.uid = ? AND m.conversation_id = ? ORDER BY h.seq`,
        [uid, conversationIn(input, uid)],
      );
      return { msg_ids: hidden.map(({ seq }) => String(seq)) };
    },
    'POST /api/im/message/hide': ({ service, uid, input }) => {
      const { conversation_id } = memberIn(service, uid, conversationIn(input, uid));
      // Selecting from messages keeps out ids of other conversations and ids that do not exist.
      // The ids arrive as text and are cast to match seq; hiding a message twice is ignored.
      service.db.run(
        `INSERT OR IGNORE INTO message_hides (uid, seq) SELECT ?, seq FROM messages
         WHERE conversation_id = ? AND seq IN (SELECT CAST(value AS INTEGER) FROM json_each(?))`,
        [uid, conversation_id, JSON.stringify(listIn(input, 'msg_ids'))],
      );
    },
    'GET /api/im/message/receipts': receipts,
  },
  packets: {
    'chat.history': (call) => call.reply({ type: 'chat.history_result', data: readHistory(call) }),
    'chat.pull': pull,
    'chat.ack': acknowledge,
  },
};

/** One page, oldest first, with the keys of the request, so that an asker can tell its own answer from another's. */
function readHistory({ service, uid, input }: Call): JsonMap {
  const { peer_uid, group_id, conversation_id, before_msg_id, around_msg_id } = input;
  const limit = limitIn(input, 30, 200);
  const conversationId = conversationIn(input, uid);
  const isGroup = conversationId.startsWith('g_');
  // memberIn's result is used without a check elsewhere, while findMember can come back empty. A
  // private chat without a member row thus gives an empty page.
  const member = (isGroup ? memberIn : findMember)(service, uid, conversationId);
  const page = member ? findPage(service, member, limit, input) : [];
  return {
    list: page.map(messageJson),
    peer_uid,
    group_id,
    conversation_id,
    before_msg_id,
    around_msg_id,
    limit,
  };
}

function findPage(service: Service, member: Member, limit: number, input: JsonMap): Message[] {
  const before = textIn(input, 'before_msg_id').trim();
  const around = Number(textIn(input, 'around_msg_id').trim());
  // The values for isVisible must come first, because its placeholders stand before those for seq
  // and count. condition and order go into the SQL as text and are given only as literals below.
  const select = (condition: string, seq: number, order: string, count: number) =>
    rows<object>(
      service.db,
      `SELECT ${messageColumns} FROM messages m WHERE ${isVisible} AND m.seq ${condition} ? ORDER BY m.seq ${order} LIMIT ?`,
      [...visibleValues(member), seq, count],
    ).map(readMessage);
  // Newer messages get at most half the page and older ones, with the message itself, the rest.
  // With limit 30 and 4 newer messages, 26 are left for the older side. A missing or non-numeric
  // id makes around 0 or NaN, and the page is chosen by before instead.
  if (around) {
    const newer = select('>', around, 'ASC', Math.floor(limit / 2));
    return [...select('<=', around, 'DESC', limit - newer.length).reverse(), ...newer];
  }
  // Without before_msg_id the page is the newest one. An id that is no number becomes 0 and gives
  // an empty page, not the newest messages by mistake.
  const end = before ? Number(before) || 0 : Number.MAX_SAFE_INTEGER;
  // DESC with LIMIT picks the messages nearest to the border; reverse then puts them oldest first.
  return select('<', end, 'DESC', limit).reverse();
}

/** Only the author learns who has read a message. */
function receipts({ service, uid, input }: Call): JsonMap {
  const message = findMessage(service, requiredText(input, 'msg_id'));
  // A message by someone else gets the same answer as a missing one, so the asker cannot tell the
  // two apart.
  if (!message || message.from_uid !== uid) throw new Refusal('消息不存在或已删除', 404);
  memberIn(service, uid, message.conversation_id);
  const person = (id: number) => {
    const { nickname, username, avatar } = findPerson(service, id);
    return { user_id: id, nickname: nickname || username, avatar };
  };
  const read = message.read_uids.map(person);
  // The author counts neither as read nor as unread, so in a group of 5 with 1 reader, 3 are
  // unread.
  const unread = memberUids(service, message.conversation_id)
    .filter((id) => id !== uid && !message.read_uids.includes(id))
    .map(person);
  return { read, unread, read_count: read.length, unread_count: unread.length };
}

/**
 * What this device has missed: first what has become of messages that it may hold. Of a long absence only the newest:
 * the rest is history, which pages of its own give.
 */
function pull({ service, uid, token, input, reply }: Call): void {
  // The join on conversation_members leaves out conversations the user has no row in and messages
  // cleared since they were noted. The newest are picked first and then reversed, so they go out
  // in the order they were written.
  const missed = (isChange: 0 | 1, limit: number) =>
    rows<object>(
      service.db,
      `SELECT ${messageColumns} FROM missed_messages d JOIN messages m ON m.seq = d.seq
       JOIN conversation_members c ON c.uid = ? AND c.conversation_id = m.conversation_id AND m.seq > c.after_seq
       WHERE d.sign_in_id = ? AND d.is_change = ? ORDER BY m.seq DESC LIMIT ?`,
      [uid, token, isChange, limit],
    )
      .map(readMessage)
      .reverse();
  const changed = missed(1, mostMissed);
  const added = missed(0, limitIn(input, 50, mostMissed));
  // Removes all entries of this sign-in, also those beyond the limits, so the next pull does not
  // bring them. Both lists must be read before this.
  service.db.run('DELETE FROM missed_messages WHERE sign_in_id = ?', [token]);
  for (const message of changed) {
    // A recall has a packet type of its own; other changes send the message again in its present
    // state.
    if (message.status === 'recalled') reply({ type: 'chat.recalled', data: recalledJson(message) });
    else reply({ type: 'chat.message_update', data: messageJson(message) });
  }
  for (const message of added) reply({ type: 'chat.message', data: messageJson(message) });
  tellInvites(service, uid, reply);
  ringAgain({ service, uid, reply });
}

/** Who has read a message has read what stands before it: only what came later can still be unread. */
function readUpTo(service: Service, uid: number, { conversation_id, seq }: Message): void {
  // Counts messages by others after this one, including those the user may not see, so it is only
  // an upper bound. min therefore lowers and never raises: 5 unread with 2 later ones becomes 2,
  // and 0 stays 0.
  const later = row<{ count: number }>(
    service.db,
    'SELECT count(*) AS count FROM messages WHERE conversation_id = ? AND seq > ? AND from_uid <> ?',
    [conversation_id, seq, uid],
  )!.count;
  service.db.run(
    `UPDATE conversation_members SET unread = min(unread, ?), mention_unread = min(mention_unread, ?)
     WHERE conversation_id = ? AND uid = ?`,
    [later, later, conversation_id, uid],
  );
}

function acknowledge({ service, uid, input }: Call): void {
  if (textIn(input, 'status') !== 'read') return;
  // Collected in the transaction and announced after it, so no author hears of a read that was
  // rolled back.
  const read: Message[] = [];
  service.transaction(() => {
    for (const id of listIn(input, 'msg_ids').slice(0, 200)) {
      const message = findMessage(service, wordsOf(id));
      // Own messages and system tips have no read state; an unknown id is skipped without failing
      // the rest.
      if (!message || message.from_uid === uid || message.msg_type === 'system') continue;
      const member = findMember(service, uid, message.conversation_id);
      // visible_uids has a comma on both sides of each uid, so user 7 is not found in ,17,.
      const isHidden = message.visible_uids && !message.visible_uids.includes(`,${uid},`);
      if (!member || message.seq <= member.after_seq || isHidden) continue;
      const { changes } = service.db.run('INSERT OR IGNORE INTO message_reads (seq, uid) VALUES (?, ?)', [
        message.seq,
        uid,
      ]);
      // The read was stored before, or the id came twice in this call: the author is not told
      // again.
      if (changes === 0) continue;
      if (!message.conversation_id.startsWith('g_')) {
        // A private chat has one other reader, so a single read settles the status. Only sent may
        // turn into read, which keeps a recalled message recalled. In groups the status stays and
        // the counts tell how many have read.
        service.db.run("UPDATE messages SET status = 'read' WHERE seq = ? AND status = 'sent'", [
          message.seq,
        ]);
      }
      read.push(message);
      readUpTo(service, uid, message);
    }
  });
  for (const message of read) {
    // message was loaded before this read was stored, so its read_uids lacks the reader: 2 earlier
    // readers give a read_count of 3.
    service.push(message.from_uid, {
      type: 'chat.status',
      data: {
        msg_id: String(message.seq),
        status: 'read',
        read_count: message.read_uids.length + 1,
        receiver_count: message.receiver_count,
        by_uid: uid,
      },
    });
  }
}
