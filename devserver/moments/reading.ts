import { findPerson, personJson } from '../friends/people';
import { row, rows } from '../query';
import { type JsonMap, Refusal, type Service } from '../Service';

export interface Moment {
  id: number;
  uid: number;
  content: string;
  images: string;
  location: string;
  visibility: string;
  created_at: string;
}

export interface Comment {
  id: number;
  moment_id: number;
  uid: number;
  content: string;
  image: string;
  reply_to_uid: number;
  reply_to_comment_id: number;
  created_at: string;
}

/**
 * Whether a viewer sees a moment `m`: their own, and those of people with whom they are friends both ways, as far as
 * neither keeps moments from the other. With "?" for the viewer it takes their id three times.
 */
const isSeenBy = (viewer: string) => `(m.uid = ${viewer} OR EXISTS (
    SELECT 1 FROM friends mine JOIN friends theirs ON theirs.uid = mine.friend_uid AND theirs.friend_uid = mine.uid
    WHERE mine.uid = ${viewer} AND mine.friend_uid = m.uid AND NOT mine.is_black AND NOT theirs.is_black
      AND NOT mine.chat_only AND NOT theirs.chat_only AND NOT mine.hide_their_moments AND NOT theirs.hide_my_moments
  ) AND (m.visibility = 'friends' OR m.visibility = 'partial' AND EXISTS (
    SELECT 1 FROM json_each(m.visible_uids) WHERE value = ${viewer})))`;
const isSeen = isSeenBy('?');

/** Whether the user of a notice `n` may hear of its moment `m`, and from its actor. */
export const isHeard = `${isSeenBy('n.uid')} AND NOT EXISTS (
    SELECT 1 FROM friends WHERE uid = n.uid AND friend_uid = n.actor AND is_black)`;

/** Who else sees a moment. */
export function viewersOf(service: Service, { id, uid }: Moment): number[] {
  return rows<{ viewer: number }>(
    service.db,
    `SELECT f.friend_uid AS viewer FROM friends f JOIN moments m ON m.id = ? WHERE f.uid = ? AND ${isSeenBy('f.friend_uid')}`,
    [id, uid],
  ).map(({ viewer }) => viewer);
}

/** The newest moments that the viewer sees: all, or one author's; older than `beforeId` when given. */
export function momentsFor(
  service: Service,
  viewer: number,
  { limit, beforeId = 0, author = 0 }: { limit: number; beforeId?: number; author?: number },
): JsonMap[] {
  return rows<Moment>(
    service.db,
    `SELECT m.* FROM moments m WHERE ${isSeen} AND (? = 0 OR m.id < ?) AND (? = 0 OR m.uid = ?)
     ORDER BY m.id DESC LIMIT ?`,
    [viewer, viewer, viewer, beforeId, beforeId, author, author, limit],
  ).map((moment) => momentJson(service, viewer, moment));
}

/** What somebody may not see doesn't exist for them. */
export function findMoment(service: Service, viewer: number, id: number): Moment {
  const moment = row<Moment>(service.db, `SELECT m.* FROM moments m WHERE m.id = ? AND ${isSeen}`, [
    id,
    viewer,
    viewer,
    viewer,
  ]);
  if (!moment) throw new Refusal('动态不存在', 404);
  return moment;
}

/** A comment on a moment that the viewer sees. */
export function findComment(service: Service, viewer: number, id: number): Comment {
  const comment = row<Comment>(service.db, 'SELECT * FROM moment_comments WHERE id = ?', [id]);
  if (!comment) throw new Refusal('评论不存在', 404);
  findMoment(service, viewer, comment.moment_id);
  return comment;
}

export function momentJson(service: Service, viewer: number, moment: Moment): JsonMap {
  const likers = rows<{ uid: number }>(
    service.db,
    'SELECT uid FROM moment_likes WHERE moment_id = ? ORDER BY created_at DESC, uid',
    [moment.id],
  );
  const comments = rows<Comment>(
    service.db,
    'SELECT * FROM moment_comments WHERE moment_id = ? ORDER BY id',
    [moment.id],
  );
  return {
    moment_id: String(moment.id),
    user_id: moment.uid,
    user: userJson(service, moment.uid),
    content: moment.content,
    images: JSON.parse(moment.images),
    location: moment.location,
    visibility: moment.visibility,
    created_at: moment.created_at,
    liked: likers.some(({ uid }) => uid === viewer),
    like_count: likers.length,
    like_users: likers.map(({ uid }) => userJson(service, uid)),
    comment_count: comments.length,
    comments: comments.map((comment) => commentJson(service, viewer, comment)),
  };
}

export function commentJson(service: Service, viewer: number, comment: Comment): JsonMap {
  const reactions = rows<{ emoji: string; count: number; mine: number }>(
    service.db,
    `SELECT emoji, count(*) AS count, max(uid = ?) AS mine FROM moment_reactions
     WHERE comment_id = ? GROUP BY emoji ORDER BY min(rowid)`,
    [viewer, comment.id],
  );
  return {
    comment_id: String(comment.id),
    user_id: comment.uid,
    user: userJson(service, comment.uid),
    content: comment.content,
    image: comment.image,
    reply_to_uid: comment.reply_to_uid,
    reply_to_comment_id: comment.reply_to_comment_id ? String(comment.reply_to_comment_id) : '',
    reply_user: comment.reply_to_uid ? userJson(service, comment.reply_to_uid) : null,
    reactions: reactions.map(({ emoji, count, mine }) => ({ emoji, count, mine: mine === 1 })),
    my_emoji: reactions.find(({ mine }) => mine === 1)?.emoji ?? '',
    created_at: comment.created_at,
  };
}

export function userJson(service: Service, uid: number): JsonMap {
  return personJson(findPerson(service, uid));
}
