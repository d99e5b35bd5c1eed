/*
 * Stores groups and their members, and shapes what others get to see of them. Reading a group lays
 * its stored settings over the defaults, and a request is tied to the caller's membership and role
 * before it goes on. The JSON views build on each other, from a card for outsiders through a
 * summary for the whole group to one member's view. A change is written first and announced
 * afterwards, because the announcement reads the group and its members afresh.
 */
import { randomBytes } from 'node:crypto';
import { deliver, type Message, memberUids, storeMessage } from '../chats/messages';
import { findPerson, personJson } from '../friends/people';
import { textIn } from '../input';
import { row, rows } from '../query';
import { type JsonMap, Refusal, type Service } from '../Service';

/**
 * `manage` holds only the settings that were changed; `admin_locks` those that nobody in the group may change. A full
 * group may lead newcomers on to the next one.
 */
export const groupSchema = `
  CREATE TABLE IF NOT EXISTS groups (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    avatar TEXT NOT NULL DEFAULT '',
    notice TEXT NOT NULL DEFAULT '',
    notice_updated_at TEXT NOT NULL DEFAULT '',
    manage TEXT NOT NULL DEFAULT '{}',
    admin_locks TEXT NOT NULL DEFAULT '{}',
    checkin_enabled INTEGER NOT NULL DEFAULT 0,
    checkin_session_id TEXT NOT NULL DEFAULT '',
    checkin_started_at TEXT NOT NULL DEFAULT '',
    checkin_prompt_enabled INTEGER NOT NULL DEFAULT 0,
    checkin_success_prompt TEXT NOT NULL DEFAULT '我来签到听课了！',
    next_group_id TEXT NOT NULL DEFAULT ''
  );
  CREATE TABLE IF NOT EXISTS group_members (
    group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
    uid INTEGER NOT NULL,
    role TEXT NOT NULL DEFAULT 'member',
    nickname TEXT NOT NULL DEFAULT '',
    is_muted INTEGER NOT NULL DEFAULT 0,
    joined_at TEXT NOT NULL,
    PRIMARY KEY (group_id, uid)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS group_members_by_user ON group_members(uid);
  CREATE TABLE IF NOT EXISTS group_checkins (
    session_id TEXT NOT NULL,
    uid INTEGER NOT NULL,
    checked_at TEXT NOT NULL,
    PRIMARY KEY (session_id, uid)
  ) WITHOUT ROWID;`;

/**
 * Laid under the stored settings on every read. A changed default therefore reaches each group
 * that has not set that key, while a stored value wins even when it is false.
 */
export const manageDefaults: JsonMap = {
  mute_all: false,
  anti_flood_sec: 0,
  allow_sidebar: true,
  forbid_add_friend: false,
  owner_except_add: true,
  admin_except_add: false,
  forbid_voice_call: false,
  history_perm: 'allow',
  forbid_export: false,
  forbid_member_invite: false,
  allow_qr_join: true,
  only_admin_rename: false,
  screenshot_tip: false,
  read_receipt: false,
  show_recall: true,
  recall_limit_sec: 180,
  join_confirm: false,
  admin_handle_join: true,
  auto_new_group: false,
};

/**
 * The column is plain text without a constraint, so the database does not enforce these three.
 */
type Role = 'owner' | 'admin' | 'member';

/**
 * A group as `findGroup` returns it, with `manage` and `admin_locks` parsed. The `_enabled` fields
 * are still 0 or 1 and become booleans in `groupSummary`.
 */
export interface Group {
  id: string;
  name: string;
  avatar: string;
  notice: string;
  notice_updated_at: string;
  manage: JsonMap;
  admin_locks: JsonMap;
  checkin_enabled: number;
  checkin_session_id: string;
  checkin_started_at: string;
  checkin_prompt_enabled: number;
  checkin_success_prompt: string;
  next_group_id: string;
}

/**
 * `nickname` is the name inside this group. It may be empty, and then the user's own name is
 * shown.
 */
interface GroupMember {
  uid: number;
  role: Role;
  nickname: string;
  is_muted: number;
  joined_at: string;
}

/**
 * Sixteen random bytes written as 32 hex digits.
 */
export function newId(): string {
  return randomBytes(16).toString('hex');
}

export function findGroup(service: Service, groupId: string): Group {
  const stored = row<Group>(service.db, 'SELECT * FROM groups WHERE id = ?', [groupId]);
  if (!stored) throw new Refusal('群聊不存在或已解散', 404);
  // The query gives both columns as JSON text, whatever the row type says. A group with `{}` in
  // `manage` gets exactly the defaults.
  return {
    ...stored,
    manage: { ...manageDefaults, ...JSON.parse(String(stored.manage)) },
    admin_locks: JSON.parse(String(stored.admin_locks)),
  };
}

/**
 * Gives undefined for a user outside the group as well as for a group that does not exist.
 */
export function findGroupMember(service: Service, groupId: string, uid: number): GroupMember | undefined {
  return row(service.db, 'SELECT * FROM group_members WHERE group_id = ? AND uid = ?', [groupId, uid]);
}

/** The group of a request and the caller's place in it, which has to be one of `roles`. */
export function groupIn(
  service: Service,
  uid: number,
  input: JsonMap,
  roles: readonly Role[] = ['owner', 'admin', 'member'],
): { group: Group; me: GroupMember } {
  // A missing group is refused with 404 before membership is looked at, which is refused with 403.
  const group = findGroup(service, textIn(input, 'group_id').trim());
  const me = findGroupMember(service, group.id, uid);
  if (!me) throw new Refusal('你不在该群聊中', 403);
  // The wording follows from the number of roles: a list of one is taken to mean the owner, so a
  // single other role would get the wrong text.
  if (!roles.includes(me.role)) {
    throw new Refusal(roles.length === 1 ? '仅群主可操作' : '仅群主或管理员可操作', 403);
  }
  return { group, me };
}

/**
 * `as const` keeps the literal types, so that the list fits the `roles` parameter of `groupIn`.
 */
export const managers = ['owner', 'admin'] as const;

/** Somebody else of the group. Managers are equals, and only the owner is beyond their reach. */
export function otherMember(service: Service, groupId: string, me: GroupMember, uid: number): GroupMember {
  // Checks the target and not the caller's role, so that has to be settled before, as `groupIn`
  // does with `managers`.
  const member = findGroupMember(service, groupId, uid);
  if (!member) throw new Refusal('该成员不在群聊中', 404);
  // An admin may act on another admin, but nobody on the owner or on themselves.
  if (member.role === 'owner' || member.uid === me.uid) throw new Refusal('无权操作该成员', 403);
  return member;
}

/**
 * Includes the owner, as every role but `member` counts.
 */
export function managerUids(service: Service, groupId: string): number[] {
  return rows<{ uid: number }>(
    service.db,
    "SELECT uid FROM group_members WHERE group_id = ? AND role <> 'member'",
    [groupId],
  ).map(({ uid }) => uid);
}

/** What anybody may know of a group who is asked to join it or wants to. */
export function groupCard(service: Service, { id, name, avatar }: Group): JsonMap {
  // A count gives one row even for a group without members, so the result is there to unpack.
  const { count } = row<{ count: number }>(
    service.db,
    'SELECT count(*) AS count FROM group_members WHERE group_id = ?',
    [id],
  )!;
  return { group_id: id, name, avatar, member_count: count };
}

/** What the group is to everybody in it. */
function groupSummary(service: Service, group: Group): JsonMap {
  const owner = row<{ uid: number }>(
    service.db,
    "SELECT uid FROM group_members WHERE group_id = ? AND role = 'owner'",
    [group.id],
  );
  // `next_group_id` is not passed on here, so code that needs it has to read the group itself.
  return {
    ...groupCard(service, group),
    conversation_id: `g_${group.id}`,
    notice: group.notice,
    notice_updated_at: group.notice_updated_at,
    owner_id: owner?.uid ?? 0,
    manage: group.manage,
    admin_locks: group.admin_locks,
    checkin_enabled: group.checkin_enabled === 1,
    checkin_session_id: group.checkin_session_id,
    checkin_started_at: group.checkin_started_at,
    checkin_prompt_enabled: group.checkin_prompt_enabled === 1,
    checkin_success_prompt: group.checkin_success_prompt,
  };
}

/** What the group is to one of its members. */
export function groupJson(service: Service, viewer: number, groupId: string): JsonMap {
  const group = findGroup(service, groupId);
  // Each comparison yields 0 or 1, and 0 sorts first: the owner has 0,1, an admin 1,0 and a member
  // 1,1. Within a role the earliest to join leads, and the uid settles ties, which keeps the order
  // stable.
  const members = rows<GroupMember & { user_nickname: string; avatar: string }>(
    service.db,
    `SELECT m.*, coalesce(nullif(u.nickname, ''), u.username) AS user_nickname, u.avatar FROM group_members m
     JOIN users u ON u.id = m.uid WHERE m.group_id = ?
     ORDER BY m.role <> 'owner', m.role <> 'admin', m.joined_at, m.uid`,
    [groupId],
  );
  const me = members.find(({ uid }) => uid === viewer);
  // Check-ins are kept per session, so those of earlier sessions do not enter the count.
  const checkedIn = rows<{ uid: number }>(service.db, 'SELECT uid FROM group_checkins WHERE session_id = ?', [
    group.checkin_session_id,
  ]);
  return {
    ...groupSummary(service, group),
    role: me?.role ?? 'member',
    my_nickname: me?.nickname ?? '',
    members: members.map(({ uid, role, nickname, is_muted, joined_at, user_nickname, avatar }) => ({
      user_id: uid,
      role,
      nickname,
      mute: is_muted === 1,
      joined_at,
      user: { id: uid, nickname: user_nickname, avatar },
    })),
    member_avatars: members
      .slice(0, 9)
      .map(({ nickname, user_nickname, avatar }) => ({ name: nickname || user_nickname, avatar })),
    checkin_checked: checkedIn.some(({ uid }) => uid === viewer),
    checkin_count: checkedIn.length,
  };
}

/** The faces of a group's collage: its first nine members. */
export function memberAvatars(service: Service, groupId: string): JsonMap[] {
  // Sorted as in `groupJson`, so that both show the same nine faces; a change to one order belongs
  // in the other too.
  return rows<{ name: string; avatar: string }>(
    service.db,
    `SELECT coalesce(nullif(m.nickname, ''), u.nickname) AS name, u.avatar FROM group_members m
     JOIN users u ON u.id = m.uid WHERE m.group_id = ?
     ORDER BY m.role <> 'owner', m.role <> 'admin', m.joined_at, m.uid LIMIT 9`,
    [groupId],
  ).map(({ name, avatar }) => ({ name, avatar }));
}

/** Stores a tip in the group's chat. */
export function storeTip(
  service: Service,
  groupId: string,
  fromUid: number,
  content: JsonMap,
  visibleUids?: number[],
): Message {
  // Storing does not send. The message is returned so that the caller can hand it to `announce`
  // among its `tips`. The `g_` prefix turns the group's id into that of its conversation.
  return storeMessage(service, {
    conversationId: `g_${groupId}`,
    fromUid,
    type: 'system',
    content,
    visibleUids,
  });
}

/**
 * Delivers the tips of a change and tells every member what it was, and those who have just left. Clients take any
 * notice that arrives for a new one, so it travels only when it is.
 */
export function announce(
  service: Service,
  groupId: string,
  event: string,
  {
    tips = [],
    userId,
    fromUid,
    gone = [],
    hasNewNotice = false,
  }: { tips?: Message[]; userId?: number; fromUid?: number; gone?: number[]; hasNewNotice?: boolean },
): void {
  // Tips go out before the update that explains them.
  deliver(service, ...tips);
  // Reads the group anew, so the change has to be stored before this call. For a group that has
  // been deleted it throws the 404 of `findGroup`.
  const group = findGroup(service, groupId);
  // Takes the notice out of the summary, to be put back just when `hasNewNotice` is set.
  const { notice, notice_updated_at, ...summary } = groupSummary(service, group);
  const data: JsonMap = {
    event,
    group_id: groupId,
    group: hasNewNotice ? { ...summary, notice, notice_updated_at } : summary,
    user: userId === undefined ? undefined : personJson(findPerson(service, userId)),
    from_user: fromUid === undefined ? undefined : personJson(findPerson(service, fromUid)),
  };
  // Reads who is a member now. Whoever has left is no longer among them and has to be named in
  // `gone`.
  for (const uid of memberUids(service, `g_${groupId}`)) service.push(uid, { type: 'group.update', data });
  for (const uid of gone) {
    // Those who left get the same event, but with the card in place of the summary: name, avatar
    // and member count, without settings or notice.
    service.push(uid, { type: 'group.update', data: { ...data, group: groupCard(service, group) } });
  }
}
