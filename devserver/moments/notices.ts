/*
 * Stores who liked or commented on what, lists and counts it for the person concerned, and pushes
 * the news to them. `notify` adds a row and then calls `tell`, which counts the unread rows, so
 * the order matters. Both reading queries apply `isHeard` at the time of asking: a notice is left
 * out while its moment is hidden from the user or its actor is blocked, though its row stays.
 * `isHeard` expects the aliases `n` and `m`.
 */
import { limitIn } from '../input';
import { row, rows } from '../query';
import type { Call, Json, JsonMap, Operation, Service } from '../Service';
import { isHeard, userJson } from './reading';

/** A like or a comment that somebody else made, for the one whom it concerns. */
interface Notice {
  actor: number;
  moment_id: number;
  /**
   * 0 for a like.
   */
  comment_id: number;
  created_at: string;
  /**
   * Null for a like, which has no comment to join, and empty for a comment without text; that one
   * is listed as a picture.
   */
  words: string | null;
  content: string;
  images: string;
}

export const noticeOperations: Record<string, Operation> = {
  'GET /api/im/moment/interactions': ({ service, uid, input }) =>
    rows<Notice>(
      service.db,
      `SELECT n.*, c.content AS words, m.content, m.images FROM moment_notices n
       JOIN moments m ON m.id = n.moment_id LEFT JOIN moment_comments c ON c.id = n.comment_id
       WHERE n.uid = ? AND ${isHeard} ORDER BY n.id DESC LIMIT ?`,
      [uid, limitIn(input, 80, 100)],
    ).map((notice) => ({
      actor: userJson(service, notice.actor),
      type: notice.comment_id ? 'comment' : 'like',
      content: notice.words || (notice.comment_id ? '[图片]' : ''),
      moment_id: String(notice.moment_id),
      moment_text: notice.content,
      moment_thumb: (JSON.parse(notice.images) as Json[])[0] ?? '',
      created_at: notice.created_at,
    })),
  'GET /api/im/moment/interactions/unread': ({ service, uid }) => unread(service, uid),
  'POST /api/im/moment/interactions/read': ({ service, uid }) => {
    // This also marks notices that `isHeard` hides at the moment, so they don't turn up as unread
    // later.
    service.db.run('UPDATE moment_notices SET is_read = 1 WHERE uid = ?', [uid]);
  },
};

/** Nobody hears of what they did themselves. */
export function notify({ service, uid: actor }: Call, to: number, momentId: number, commentId = 0): void {
  if (to === actor) return;
  addNotice(service, { to, actor, momentId, commentId, at: service.timestamp() });
  tell(service, to, momentId);
}

/** Something about a moment is new to somebody who sees it: what others did with it, or that it is there. */
export function tell(service: Service, to: number, momentId: number): void {
  const data = { ...unread(service, to), moment_id: String(momentId) };
  service.push(to, { type: 'moment.interaction', data });
}

/**
 * Stores without pushing and without the test for one's own deeds; both are in `notify`.
 */
export function addNotice(
  service: Service,
  notice: { to: number; actor: number; momentId: number; commentId: number; at: string; isRead?: boolean },
): void {
  service.db.run(
    `INSERT INTO moment_notices (uid, actor, moment_id, comment_id, created_at, is_read) VALUES (?, ?, ?, ?, ?, ?)`,
    [notice.to, notice.actor, notice.momentId, notice.commentId, notice.at, notice.isRead ?? false],
  );
}

/**
 * The window count is taken before LIMIT cuts the result to one row. With unread notices from 4, 7
 * and then 9, that row says count 3 and actor 9.
 */
function unread(service: Service, uid: number): JsonMap {
  const latest = row<{ count: number; actor: number }>(
    service.db,
    `SELECT count(*) OVER () AS count, n.actor FROM moment_notices n JOIN moments m ON m.id = n.moment_id
     WHERE n.uid = ? AND NOT n.is_read AND ${isHeard} ORDER BY n.id DESC LIMIT 1`,
    [uid],
  );
  // Without unread notices there is no row at all, not a row with count 0.
  if (!latest) return { count: 0, avatar: '' };
  return { count: latest.count, avatar: userJson(service, latest.actor).avatar as string };
}
