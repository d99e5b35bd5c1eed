/*
 * Lets somebody check in to a group and lists who has done so. Both operations find the group
 * through groupIn and tie their rows to its current checkin_session_id, so check-ins stored under
 * another session id stay out of the list. A first check-in may also post the group's prompt to
 * the group's conversation, in the name of whoever checked in.
 */
import { deliver, storeMessage } from '../chats/messages';
import { rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal } from '../Service';
import { groupIn } from './group';

export const groupCheckin: Family = {
  operations: {
    'POST /api/im/group/checkin': checkIn,
    'GET /api/im/group/checkin/records': ({ service, uid, input }) => {
      const { group } = groupIn(service, uid, input);
      // Earliest check-in first; the inner join leaves out a row whose user no longer exists.
      const lists = rows<{ user_id: number; nickname: string; avatar: string; checked_at: string }>(
        service.db,
        `SELECT c.uid AS user_id, u.nickname, u.avatar, c.checked_at FROM group_checkins c
         JOIN users u ON u.id = c.uid WHERE c.session_id = ? ORDER BY c.checked_at`,
        [group.checkin_session_id],
      ).map((record): JsonMap => ({ ...record }));
      return {
        lists,
        total: lists.length,
        checkin_started_at: group.checkin_started_at,
        checkin_enabled: group.checkin_enabled === 1,
      };
    },
  },
};

function checkIn({ service, uid, input }: Call): JsonMap {
  const { group } = groupIn(service, uid, input);
  if (!group.checkin_enabled) throw new Refusal('当前未开启签到');
  // A repeat that meets a uniqueness conflict is ignored and changes no row, so the insert itself
  // tells first from repeat without a read before it.
  const { changes } = service.db.run('INSERT OR IGNORE INTO group_checkins VALUES (?, ?, ?)', [
    group.checkin_session_id,
    uid,
    service.timestamp(),
  ]);
  const isFirst = changes > 0;
  // A repeat stays silent, so asking twice doesn't post the prompt twice.
  if (isFirst && group.checkin_prompt_enabled) {
    deliver(
      service,
      storeMessage(service, {
        conversationId: `g_${group.id}`,
        fromUid: uid,
        type: 'text',
        content: { text: group.checkin_success_prompt, at_all: false, at_uids: [] },
      }),
    );
  }
  return { already: !isFirst };
}
