/*
 * Takes in a chat message by HTTP request or socket packet, checks it, stores it and hands it on.
 * Both ways run through send, which looks for an earlier copy first, then checks the content, then
 * the right to send, and only then writes. A check that fails throws, so no message is stored or
 * delivered. A conversation id that begins with g_ belongs to a group and is checked by membership
 * and mutes; any other is a private chat and is checked by friendship.
 */
import { friendship } from '../friends/people';
import { intIn, mapIn, textIn, wordsOf } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { conversationIn, joinConversation, memberIn } from './members';
import {
  type Draft,
  deliver,
  findMessage,
  type Message,
  messageJson,
  peerOf,
  storeMessage,
} from './messages';

/** What people may send themselves; money, calls and tips come from the service alone. */
const kinds = new Set([
  'text',
  'image',
  'video',
  'voice',
  'file',
  'location',
  'user_card',
  'moment_share',
  'chat_history',
]);
/**
 * Measured on the content's JSON in UTF-16 units, so keys, quotes and escapes count too:
 * {"text":"hi"} is 13.
 */
const longestContent = 300_000;

/**
 * Its errorCode reaches the client as error_code in the refusal of chat.send, and stays empty
 * where the message alone must do.
 */
class SendRefusal extends Refusal {
  constructor(
    message: string,
    readonly errorCode = '',
  ) {
    super(message);
  }
}

export const sending: Family = {
  operations: {
    'POST /api/im/chat/send': (call) => {
      const { message, isNew } = send(call);
      if (isNew) deliver(call.service, message);
      return messageJson(message);
    },
  },
  packets: {
    'chat.send': (call) => {
      const { message, isNew } = send(call);
      // The sender's answer goes out before the delivery. A repeated frame is answered again but
      // not delivered again.
      call.reply({ type: 'chat.sent', data: messageJson(message) });
      if (isNew) deliver(call.service, message);
    },
  },
  refusals: {
    'chat.send': ({ client_msg_id }, refusal) => ({
      type: 'sys',
      code: refusal.code,
      msg: refusal.message,
      data: {
        event: 'chat_send_failed',
        client_msg_id: wordsOf(client_msg_id),
        error_code: refusal instanceof SendRefusal ? refusal.errorCode : '',
      },
    }),
  },
};

/** A frame that the client repeats, because it never saw the answer, gives the message that it made the first time. */
function send({ service, uid, input }: Call): { message: Message; isNew: boolean } {
  const conversationId = conversationIn(input, uid, 'to_uid');
  const clientMsgId = textIn(input, 'client_msg_id', 200);
  const sent = row<{ seq: number }>(
    service.db,
    'SELECT seq FROM messages WHERE from_uid = ? AND client_msg_id = ? AND conversation_id = ?',
    [uid, clientMsgId, conversationId],
  );
  // Returns ahead of the checks below, so a repeat still gets its message when the sender has been
  // muted or blocked since.
  if (sent) return { message: findMessage(service, String(sent.seq))!, isNew: false };

  const type = textIn(input, 'msg_type', 50);
  const content = checkContent(type, mapIn(input, 'content'));
  checkMaySend(service, uid, conversationId);
  const message = storeSent(service, { conversationId, fromUid: uid, type, content, clientMsgId });
  return { message, isNew: true };
}

export function checkMaySend(service: Service, uid: number, conversationId: string): void {
  if (conversationId.startsWith('g_')) checkGroup(service, uid, conversationId);
  else checkPeer(service, uid, peerOf(conversationId, uid));
}

/** Stores what a user sends, perhaps as the first words of a private chat. */
export function storeSent(service: Service, draft: Draft): Message {
  const { conversationId, fromUid } = draft;
  // One transaction, so nobody joins a conversation whose first message then fails to be stored.
  // The set joins a user who writes to themselves only once.
  return service.transaction(() => {
    if (!conversationId.startsWith('g_')) {
      for (const member of new Set([fromUid, peerOf(conversationId, fromUid)])) {
        joinConversation(service, member, conversationId);
      }
    }
    return storeMessage(service, draft);
  });
}

function checkContent(type: string, content: JsonMap): JsonMap {
  if (!kinds.has(type)) throw new SendRefusal(`unsupported msg_type ${type}`);
  // One filled key is enough, and blanks alone don't fill it.
  const has = (...keys: string[]) => keys.some((key) => wordsOf(content[key]).trim());
  // Number.isFinite converts nothing: a latitude of 0 passes, "31.2" as a string does not. The
  // last branch serves image, video, voice and file.
  const isComplete =
    type === 'text'
      ? has('text')
      : type === 'location'
        ? Number.isFinite(content.lat ?? content.latitude) &&
          Number.isFinite(content.lng ?? content.longitude)
        : type === 'user_card'
          ? intIn(content, 'user_id') > 0
          : type === 'moment_share'
            ? has('moment_id')
            : type === 'chat_history'
              ? Array.isArray(content.items) && content.items.length > 0
              : has('url', 'path');
  if (!isComplete) throw new SendRefusal('消息内容不能为空');
  if (JSON.stringify(content).length > longestContent) throw new SendRefusal('消息内容过长');
  return content;
}

function checkPeer(service: Service, uid: number, peer: number): void {
  if (peer === uid) return;
  if (!row(service.db, 'SELECT 1 FROM users WHERE id = ?', [peer])) throw new SendRefusal('用户不存在');
  const mine = friendship(service, uid, peer);
  const theirs = friendship(service, peer, uid);
  // Their block is tested before one's own, so when both have blocked each other the sender reads
  // of the rejection. Without a block, the friendship must still exist in both directions.
  if (theirs?.is_black) throw new SendRefusal('消息已发出，但被对方拒收了', 'blocked');
  if (mine?.is_black) throw new SendRefusal('你已将对方加入黑名单，无法发送消息', 'blocked');
  if (!mine || !theirs) {
    throw new SendRefusal('对方开启了朋友验证，请先发送朋友验证请求', 'need_friend_verify');
  }
}

function checkGroup(service: Service, uid: number, conversationId: string): void {
  // Must come first: the query below is asserted to find a row, which holds for members only.
  memberIn(service, uid, conversationId);
  const me = row<{ role: string; is_muted: number; mute_all: number | null; anti_flood_sec: number | null }>(
    service.db,
    `SELECT m.role, m.is_muted, json_extract(g.manage, '$.mute_all') AS mute_all,
       json_extract(g.manage, '$.anti_flood_sec') AS anti_flood_sec
     FROM group_members m JOIN groups g ON g.id = m.group_id WHERE m.group_id = ? AND m.uid = ?`,
    [conversationId.slice(2), uid],
  )!;
  // A mute of one person binds admins too; only the owner is exempt. The group-wide mute and the
  // pause between messages, further down, bind plain members alone.
  if (me.is_muted && me.role !== 'owner') throw new SendRefusal('你已被禁言', 'muted');
  if (me.role !== 'member') return;
  if (me.mute_all) throw new SendRefusal('全体禁言中，仅群主和管理员可发言', 'muted');
  if (!me.anti_flood_sec) return;
  const last = row<{ created_at: string }>(
    service.db,
    `SELECT created_at FROM messages WHERE conversation_id = ? AND from_uid = ? AND msg_type <> 'system'
     ORDER BY seq DESC LIMIT 1`,
    [conversationId, uid],
  );
  // With a pause of 10 seconds and a last message 3.5 seconds ago, 6500 ms remain, shown as 7
  // seconds. Without an earlier message there is no wait.
  const waitMs = last ? Date.parse(last.created_at) + me.anti_flood_sec * 1000 - service.now() : 0;
  if (waitMs > 0) throw new SendRefusal(`发言太频繁，请 ${Math.ceil(waitMs / 1000)} 秒后再试`, 'too_fast');
}
