/*
 * Removes, mutes, promotes and blocks group members, hands a group to a new owner and dissolves
 * it. Operations check the caller's role through groupIn before they change anything. Quitting,
 * being removed and being blocked as a member all end in remove, so the bookkeeping for leavers is
 * in one place. Changes are written first and announced afterwards, with a stored tip where the
 * conversation should show them.
 */
import { memberUids } from '../chats/messages';
import { findPerson, nameOf, personJson } from '../friends/people';
import { flagIn, intIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import {
  announce,
  findGroup,
  findGroupMember,
  type Group,
  groupCard,
  groupIn,
  groupJson,
  managers,
  managerUids,
  otherMember,
  storeTip,
} from './group';

/**
 * Doesn't count the owner. The refusal in changeRole spells the number out, so the two have to
 * change together.
 */
const mostAdmins = 3;

export const groupMembers: Family = {
  // Those who left while they were muted: they come back as they went.
  schema: `
    CREATE TABLE IF NOT EXISTS group_muted_leavers (
      group_id TEXT NOT NULL REFERENCES groups(id) ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      PRIMARY KEY (group_id, uid)
    ) WITHOUT ROWID;`,
  operations: {
    'POST /api/im/group/members/remove': ({ service, uid, input }) => {
      const { group, me } = groupIn(service, uid, input, managers);
      const member = otherMember(service, group.id, me, intIn(input, 'user_id'));
      remove(service, group, member.uid, uid);
      return { user_id: member.uid };
    },
    'POST /api/im/group/members/role': changeRole,
    'POST /api/im/group/members/mute': ({ service, uid, input }) => {
      const { group, me } = groupIn(service, uid, input, managers);
      const member = otherMember(service, group.id, me, intIn(input, 'user_id'));
      const isMuted = flagIn(input, 'mute');
      // A missing flag is refused instead of being read as false, which would unmute the member.
      if (isMuted === undefined) throw new Refusal('参数错误');
      muteMember(service, group.id, uid, member.uid, isMuted);
      return { user_id: member.uid, mute: isMuted };
    },
    'POST /api/im/group/transfer': transfer,
    'POST /api/im/group/quit': ({ service, uid, input }) => {
      const { group, me } = groupIn(service, uid, input);
      // Leaving would take away the one who can transfer or dismiss the group, so the owner has to
      // do either first.
      if (me.role === 'owner') throw new Refusal('群主需先转让群主或解散群聊');
      // The same uid twice makes remove treat this as quitting and not as a removal by a manager.
      remove(service, group, uid, uid);
    },
    'POST /api/im/group/dismiss': dismiss,
    'GET /api/im/group/blacklist': ({ service, uid, input }) =>
      blacklist(service, groupIn(service, uid, input, managers).group.id),
    'POST /api/im/group/blacklist/add': ({ service, uid, input }) => {
      const { group, me } = groupIn(service, uid, input, managers);
      const { id } = findPerson(service, intIn(input, 'user_id'));
      // Somebody outside the group can be blocked too, which keeps them from joining later. The
      // check against the caller's own rank and the removal apply to members alone.
      const isMember = findGroupMember(service, group.id, id) !== undefined;
      if (isMember) otherMember(service, group.id, me, id);
      // Blocking someone twice changes nothing, and the answer is the current list either way.
      service.db.run('INSERT OR IGNORE INTO group_blacklist VALUES (?, ?)', [group.id, id]);
      if (isMember) remove(service, group, id, uid);
      return blacklist(service, group.id);
    },
    'POST /api/im/group/blacklist/remove': ({ service, uid, input }) => {
      const { group } = groupIn(service, uid, input, managers);
      // Lifting the block doesn't bring a removed member back; they have to join again.
      service.db.run('DELETE FROM group_blacklist WHERE group_id = ? AND uid = ?', [
        group.id,
        intIn(input, 'user_id'),
      ]);
      return blacklist(service, group.id);
    },
  },
};

function blacklist(service: Service, groupId: string): JsonMap[] {
  return rows<{ uid: number }>(service.db, 'SELECT uid FROM group_blacklist WHERE group_id = ?', [
    groupId,
  ]).map(({ uid }) => ({ user_id: uid, user: personJson(findPerson(service, uid)) }));
}

/** Only the managers read that somebody has gone. */
function remove(service: Service, group: Group, uid: number, byUid: number): void {
  const name = nameOf(service, uid);
  const text = uid === byUid ? `${name}退出了群聊` : `${nameOf(service, byUid)}将${name}移出了群聊`;
  // The leaver's rows and the tip change together, so a failure leaves the member fully in the
  // group.
  const tip = service.transaction(() => {
    // Must run before the delete below, because it copies from the member's row. It selects
    // nothing for somebody who isn't muted, so they leave no entry.
    service.db.run(
      `INSERT OR IGNORE INTO group_muted_leavers
       SELECT group_id, uid FROM group_members WHERE group_id = ? AND uid = ? AND is_muted`,
      [group.id, uid],
    );
    service.db.run('DELETE FROM group_members WHERE group_id = ? AND uid = ?', [group.id, uid]);
    // Belonging to the group and to its conversation are stored separately; with just one row
    // deleted, the two would disagree about who is in.
    service.db.run('DELETE FROM conversation_members WHERE conversation_id = ? AND uid = ?', [
      `g_${group.id}`,
      uid,
    ]);
    return storeTip(
      service,
      group.id,
      byUid,
      { event: 'group_member_leave', text },
      managerUids(service, group.id),
    );
  });
  const event = uid === byUid ? 'member_quit' : 'member_remove';
  // The member's rows are gone by now, so the leaver is named in `gone`.
  announce(service, group.id, event, { tips: [tip], userId: uid, fromUid: byUid, gone: [uid] });
}

/**
 * Checks no roles or targets itself: the mute operation and the scheduled tasks do so before they
 * call it. Setting the state that a member already has still stores and announces a tip.
 */
export function muteMember(
  service: Service,
  groupId: string,
  byUid: number,
  uid: number,
  isMuted: boolean,
): void {
  service.db.run('UPDATE group_members SET is_muted = ? WHERE group_id = ? AND uid = ?', [
    isMuted,
    groupId,
    uid,
  ]);
  const tip = storeTip(service, groupId, byUid, {
    event: 'member_mute_tip',
    enabled: isMuted,
    operator_uid: byUid,
    operator_name: nameOf(service, byUid),
    target_uid: uid,
    target_name: nameOf(service, uid),
  });
  announce(service, groupId, 'member_mute', { tips: [tip], userId: uid, fromUid: byUid });
}

function changeRole({ service, uid, input }: Call): JsonMap {
  const { group, me } = groupIn(service, uid, input, ['owner']);
  const member = otherMember(service, group.id, me, intIn(input, 'user_id'));
  const { role } = input;
  if (role !== 'admin' && role !== 'member') throw new Refusal('参数错误');
  // The member in question is left out of the count, so naming an existing admin again passes:
  // with three admins, one of them the target, the count is 2. With three others it is 3 and the
  // promotion is refused.
  const admins = row<{ count: number }>(
    service.db,
    "SELECT count(*) AS count FROM group_members WHERE group_id = ? AND role = 'admin' AND uid <> ?",
    [group.id, member.uid],
  )!;
  // Demotion to member skips the limit.
  if (role === 'admin' && admins.count >= mostAdmins) throw new Refusal('最多可设置3个管理员');
  service.db.run('UPDATE group_members SET role = ? WHERE group_id = ? AND uid = ?', [
    role,
    group.id,
    member.uid,
  ]);
  announce(service, group.id, 'member_role', { userId: member.uid, fromUid: uid });
  return { user_id: member.uid, role };
}

function transfer({ service, uid, input }: Call): JsonMap {
  const { group, me } = groupIn(service, uid, input, ['owner']);
  const successor = otherMember(service, group.id, me, intIn(input, 'user_id')).uid;
  // Both roles change in one transaction, so the group is never left without an owner or with two.
  const tip = service.transaction(() => {
    // Clears the mute as well, for the old owner and the new one alike, so the successor can't
    // start out muted.
    const setRole = 'UPDATE group_members SET role = ?, is_muted = 0 WHERE group_id = ? AND uid = ?';
    service.db.run(setRole, ['member', group.id, uid]);
    service.db.run(setRole, ['owner', group.id, successor]);
    const text = `${nameOf(service, successor)}已成为新群主`;
    return storeTip(service, group.id, uid, { event: 'owner_transfer', text });
  });
  announce(service, group.id, 'owner_transfer', { tips: [tip], userId: successor, fromUid: uid });
  // The answer shows the group as the former owner now sees it.
  return groupJson(service, uid, group.id);
}

function dismiss({ service, uid, input }: Call): void {
  const { group } = groupIn(service, uid, input, ['owner']);
  const conversationId = `g_${group.id}`;
  // The recipients and the card are read before the delete, since afterwards there are no rows to
  // read them from.
  const members = memberUids(service, conversationId);
  const data = {
    event: 'dismiss',
    group_id: group.id,
    group: groupCard(service, findGroup(service, group.id)),
  };
  // Everything goes in one transaction, with the group's own row last, after the rows that belong
  // to it.
  service.transaction(() => {
    service.db.run('DELETE FROM conversation_members WHERE conversation_id = ?', [conversationId]);
    service.db.run('DELETE FROM messages WHERE conversation_id = ?', [conversationId]);
    service.db.run('DELETE FROM group_members WHERE group_id = ?', [group.id]);
    service.db.run('DELETE FROM groups WHERE id = ?', [group.id]);
  });
  // Sent after the transaction, to the list taken beforehand.
  for (const member of members) service.push(member, { type: 'group.update', data });
}
