/*
 * Adds made-up users inside a single transaction, with a name, now and then no avatar, and an
 * empty password hash. Each user is inserted first, because friendship, membership and
 * conversation all need the id that the insert gives.
 */
import { joinConversation } from '../chats/members';
import { befriend } from '../friends/people';
import type { Service } from '../Service';

const surnames = '赵钱孙李周吴郑王冯陈蒋沈韩杨朱秦许何吕张孔曹严华金魏陶姜谢邹苏潘葛范彭鲁韦马苗方俞任袁柳';
const givenNames = '安澜 一诺 子墨 若溪 云帆 思远 念初 嘉禾 星河 书白 予安 知行 清越 明朗 半夏 青禾'.split(
  ' ',
);

/** Adds people, and makes them friends of one user or members of one group, to see how much a page can bear. */
export function addCrowd(service: Service, count: number, friendOf: number, groupId: string): void {
  const { db } = service;
  service.transaction(() => {
    for (let at = 0; at < count; at++) {
      // 44 surnames and 16 given names, the latter in steps of 7, give 176 different names before
      // they repeat.
      const name = `${surnames[at % surnames.length]}${givenNames[(at * 7) % givenNames.length]}`;
      // `next` is one above the highest id, so there must already be a user: `max(id)` of an empty
      // table is NULL.
      const { lastInsertRowid } = db.run(
        `INSERT INTO users (username, nickname, avatar, vemo_id, password_hash, created_at)
         SELECT 'crowd' || next, ?, ?, 'zr' || (30000000 + next), '', ?
         FROM (SELECT max(id) + 1 AS next FROM users)`,
        [name, at % 3 ? `/api/static/avatars/${(at % 12) + 1}.webp` : '', service.timestamp()],
      );
      const uid = Number(lastInsertRowid);
      if (friendOf) befriend(service, friendOf, uid);
      if (!groupId) continue;
      db.run('INSERT INTO group_members (group_id, uid, joined_at) VALUES (?, ?, ?)', [
        groupId,
        uid,
        service.timestamp(),
      ]);
      joinConversation(service, uid, `g_${groupId}`);
    }
  });
}
