/*
 * Takes a message back on a member's request and tells the others in the conversation.
 * `recallMessage` first checks that the message can be recalled by this user, then overwrites its
 * content, corrects unread counts where the group hides recalls, and pushes the change. Devices
 * that the push didn't reach get a note, so that they learn of it later. In groups, the group's
 * `manage` settings decide the time limit and whether recalls show.
 */
import { nameOf } from '../friends/people';
import { findGroup, findGroupMember, manageDefaults } from '../groups/group';
import { textIn, wordsOf } from '../input';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { findMember } from './members';
import { findMessage, type Message, memberUids, messageJson, noteMissed } from './messages';

/**
 * Kinds that stay for good, whoever asks, managers included.
 */
const neverRecalled = ['system', 'red_packet', 'transfer', 'call'];

export const recall: Family = {
  packets: {
    'chat.recall': (call) => call.reply({ type: 'chat.recall_result', code: 0, data: recallMessage(call) }),
  },
  refusals: {
    'chat.recall': ({ msg_id }, { code, message: msg }) => ({
      type: 'chat.recall_result',
      code,
      msg,
      data: { msg_id: wordsOf(msg_id) },
    }),
  },
};

/** The texts of the refusals are read by clients, which show words of their own. */
function recallMessage({ service, uid, token, input, pushElsewhere }: Call): JsonMap {
  const message = findMessage(service, textIn(input, 'msg_id'));
  // A stranger to the conversation gets the same answer as for a message that doesn't exist.
  if (!message || !findMember(service, uid, message.conversation_id))
    throw new Refusal('message not found', 404);
  // A repeated recall gets the stored result again. It must end here, or the unread counts would
  // go down twice and the first recaller's name would be replaced.
  if (message.status === 'recalled') return recalledJson(message);
  if (neverRecalled.includes(message.msg_type)) throw new Refusal('该消息不支持撤回');
  const isMine = message.from_uid === uid;
  // Owners and admins of a group skip both the sender check and the time limit, for their own
  // messages too.
  if (!isManager(service, uid, message.conversation_id)) {
    if (!isMine) {
      const isGroup = message.conversation_id.startsWith('g_');
      throw new Refusal(isGroup ? 'only sender or group admin can recall' : 'only sender can recall', 403);
    }
    // Part seconds are dropped: with a limit of 120, a message 120.9 seconds old can still be
    // recalled.
    const ageSec = Math.trunc((service.now() - Date.parse(message.created_at)) / 1000);
    if (ageSec > limitSec(service, message.conversation_id)) throw new Refusal('recall timeout');
  }
  // Replaces the old content entirely. `isRecallOfOthers` reads `recall_by` from it to tell the
  // recaller from other readers.
  const content: JsonMap = {
    text: '',
    recall_by: uid,
    recall_by_name: nameOf(service, uid),
    owner_recall: !isMine,
  };
  service.db.run("UPDATE messages SET status = 'recalled', content = ?, search_text = '' WHERE seq = ?", [
    JSON.stringify(content),
    message.seq,
  ]);
  if (!showsRecalls(service, message.conversation_id)) uncount(service, message, uid);
  const data = recalledJson({ ...message, content });
  const packet = { type: 'chat.recalled', data };
  const members = memberUids(service, message.conversation_id);
  // The recaller is left out of this loop; `pushElsewhere` takes the packet for them.
  const reached = members.flatMap((member) => (member === uid ? [] : service.push(member, packet)));
  pushElsewhere(packet);
  // The asking device counts as reached through its `token`, because it gets the result as its
  // reply.
  noteMissed(service, message.seq, members, [...reached, token], true);
  return data;
}

export function recalledJson(message: Message): JsonMap {
  const { msg_id, conversation_id, group_id, chat_type, from_uid, to_uid, content } = messageJson(message);
  return { msg_id, conversation_id, group_id, chat_type, from_uid, to_uid, content };
}

/**
 * Outside groups the role is false, so nobody manages a private chat.
 */
function isManager(service: Service, uid: number, conversationId: string): boolean {
  const role =
    conversationId.startsWith('g_') && findGroupMember(service, conversationId.slice(2), uid)?.role;
  return role === 'owner' || role === 'admin';
}

/**
 * A group shows recalls unless its setting is exactly false; a private chat always does.
 */
function showsRecalls(service: Service, conversationId: string): boolean {
  const isGroup = conversationId.startsWith('g_');
  return !isGroup || findGroup(service, conversationId.slice(2)).manage.show_recall !== false;
}

/** Nobody is to look for an unread message of which nothing is left. */
function uncount(service: Service, { conversation_id, from_uid, seq }: Message, recaller: number): void {
  // The message was still unread if the member's count exceeds the number of later messages from
  // others. With 3 unread and 2 later ones, 3 > 2 and the count drops to 2; with 2 unread it was
  // already read and nothing changes. Both assignments see the old `unread`, so `mention_unread`
  // is capped at the new count.
  service.db.run(
    `UPDATE conversation_members AS c SET unread = unread - 1, mention_unread = min(mention_unread, unread - 1)
     WHERE conversation_id = ? AND uid NOT IN (?, ?) AND unread >
       (SELECT count(*) FROM messages m WHERE m.conversation_id = c.conversation_id AND m.seq > ? AND m.from_uid <> c.uid)`,
    [conversation_id, from_uid, recaller, seq],
  );
}

/**
 * A limit that is zero, negative or not a number means no limit at all. Private chats go by
 * `manageDefaults`.
 */
function limitSec(service: Service, conversationId: string): number {
  const isGroup = conversationId.startsWith('g_');
  const manage = isGroup ? findGroup(service, conversationId.slice(2)).manage : manageDefaults;
  const seconds = Number(manage.recall_limit_sec);
  return seconds > 0 ? seconds : Number.POSITIVE_INFINITY;
}
