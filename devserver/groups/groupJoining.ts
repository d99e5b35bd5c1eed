/*
 * Brings people into groups by invitation, by application and by QR code. Adding members admits
 * some at once and stores invitations for the others; an accepted invitation either joins its user
 * or, where the inviter's role called for it, becomes an application. A QR code leads to the same
 * two ends. Applications wait in group_applies until one of the deciding roles answers. Those who
 * accept an invitation, scan a code or have their application accepted enter through join, which
 * admits in a transaction and announces afterwards. The blacklist is read again at each of these
 * steps, as it may have changed since the one before.
 */
import { privacyPrefs } from '../accounts/profileExtras';
import type { Message } from '../chats/messages';
import { findPerson, friendship, nameOf, personJson } from '../friends/people';
import { textIn, uidsIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, type Packet, Refusal, type Service } from '../Service';
import { sampleGroupId } from '../samples/groupTalks';
import {
  announce,
  findGroup,
  findGroupMember,
  type Group,
  groupCard,
  groupIn,
  managers,
  managerUids,
} from './group';
import { admit } from './takingIn';

/**
 * A row of group_invites, which exists only while the invitation is unanswered. With needs_owner
 * at 1, accepting leads to an application instead of membership.
 */
interface Invite {
  id: number;
  group_id: string;
  uid: number;
  from_uid: number;
  needs_owner: number;
}

/** An invitation asks the one invited; an application, which may follow from it, asks the managers. */
export const groupJoining: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS group_invites (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      from_uid INTEGER NOT NULL,
      needs_owner INTEGER NOT NULL,
      UNIQUE (group_id, uid)
    );
    CREATE TABLE IF NOT EXISTS group_applies (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      from_uid INTEGER NOT NULL,
      status TEXT NOT NULL DEFAULT 'pending',
      created_at TEXT NOT NULL
    );
    CREATE TABLE IF NOT EXISTS group_blacklist (
      group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      PRIMARY KEY (group_id, uid)
    ) WITHOUT ROWID;`,
  // The status is left to its default, so the sample group starts with one pending application,
  // five hours old.
  seed: (service) => {
    service.db.run('INSERT INTO group_applies (group_id, uid, from_uid, created_at) VALUES (?, 7, 3, ?)', [
      sampleGroupId('hiking'),
      new Date(service.now() - 5 * 3600_000).toISOString(),
    ]);
  },
  operations: {
    'POST /api/im/group/members/add': addMembers,
    'POST /api/im/group/invite/handle': answerInvite,
    'GET /api/im/group/joinApplies': ({ service, uid, input }) => {
      // Which roles may read the list depends on the group's own settings, so deciders looks the
      // group up before groupIn checks the caller against its answer.
      const { group } = groupIn(service, uid, input, deciders(service, input));
      return applies(service, group.id);
    },
    'POST /api/im/group/joinApply/handle': answerApply,
    'GET /api/im/group/qr/preview': ({ service, uid, input }) => {
      // Whoever scans a code is often not a member yet, so the group is looked up without groupIn
      // and in_group tells the client which case it has.
      const group = findGroup(service, textIn(input, 'group_id').trim());
      const { allow_qr_join, join_confirm } = group.manage;
      const in_group = findGroupMember(service, group.id, uid) !== undefined;
      return { ...groupCard(service, group), allow_qr_join, join_confirm, in_group };
    },
    'POST /api/im/group/join/qr': joinByQr,
  },
};

/** Takes friends in at once, or asks them first where they or the group want it. */
export function inviteMembers(
  service: Service,
  group: Group,
  byUid: number,
  uids: number[],
): { tips: Message[]; pending: number[]; place: Group } {
  // An owner, an admin or somebody without a member row isn't a plain member, so join_confirm
  // doesn't hold up their invitations.
  const isPlainMember = findGroupMember(service, group.id, byUid)?.role === 'member';
  const needsOwner = isPlainMember && group.manage.join_confirm === true;
  // All are checked before the first write, so one refusal stops the whole call with nothing
  // stored. Callers that want to keep the others must filter beforehand, as addMembers does.
  for (const uid of uids) checkMayInvite(service, group.id, byUid, uid);
  // With needsOwner everybody is asked. Without it, only those whose privacy settings want it: of
  // 4, 5 and 6, where 5 wants to be asked, 5 gets an invitation while 4 and 6 go on to admit.
  const asked = uids.filter((uid) => needsOwner || privacyPrefs(service, uid).group_invite_confirm === true);
  for (const uid of asked) {
    // There is one invitation for each group and user. A second one replaces the inviter and
    // needs_owner but keeps the row's id, so an invite_id that a client already holds can still be
    // answered.
    service.db.run(
      `INSERT INTO group_invites (group_id, uid, from_uid, needs_owner) VALUES (?, ?, ?, ?)
       ON CONFLICT (group_id, uid) DO UPDATE SET from_uid = excluded.from_uid, needs_owner = excluded.needs_owner`,
      [group.id, uid, byUid, needsOwner],
    );
  }
  const direct = uids.filter((uid) => !asked.includes(uid));
  // The place that admit gives may differ from the group passed in, whereas the invitations stored
  // above keep naming the group passed in.
  return { ...admit(service, group, direct, byUid), pending: asked };
}

/**
 * Returns nothing when the invitation is allowed and throws a Refusal with the first reason found
 * otherwise. Friendship comes first, then the invitee's block on the inviter, then the group's
 * blacklist.
 */
function checkMayInvite(service: Service, groupId: string, byUid: number, uid: number): void {
  const name = nameOf(service, uid);
  // Friendship is looked up from both sides, and one side alone isn't enough.
  if (!friendship(service, byUid, uid) || !friendship(service, uid, byUid)) {
    throw new Refusal(`${name}还不是你的好友，无法邀请进群`);
  }
  // Here the invitee comes first: it is their entry about the inviter that counts, not the
  // inviter's about them.
  if (friendship(service, uid, byUid)?.is_black) throw new Refusal(`无法邀请${name}进群`);
  checkNotBlocked(service, groupId, uid);
}

/** Why somebody can't be invited; empty when they can. */
function reasonAgainst(service: Service, groupId: string, byUid: number, uid: number): string {
  try {
    checkMayInvite(service, groupId, byUid, uid);
    return '';
  } catch (error) {
    // Only a refusal turns into text; any other error goes on up, so a failing query isn't
    // mistaken for a reason against somebody.
    if (error instanceof Refusal) return error.message;
    throw error;
  }
}

/** Asks a user all that they haven't answered yet: every device, or only the one that takes the packets. */
export function tellInvites(
  service: Service,
  uid: number,
  tell: (packet: Packet) => void = (packet) => service.push(uid, packet),
): void {
  // A row stays until it is answered, so calling this again repeats the same invitations with the
  // same ids.
  for (const invite of rows<Invite>(service.db, 'SELECT * FROM group_invites WHERE uid = ?', [uid])) {
    tell({
      type: 'group.update',
      data: {
        event: 'invite_confirm',
        invite_id: String(invite.id),
        group_id: invite.group_id,
        group: groupCard(service, findGroup(service, invite.group_id)),
        from_user: personJson(findPerson(service, invite.from_uid)),
        need_owner_confirm: invite.needs_owner === 1,
      },
    });
  }
}

/**
 * Sorts the wanted people into refused, admitted and asked, and reports the refused and the asked
 * in its answer. It fails as a whole only when nobody can be invited and at least one reason was
 * found.
 */
function addMembers({ service, uid, input }: Call): JsonMap {
  const { group, me } = groupIn(service, uid, input);
  if (me.role === 'member' && group.manage.forbid_member_invite === true) {
    throw new Refusal('仅群主或管理员可邀请成员', 403);
  }
  // Those who are members already drop out here and show up neither as refused nor as pending, so
  // a list made up of members alone succeeds and changes nothing.
  const wanted = uidsIn(input, 'member_ids')
    .filter((id) => !findGroupMember(service, group.id, id))
    .map((id) => ({ id, reason: reasonAgainst(service, group.id, uid, id) }));
  const uids = wanted.filter(({ reason }) => !reason).map(({ id }) => id);
  // An empty reason turns into an empty array, which flatMap drops: '' and 'x' leave just 'x'.
  const refusals = wanted.flatMap(({ reason }) => reason || []);
  // Who can't come keeps nobody else away.
  if (uids.length === 0 && refusals.length > 0) throw new Refusal(refusals.join('\n'), 403);
  // Admissions and invitations are stored together or not at all. Packets go out after the
  // transaction, so nobody is told of something that was rolled back.
  const { tips, pending, place } = service.transaction(() => inviteMembers(service, group, uid, uids));
  if (tips.length > 0) announce(service, place.id, 'member_add', { tips, fromUid: uid });
  // Each invitee is sent all of their open invitations, those to other groups included.
  for (const invitee of pending) tellInvites(service, invitee);
  // The same rule as in inviteMembers, worked out again for the wording; if one changes, the other
  // must too, or the tip contradicts what was stored.
  const needsOwner = me.role === 'member' && group.manage.join_confirm === true;
  return {
    invite_refusals: refusals,
    invite_pending: pending,
    invite_pending_tip: needsOwner
      ? '已向对方发送进群邀请：需对方同意后，再由群主确认'
      : '已向对方发送进群邀请，等待对方同意',
  };
}

function answerInvite({ service, uid, input }: Call): JsonMap {
  // The row must match both the id and the caller, so somebody else's invitation looks the same as
  // one that is gone.
  const invite = row<Invite>(service.db, 'SELECT * FROM group_invites WHERE id = ? AND uid = ?', [
    textIn(input, 'invite_id'),
    uid,
  ]);
  if (!invite) throw new Refusal('邀请已失效', 404);
  // Read before the delete below: an action that is neither accept nor reject throws while the
  // invitation is still there to be answered.
  const isAccepted = isAccept(input);
  const group = findGroup(service, invite.group_id);
  // An answer is one even when the group can't take them in: nobody is asked the same for ever.
  service.db.run('DELETE FROM group_invites WHERE id = ?', [invite.id]);
  // The invitee may have been blacklisted after the invitation went out.
  if (isAccepted) checkNotBlocked(service, group.id, uid);
  if (!isAccepted) return { status: 'rejected' };
  if (invite.needs_owner) {
    // The inviter goes along as from_uid, so the managers see who brought the applicant.
    apply(service, group, uid, invite.from_uid);
    return { status: 'pending_owner', message: '已同意邀请，等待群主确认后才能进群' };
  }
  join(service, group, uid, invite.from_uid);
  return { status: 'joined' };
}

function joinByQr({ service, uid, input }: Call): JsonMap {
  const group = findGroup(service, textIn(input, 'group_id').trim());
  const summary = { group_id: group.id, name: group.name };
  // Membership is tested first, so a member who scans the code hears 'already' even where joining
  // by QR is closed.
  if (findGroupMember(service, group.id, uid)) return { status: 'already', group: summary };
  checkNotBlocked(service, group.id, uid);
  // Only an explicit false closes this way in; a setting that is absent leaves it open.
  if (group.manage.allow_qr_join === false) throw new Refusal('该群已关闭二维码进群');
  if (group.manage.join_confirm === true) {
    // Nobody invited them, so the applicant stands as their own from_uid.
    apply(service, group, uid, uid);
    return { status: 'pending' };
  }
  // The answer names the group that join gives, which need not be the scanned one.
  const { id, name } = join(service, group, uid, uid);
  return { status: 'joined', group: { group_id: id, name } };
}

function isAccept(input: JsonMap): boolean {
  if (input.action !== 'accept' && input.action !== 'reject') throw new Refusal('参数错误');
  return input.action === 'accept';
}

function checkNotBlocked(service: Service, groupId: string, uid: number): void {
  if (row(service.db, 'SELECT 1 FROM group_blacklist WHERE group_id = ? AND uid = ?', [groupId, uid])) {
    throw new Refusal(`${nameOf(service, uid)}已被该群拉黑，无法进群`, 403);
  }
}

/** Gives the group that has taken them in: another one where a full group leads on. */
function join(service: Service, group: Group, uid: number, byUid: number): Group {
  // They may have come in another way while an invitation or application was waiting; then there
  // is nothing to admit or announce.
  if (findGroupMember(service, group.id, uid)) return group;
  const { place, tips } = service.transaction(() => admit(service, group, [uid], byUid));
  if (tips.length > 0) announce(service, place.id, 'member_add', { tips, userId: uid, fromUid: byUid });
  return place;
}

/**
 * Managers decide unless admin_handle_join is explicitly false, which leaves it to the owner. Both
 * reading and answering applications go by this, as does the choice of who is notified.
 */
function deciders(service: Service, input: JsonMap) {
  const { manage } = findGroup(service, textIn(input, 'group_id').trim());
  return manage.admin_handle_join === false ? (['owner'] as const) : managers;
}

function apply(service: Service, group: Group, uid: number, fromUid: number): void {
  // The test and the insert are one statement, so a user has at most one pending application to a
  // group through here. Answered ones don't count: after a rejection they can apply again.
  const { changes } = service.db.run(
    `INSERT INTO group_applies (group_id, uid, from_uid, created_at) SELECT ?, ?, ?, ? WHERE NOT EXISTS
       (SELECT 1 FROM group_applies WHERE group_id = ? AND uid = ? AND status = 'pending')`,
    [group.id, uid, fromUid, service.timestamp(), group.id, uid],
  );
  // No new row means that an application is already waiting, and the managers aren't notified a
  // second time.
  if (changes === 0) return;
  const roles: readonly string[] = deciders(service, { group_id: group.id });
  for (const manager of managerUids(service, group.id)) {
    // Admins are passed over where only the owner decides, since they couldn't open the
    // application.
    if (!roles.includes(findGroupMember(service, group.id, manager)!.role)) continue;
    service.push(manager, {
      type: 'group.update',
      data: {
        event: 'join_apply',
        group_id: group.id,
        group: groupCard(service, group),
        user: personJson(findPerson(service, uid)),
        from_user: personJson(findPerson(service, fromUid)),
      },
    });
  }
}

function applies(service: Service, groupId: string): JsonMap[] {
  // The comparison in ORDER BY gives 0 for pending and 1 for the rest, so open applications come
  // first, newest first within both parts. Beyond 200 rows the oldest answered ones are the first
  // to be cut.
  return rows<{ id: number; uid: number; from_uid: number; status: string; created_at: string }>(
    service.db,
    "SELECT * FROM group_applies WHERE group_id = ? ORDER BY status <> 'pending', id DESC LIMIT 200",
    [groupId],
  ).map(({ id, uid, from_uid, status, created_at }) => ({
    id: String(id),
    user_id: uid,
    user: personJson(findPerson(service, uid)),
    from_uid,
    from_user: personJson(findPerson(service, from_uid)),
    status,
    created_at,
  }));
}

function answerApply({ service, uid, input }: Call): JsonMap[] {
  const { group } = groupIn(service, uid, input, deciders(service, input));
  const isAccepted = isAccept(input);
  // The group is part of the condition because the caller's role was checked for that group alone;
  // an id from another group gets the same 404 as an answered one.
  const found = row<{ id: number; uid: number; from_uid: number }>(
    service.db,
    "SELECT id, uid, from_uid FROM group_applies WHERE id = ? AND group_id = ? AND status = 'pending'",
    [textIn(input, 'apply_id'), group.id],
  );
  if (!found) throw new Refusal('该申请已处理', 404);
  // Joining comes before the status change: if either call refuses, the application stays pending
  // and can be answered later.
  if (isAccepted) {
    checkNotBlocked(service, group.id, found.uid);
    join(service, group, found.uid, found.from_uid);
  }
  service.db.run('UPDATE group_applies SET status = ? WHERE id = ?', [
    isAccepted ? 'accepted' : 'rejected',
    found.id,
  ]);
  // Only a rejection needs a packet of its own, as join makes its own announcement for those it
  // takes in.
  if (!isAccepted) {
    service.push(found.uid, {
      type: 'group.update',
      data: { event: 'join_apply_rejected', group_id: group.id, group: groupCard(service, group) },
    });
  }
  return applies(service, group.id);
}
