/*
 * Makes groups and puts people into them. `admit` is the way in: `groupWithRoom` settles which
 * group takes the people, `takeIn` stores them, and the tips go back to the caller. Whether these
 * people may come at all, by friendship, blacklist or confirmation, isn't asked here and must be
 * settled before.
 */
import { joinConversation } from '../chats/members';
import type { Message } from '../chats/messages';
import { nameOf } from '../friends/people';
import { isVip, limitsOf } from '../membership/vip';
import { row } from '../query';
import { type JsonMap, Refusal, type Service } from '../Service';
import { findGroup, findGroupMember, type Group, newId, storeTip } from './group';

/**
 * More newcomers than this are summed up by their number in the join message.
 */
const mostNames = 5;

/** Makes a group with its owner in it. */
export function addGroup(service: Service, ownerUid: number, name: string, like?: Group): Group {
  // With `like`, the new group takes over avatar, settings and platform locks, so moving on to a
  // next group is no way around a lock.
  const id = newId();
  service.db.run('INSERT INTO groups (id, name, avatar, manage, admin_locks) VALUES (?, ?, ?, ?, ?)', [
    id,
    name,
    like?.avatar ?? '',
    JSON.stringify(like?.manage ?? {}),
    JSON.stringify(like?.admin_locks ?? {}),
  ]);
  service.db.run("INSERT INTO group_members (group_id, uid, role, joined_at) VALUES (?, ?, 'owner', ?)", [
    id,
    ownerUid,
    service.timestamp(),
  ]);
  joinConversation(service, ownerUid, `g_${id}`);
  return findGroup(service, id);
}

/** Takes people in, into another group where a full one leads newcomers on. The tips are for the caller to deliver. */
export function admit(
  service: Service,
  group: Group,
  uids: number[],
  byUid: number,
): { place: Group; tips: Message[] } {
  // The people stay together: either all of them fit into one group or all go on to the next.
  const place = groupWithRoom(service, group, uids.length);
  const tips = takeIn(service, place, uids, byUid);
  // The tips then belong to two chats, the join message to the new group and this one to the full
  // group.
  if (place.id !== group.id && tips.length > 0) {
    const text = `群聊已满，新成员已加入“${place.name}”`;
    tips.push(storeTip(service, group.id, byUid, { event: 'group_full', text }));
  }
  return { place, tips };
}

function groupWithRoom(service: Service, group: Group, count: number): Group {
  // The comparison gives 1 or 0, so just the owner's id survives: owner 3 with members 2 and 4
  // gives 3, 0 and 0, and the maximum is 3.
  const { members, owner } = row<{ members: number; owner: number }>(
    service.db,
    "SELECT count(*) AS members, max(uid * (role = 'owner')) AS owner FROM group_members WHERE group_id = ?",
    [group.id],
  )!;
  // The owner's membership sets the limit, whoever does the inviting.
  const mostMembers = limitsOf(service, owner).group_members;
  if (members + count <= mostMembers) return group;
  // A new group already has its owner in it. With a limit of 1000 it takes 999 others, so 1000 at
  // once would fit nowhere and must be refused before a group is made.
  if (group.manage.auto_new_group !== true || count >= mostMembers) {
    const advice = isVip(service, owner) ? '' : '，群主开通会员后可继续加人';
    throw new Refusal(`群成员已达上限 ${mostMembers} 人${advice}`);
  }
  // The next group may be gone by now, and then a new one takes its place. If it is there it may
  // be full too, so the search goes on from it by its own settings.
  const isThere = row(service.db, 'SELECT 1 FROM groups WHERE id = ?', [group.next_group_id]);
  if (isThere) return groupWithRoom(service, findGroup(service, group.next_group_id), count);

  // A name without a number counts as the first, so its successor gets （2）, and a name ending in
  // （2） leads to （3）.
  const [, name = group.name, number = '1'] = /^(.*)（(\d+)）$/.exec(group.name) ?? [];
  const next = addGroup(service, owner, `${name}（${Number(number) + 1}）`, group);
  // Remembered so that later newcomers land in the same group instead of each opening another.
  service.db.run('UPDATE groups SET next_group_id = ? WHERE id = ?', [next.id, group.id]);
  return next;
}

/** New members see earlier messages only where the group lets them. */
function takeIn(service: Service, group: Group, uids: number[], byUid: number): Message[] {
  const conversationId = `g_${group.id}`;
  // Whoever is a member already is passed over, and if that leaves nobody, no message is posted.
  const newcomers = uids.filter((uid) => !findGroupMember(service, group.id, uid));
  if (newcomers.length === 0) return [];
  // Read before the join message is stored, so that newcomers see that message even where earlier
  // ones stay hidden. An empty chat gives null, which counts as 0.
  const last = row<{ seq: number | null }>(
    service.db,
    'SELECT max(seq) AS seq FROM messages WHERE conversation_id = ?',
    [conversationId],
  );
  const afterSeq = group.manage.history_perm === 'deny' ? (last?.seq ?? 0) : 0;
  for (const uid of newcomers) {
    const key = [group.id, uid];
    // The number of deleted rows is 1 for somebody who left while muted and 0 otherwise, and goes
    // straight into `is_muted`. Deleting uses the mark up, so it works for one return.
    const { changes: isMuted } = service.db.run(
      'DELETE FROM group_muted_leavers WHERE group_id = ? AND uid = ?',
      key,
    );
    service.db.run('INSERT INTO group_members (group_id, uid, is_muted, joined_at) VALUES (?, ?, ?, ?)', [
      ...key,
      isMuted,
      service.timestamp(),
    ]);
    // Whoever is in needn't be asked any more.
    service.db.run('DELETE FROM group_invites WHERE group_id = ? AND uid = ?', key);
    joinConversation(service, uid, conversationId, afterSeq);
  }
  const names = newcomers.slice(0, mostNames).map((uid) => nameOf(service, uid));
  // With seven newcomers, five are named and 等7人 follows, which counts all of them.
  const who = names.join('、') + (newcomers.length > mostNames ? `等${newcomers.length}人` : '');
  // Somebody who is among the newcomers came in alone or by code, so nobody is named as inviting.
  const text = uids.includes(byUid) ? `${who}加入了群聊` : `${nameOf(service, byUid)}邀请${who}加入了群聊`;
  const content: JsonMap = { event: 'group_member_join', text };
  return [storeTip(service, group.id, byUid, content)];
}
