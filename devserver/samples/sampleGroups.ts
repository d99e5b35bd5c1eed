/*
 * Writes the sample groups with their members, and three check-ins for the lesson group. The ids
 * are derived from the keys of groupTalks, which lets other code find a group by its key.
 */
import type { Service } from '../Service';
import { type GroupTalk, groupTalks, sampleGroupId } from './groupTalks';

const hourMs = 3600_000;

export function sampleGroups(service: Service): void {
  for (const [key, talk] of Object.entries(groupTalks)) addGroup(service, key, talk);
  for (const uid of [5, 7, 10]) {
    // The session id has to match the one that addGroup derives from the key and " checkin". User
    // 5 checked in 25 hours ago, user 10 20 hours ago.
    service.db.run('INSERT INTO group_checkins VALUES (?, ?, ?)', [
      sampleGroupId('lesson checkin'),
      uid,
      new Date(service.now() - (30 - uid) * hourMs).toISOString(),
    ]);
  }
}

function addGroup(service: Service, key: string, talk: GroupTalk): void {
  const id = sampleGroupId(key);
  const startedAt = new Date(service.now() - 40 * 24 * hourMs);
  const noticeAt = talk.notice ? new Date(service.now() - 2 * 24 * hourMs).toISOString() : '';
  service.db.run(
    `INSERT INTO groups (id, name, avatar, notice, notice_updated_at, manage, admin_locks, checkin_enabled, checkin_session_id,
       checkin_started_at, checkin_prompt_enabled) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      id,
      talk.name,
      `/api/static/avatars/${key}.webp`,
      talk.notice ?? '',
      noticeAt,
      JSON.stringify(talk.manage ?? {}),
      JSON.stringify(talk.locks ?? {}),
      Boolean(talk.hasCheckin),
      talk.hasCheckin ? sampleGroupId(`${key} checkin`) : '',
      talk.hasCheckin ? noticeAt : '',
      Boolean(talk.hasCheckin),
    ],
  );
  [talk.owner, ...talk.admins, ...talk.members].forEach((uid, at) => {
    // The role follows from the place in the joined list: with two admins, 0 is the owner, 1 and 2
    // are admins and the rest members. Joining times rise by a minute in that order.
    const role = at === 0 ? 'owner' : at <= talk.admins.length ? 'admin' : 'member';
    service.db.run(
      'INSERT INTO group_members (group_id, uid, role, nickname, joined_at) VALUES (?, ?, ?, ?, ?)',
      [id, uid, role, talk.nicknames?.[uid] ?? '', new Date(startedAt.getTime() + at * 60_000).toISOString()],
    );
  });
}
