/*
 * Takes complaints about a user or a group, lists them and records appeals. `submit` checks the
 * input step by step, throws a `Refusal` at the first fault, and writes a row only after all
 * checks have passed. The list query and `maySee` hold the same rule of visibility, once in SQL
 * and once in code: the reporter, the reported user, or somebody who manages the reported group.
 * `reportJson` then decides how much of a row the viewer gets.
 */
import { checkPictureAddress, userById } from '../accounts/accounts';
import { findMember } from '../chats/members';
import { findMessage } from '../chats/messages';
import { findGroup, findGroupMember, managers } from '../groups/group';
import { intIn, limitIn, listIn, requiredText, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

/**
 * Leaves out `images` and `msg_ids`, which `SELECT *` returns as well, as JSON text.
 */
interface Report {
  id: number;
  uid: number;
  target_type: string;
  target_id: string;
  category: string;
  reason: string;
  status: string;
  created_at: string;
}

const categories = ['色情/暴力', '传销/诈骗', '政治/谣言', '侵权/假冒', '赌博/非法', '其他'];

/** Complaints about people and groups, and what is said against them. */
export const reports: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS reports (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      target_type TEXT NOT NULL,
      target_id TEXT NOT NULL,
      category TEXT NOT NULL,
      reason TEXT NOT NULL,
      images TEXT NOT NULL DEFAULT '[]',
      msg_ids TEXT NOT NULL DEFAULT '[]',
      status TEXT NOT NULL DEFAULT 'pending',
      created_at TEXT NOT NULL
    );
    CREATE INDEX IF NOT EXISTS reports_by_target ON reports(target_type, target_id);
    CREATE TABLE IF NOT EXISTS report_appeals (
      report_id INTEGER NOT NULL,
      uid INTEGER NOT NULL,
      text TEXT NOT NULL,
      created_at TEXT NOT NULL
    );`,
  operations: {
    'POST /api/im/report': submit,
    'GET /api/im/report/list': ({ service, uid, input }) => {
      // A filter left blank matches everything, so without either the list holds whatever the
      // caller may see, up to the limit.
      const [type, id] = [textIn(input, 'target_type'), textIn(input, 'target_id')];
      // The caller's id goes in twice, as a number for `uid` and as text for `target_id`, a text
      // column that also holds group ids.
      return rows<Report>(
        service.db,
        `SELECT * FROM reports WHERE (?1 = '' OR target_type = ?1) AND (?2 = '' OR target_id = ?2)
         AND (uid = ?3 OR (target_type = 'user' AND target_id = ?4) OR (target_type = 'group' AND target_id IN
           (SELECT group_id FROM group_members WHERE uid = ?3 AND role <> 'member')))
         ORDER BY id DESC LIMIT ?5`,
        [type, id, uid, String(uid), limitIn(input, 50, 100)],
      ).map((report) => reportJson(service, uid, report));
    },
    'POST /api/im/report/appeal': ({ service, uid, input }) => {
      const report = row<Report>(service.db, 'SELECT * FROM reports WHERE id = ?', [
        intIn(input, 'report_id'),
      ]);
      // One answer for a missing report and a hidden one, so the caller can't tell from it which
      // ids exist.
      if (!report || !maySee(service, uid, report)) throw new Refusal('投诉记录不存在', 404);
      service.db.run('INSERT INTO report_appeals VALUES (?, ?, ?, ?)', [
        report.id,
        uid,
        textIn(input, 'text', 500).trim(),
        service.timestamp(),
      ]);
    },
  },
};

function submit({ service, uid, input }: Call): void {
  const type = textIn(input, 'target_type');
  const id = textIn(input, 'target_id');
  // The result is not used: the call is there to refuse an unknown group.
  if (type === 'group') findGroup(service, id);
  else if (type !== 'user') throw new Refusal('投诉对象无效');
  else if (userById(service, intIn(input, 'target_id')).id === uid) throw new Refusal('不能投诉自己');

  const reason = requiredText(input, 'reason', '请填写描述');
  // Spreading counts code points, so a character outside the basic plane counts once, where
  // `length` would count two.
  if ([...reason].length > 500) throw new Refusal('描述不能超过500个字');
  const category = textIn(input, 'category');
  if (!categories.includes(category)) throw new Refusal('请选择违规条目');
  const images = listIn(input, 'images').map((image) => checkPictureAddress(String(image)));
  if (images.length > 9 || images.includes('')) throw new Refusal('图片无效');
  // Doubles go, the order stays: `[7, 7, 5]` becomes `['7', '5']`. The insert below compares this
  // list as JSON text, so the same ids in another order make a different complaint.
  const msgIds = [...new Set(listIn(input, 'msg_ids').map(String))];
  for (const msgId of msgIds) {
    const message = findMessage(service, msgId);
    if (!message || !findMember(service, uid, message.conversation_id)) throw new Refusal('聊天记录无效');
  }
  // The very same again, before anybody has looked at it, comes from somebody who has not heard the first answer.
  service.db.run(
    `INSERT INTO reports (uid, target_type, target_id, category, reason, images, msg_ids, created_at)
     SELECT ?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8 WHERE NOT EXISTS (SELECT 1 FROM reports WHERE uid = ?1
       AND target_type = ?2 AND target_id = ?3 AND category = ?4 AND reason = ?5 AND images = ?6 AND msg_ids = ?7
       AND status = 'pending')`,
    [uid, type, id, category, reason, JSON.stringify(images), JSON.stringify(msgIds), service.timestamp()],
  );
}

/**
 * Must agree with the `WHERE` of the list, or a report could be listed and yet refuse an appeal.
 * Somebody outside the group has no role and matches no manager.
 */
function maySee(service: Service, uid: number, { uid: reporter, target_type, target_id }: Report): boolean {
  if (reporter === uid) return true;
  if (target_type === 'user') return target_id === String(uid);
  const role = findGroupMember(service, target_id, uid)?.role;
  return managers.some((manager) => manager === role);
}

/** Only the one who complained sees by whom it was done. */
function reportJson(service: Service, viewer: number, report: Report): JsonMap {
  const { id, uid, target_type, target_id, category, reason, status, created_at } = report;
  const shown = { report_id: String(id), target_type, target_id, category, reason, status, created_at };
  if (uid !== viewer) return shown;
  const { nickname, username } = userById(service, uid);
  return { ...shown, user_id: uid, reporter: { nickname, username } };
}
