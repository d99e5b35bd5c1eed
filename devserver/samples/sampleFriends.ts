import { befriend } from '../friends/people';
import type { Service } from '../Service';
import { sampleGroupId } from './groupTalks';

export function sampleFriends(service: Service): void {
  for (let uid = 1; uid <= 12; uid++) {
    for (let other = uid + 1; other <= (uid === 1 ? 9 : 12); other++) befriend(service, uid, other);
  }
  service.db.run("UPDATE friends SET remark = '王师傅' WHERE uid = 1 AND friend_uid = 8");
  service.db.run(
    `INSERT INTO friend_applies (from_uid, to_uid, message, source, group_id, created_at)
     VALUES (10, 1, '我是果果，摄影课坐你后面那个～', 'group', ?, ?)`,
    [sampleGroupId('lesson'), new Date(service.now() - 3 * 3600_000).toISOString()],
  );
}
