/*
 * Serves a user's own view of chats: the list, opening a chat, per-user settings, read marks and
 * screenshot tips. The state is one conversation_members row per user and conversation, so
 * settings, counters and clearing change only the caller's side. Handlers turn the input into a
 * conversation id, fetch the caller's membership, then write to that row. Listing goes through
 * listRows, which finds the newest message the viewer may see, and rowJson, which shapes the
 * answer. The id prefix decides the kind: g_ for groups, fh_ for the file helper, anything else is
 * private.
 */
import { asSeenBy } from '../friends/acquaintance';
import { findPerson, nameOf, peopleFor } from '../friends/people';
import { memberAvatars } from '../groups/group';
import { flagIn, intIn, textIn } from '../input';
import { row, rows } from '../query';
import type { Call, Family, JsonMap, Service } from '../Service';
import { sampleChats } from '../samples/sampleChats';
import { conversationIn, findMember, joinConversation, memberIn, membersSchema, privateId } from './members';
import {
  deliver,
  isRecallOfOthers,
  messageColumns,
  messagesSchema,
  peerOf,
  readMessage,
  storeMessage,
} from './messages';
import { previewFor } from './preview';
import { searchSchema } from './searchTerms';
import { checkMaySend } from './sending';

/**
 * Each name is a column of conversation_members, a key setPref accepts and a key rowJson returns
 * as a boolean. A name added here without its column breaks the UPDATE in setPref.
 */
const flags = [
  'pinned',
  'muted',
  'folded',
  'saved',
  'show_member_nick',
  'mute_except_at_me',
  'mute_except_at_all',
  'mute_except_notice',
  'screenshot_tip',
  'read_receipt',
] as const;
const texts = ['group_remark', 'background', 'notice_read_at'] as const;

/**
 * Joins the member's columns with those of the group. The group comes from a LEFT JOIN, so its
 * columns are null at run time in other chats, also those typed as string; rowJson therefore gives
 * them defaults. last_seq is null when the viewer can see no message.
 */
type Row = Record<(typeof flags)[number] | 'uid' | 'after_seq' | 'unread' | 'mention_unread', number> &
  Record<(typeof texts)[number] | 'conversation_id' | 'cleared_at' | 'listed_at', string> & {
    last_seq: number | null;
    name: string | null;
    avatar: string;
    notice: string;
    notice_updated_at: string;
    checkin_enabled: number;
    checkin_session_id: string;
  };

export const conversations: Family = {
  schema: membersSchema + messagesSchema + searchSchema,
  seed: sampleChats,
  operations: {
    'GET /api/im/conversation/list': ({ service, uid }) => listRows(service, uid),
    'POST /api/im/conversation/open': open,
    'POST /api/im/conversation/pref': setPref,
    'POST /api/im/conversation/read': ({ service, uid, input }) => {
      const { conversation_id } = memberIn(service, uid, conversationIn(input, uid));
      service.db.run(
        'UPDATE conversation_members SET unread = 0, mention_unread = 0 WHERE uid = ? AND conversation_id = ?',
        [uid, conversation_id],
      );
    },
    'POST /api/im/conversation/unread': ({ service, uid, input }) => {
      const { conversation_id } = memberIn(service, uid, conversationIn(input, uid));
      // Marks as unread without losing a real count: 0 becomes 1, while 5 stays 5.
      service.db.run(
        'UPDATE conversation_members SET unread = max(unread, 1) WHERE uid = ? AND conversation_id = ?',
        [uid, conversation_id],
      );
    },
    'POST /api/im/conversation/screenshot_report': reportScreenshot,
    'POST /api/im/group/screenshot_report': reportScreenshot,
  },
};

function open({ service, uid, input }: Call): JsonMap {
  const peer = intIn(input, 'peer_uid');
  if (input.file_helper !== true) findPerson(service, peer);
  // The file helper chat is the user's own, so its id needs only the uid: user 7 gets fh_7.
  const conversationId = input.file_helper === true ? `fh_${uid}` : privateId(uid, peer);
  service.transaction(() => {
    joinConversation(service, uid, conversationId);
    // Brings back a chat that setPref took off the list. It must come before listRows, which skips
    // rows with is_listed = 0 and would leave nothing for the [0]! below.
    service.db.run('UPDATE conversation_members SET is_listed = 1 WHERE uid = ? AND conversation_id = ?', [
      uid,
      conversationId,
    ]);
  });
  return listRows(service, uid, conversationId)[0]!;
}

/** The viewer's conversation list, newest first, or only one row of it. */
function listRows(service: Service, uid: number, conversationId?: string): JsonMap[] {
  // A null conversationId makes coalesce compare the column with itself, so all listed rows pass.
  // The subquery skips what was cleared, hidden or meant for others, and others' recalls where the
  // group turns them off. There, IS 0 yields false for a missing group, where = would yield null
  // and drop recalls from private chats. The commas around the uid keep 3 from matching inside 13.
  const found = rows<Row>(
    service.db,
    `SELECT c.*, g.name, g.avatar, g.notice, g.notice_updated_at, g.checkin_enabled, g.checkin_session_id,
       (SELECT m.seq FROM messages m WHERE m.conversation_id = c.conversation_id AND m.seq > c.after_seq
          AND (m.visible_uids = '' OR instr(m.visible_uids, ',' || c.uid || ','))
          AND NOT EXISTS (SELECT 1 FROM message_hides h WHERE h.uid = c.uid AND h.seq = m.seq)
          AND NOT (json_extract(g.manage, '$.show_recall') IS 0 AND ${isRecallOfOthers('c.uid')})
        ORDER BY m.seq DESC LIMIT 1) AS last_seq
     FROM conversation_members c LEFT JOIN groups g ON g.id = substr(c.conversation_id, 3)
     WHERE c.uid = ? AND c.is_listed = 1 AND c.conversation_id = coalesce(?, c.conversation_id)`,
    [uid, conversationId ?? null],
  );
  // Sorting happens here, not in SQL, because updated_at is known only once rowJson has read the
  // last message.
  return found
    .map((item) => rowJson(service, uid, item))
    .sort((a, b) => (String(a.updated_at) < String(b.updated_at) ? 1 : -1));
}

function rowJson(service: Service, uid: number, item: Row): JsonMap {
  const id = item.conversation_id;
  const isGroup = id.startsWith('g_');
  const isFileHelper = id.startsWith('fh_');
  // With last_seq null the comparison matches no row, so last stays empty, the preview is blank
  // and updated_at falls back to listed_at.
  const lastMessage = row<object>(service.db, `SELECT ${messageColumns} FROM messages m WHERE m.seq = ?`, [
    item.last_seq,
  ]);
  const last = lastMessage && readMessage(lastMessage);
  const peer =
    isGroup || isFileHelper ? undefined : peopleFor(service, uid, 'u.id = ?', [peerOf(id, uid)])[0];
  // The viewer's own remark goes first. The || also passes over empty names, so a peer without
  // remark and nickname is shown by username.
  const title = isFileHelper
    ? '文件传输助手'
    : isGroup
      ? item.group_remark || item.name
      : peer?.remark || peer?.nickname || peer?.username;
  return {
    conversation_id: id,
    chat_type: isGroup ? 'group' : 'private',
    title: title ?? '',
    peer: peer && asSeenBy(service, uid, peer),
    group: {
      group_id: isGroup ? id.slice(2) : '',
      name: item.name ?? '',
      avatar: item.avatar ?? '',
      member_avatars: isGroup ? memberAvatars(service, id.slice(2)) : [],
    },
    last_msg: last ? { preview: previewFor(last, uid), from_uid: last.from_uid } : { preview: '' },
    unread: item.unread,
    mention_unread: item.mention_unread,
    updated_at: last?.created_at ?? item.listed_at,
    ...Object.fromEntries(flags.map((flag) => [flag, item[flag] === 1])),
    ...Object.fromEntries(texts.map((key) => [key, item[key]])),
    cleared_at: item.cleared_at,
    group_notice: item.notice ?? '',
    group_notice_updated_at: item.notice_updated_at ?? '',
    group_checkin_enabled: item.checkin_enabled === 1,
    group_checkin_session_id: item.checkin_session_id ?? '',
  };
}

function setPref({ service, uid, input }: Call): JsonMap {
  const { conversation_id } = memberIn(service, uid, conversationIn(input, uid));
  // Holds column names and their new values. What the input leaves out stays out, so those columns
  // keep their values.
  const changes: Record<string, string | number> = {};
  for (const key of flags) {
    const flag = flagIn(input, key);
    // A flag sent as false is written as 0; only undefined means unchanged.
    if (flag !== undefined) changes[key] = Number(flag);
  }
  for (const key of texts) if (typeof input[key] === 'string') changes[key] = textIn(input, key, 1000);
  // Comes after the loop over texts, so clearing wins when the same call also sends a background.
  if (input.clear_background === true) changes.background = '';
  // Clearing deletes no messages. It moves this member's after_seq up to the newest seq, and
  // listRows then looks only at later ones: with 120 as the newest, the next preview can come from
  // 121 on.
  if (input.clear_history === true) {
    const last = row<{ seq: number; created_at: string }>(
      service.db,
      'SELECT seq, created_at FROM messages WHERE conversation_id = ? ORDER BY seq DESC LIMIT 1',
      [conversation_id],
    );
    const now = service.timestamp();
    changes.after_seq = last?.seq ?? 0;
    // Takes the later of the two times, so cleared_at is never before the last cleared message,
    // even if that one is stamped ahead of now.
    changes.cleared_at = last && last.created_at > now ? last.created_at : now;
    // The cleared chat has no last message to take its time from; this keeps it at the place its
    // last message gave it instead of moving it to the top.
    changes.listed_at = last?.created_at ?? now;
  }
  if (input.deleted === true) changes.is_listed = 0;
  if (input.clear_history === true || input.deleted === true) {
    changes.unread = 0;
    changes.mention_unread = 0;
  }

  // Column names go into the SQL text, which works because they come from the two lists and the
  // literals above, not from the input. Keys and values come out in the same order, so each ?
  // meets its value. Without changes the statement would have an empty SET, hence the check.
  const keys = Object.keys(changes);
  if (keys.length > 0) {
    service.db.run(
      `UPDATE conversation_members SET ${keys.map((key) => `${key} = ?`).join(', ')}
       WHERE uid = ? AND conversation_id = ?`,
      [...Object.values(changes), uid, conversation_id],
    );
  }
  return { conversation_id };
}

const screenshotPauseMs = 60_000;

/**
 * Tells those who asked to be told. A group's managers decide for the whole group. The tip is a way to write to others,
 * so it is for those who may, and comes once a minute at most.
 */
function reportScreenshot({ service, uid, input }: Call): JsonMap {
  const conversationId = conversationIn(input, uid);
  const me = memberIn(service, uid, conversationId);
  const isGroup = conversationId.startsWith('g_');
  const peer = findMember(service, peerOf(conversationId, uid), conversationId);
  // In a private chat one of the two having the tip on is enough; in a group only the setting in
  // manage counts.
  const isWanted = isGroup
    ? row(service.db, "SELECT 1 FROM groups WHERE id = ? AND json_extract(manage, '$.screenshot_tip')", [
        conversationId.slice(2),
      ])
    : me.screenshot_tip || peer?.screenshot_tip;
  if (!isWanted) return { reported: false };
  // Asked only once somebody wants the tip, so an unwanted report ends quietly with reported:
  // false.
  checkMaySend(service, uid, conversationId);
  // The pause holds per user and conversation: at 12:00:30 a tip by the same user after 11:59:30
  // stops a new one, while another member's does not. The tip stored below is itself the record
  // this query finds, so renaming an event there means renaming it here.
  const isKnown = row(
    service.db,
    `SELECT 1 FROM messages WHERE conversation_id = ? AND created_at > ? AND from_uid = ? AND msg_type = 'system'
       AND content ->> 'event' IN ('group_screenshot', 'private_screenshot')`,
    [conversationId, new Date(service.now() - screenshotPauseMs).toISOString(), uid],
  );
  if (isKnown) return { reported: false };
  // In a private chat the tip names as viewers only those who have it switched on. If only the
  // peer does, the reporter is not among them; a missing peer is passed over.
  deliver(
    service,
    storeMessage(service, {
      conversationId,
      fromUid: uid,
      type: 'system',
      content: {
        event: isGroup ? 'group_screenshot' : 'private_screenshot',
        user_id: uid,
        name: nameOf(service, uid),
      },
      visibleUids: isGroup
        ? []
        : [me, peer].flatMap((member) => (member?.screenshot_tip ? [member.uid] : [])),
    }),
  );
  return { reported: true };
}
