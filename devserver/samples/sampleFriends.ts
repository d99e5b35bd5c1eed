/*
 * Sets up the friendships of the sample users, then changes a few rows for user 1 so that a
 * remark, a one-sided friendship, a block and three open applications can be seen.
 */
import { befriend } from '../friends/people';
import type { Service } from '../Service';
import { sampleGroupId } from './groupTalks';

const hourMs = 3600_000;

export function sampleFriends(service: Service): void {
  const { db } = service;
  for (let uid = 1; uid <= 12; uid++) {
    // User 1 stops at 9, which leaves 10 a stranger who can apply below. Starting at uid + 1 takes
    // each pair once.
    for (let other = uid + 1; other <= (uid === 1 ? 9 : 12); other++) befriend(service, uid, other);
  }
  for (const other of [13, 14, 15, 17, 18]) befriend(service, 1, other);
  db.run("UPDATE friends SET remark = '王师傅' WHERE uid = 1 AND friend_uid = 8");
  db.run('DELETE FROM friends WHERE uid = 17 AND friend_uid = 1');
  db.run('UPDATE friends SET is_black = 1 WHERE uid = 18 AND friend_uid = 1');

  for (const [from, hoursAgo, message, source, groupId] of [
    [19, 4 * 24, '你好，加个好友', 'account', ''],
    [16, 2.9 * 24, '我是通过二维码添加你的', 'qr', ''],
    [10, 3, '我是果果，摄影课坐你后面那个～', 'group', sampleGroupId('lesson')],
  ] as const) {
    db.run(
      `INSERT INTO friend_applies (from_uid, to_uid, message, source, group_id, created_at)
       VALUES (?, 1, ?, ?, ?, ?)`,
      [from, message, source, groupId, new Date(service.now() - hoursAgo * hourMs).toISOString()],
    );
  }
}
