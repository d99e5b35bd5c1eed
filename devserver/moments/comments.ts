/*
 * Adds, deletes and reacts to comments on moments. Each operation first looks up the moment or
 * comment on behalf of the calling user, then writes, and the two that return a comment render it
 * through `commentJson`. Adding informs people through `notify`, which is given the comment;
 * deleting uses `tell`, which gets just the moment.
 */
import { intIn, requiredText, textIn } from '../input';
import { row } from '../query';
import { type Call, type JsonMap, type Operation, Refusal } from '../Service';
import { notify, tell } from './notices';
import { pictureIn } from './pictureIn';
import { type Comment, commentJson, findComment, findMoment } from './reading';

const longestComment = 200;
const emoji = ['❤️', '😂', '😮', '😢', '👍', '🔥'];

export const commentOperations: Record<string, Operation> = {
  'POST /api/im/moment/comment': add,
  'POST /api/im/moment/comment/react': react,
  /** Answers to the comment stay. */
  'POST /api/im/moment/comment/delete': ({ service, uid, input }) => {
    const comment = findComment(service, uid, intIn(input, 'comment_id'));
    const author = findMoment(service, uid, comment.moment_id).uid;
    // Both the comment's writer and the moment's author may delete it.
    if (uid !== comment.uid && uid !== author) throw new Refusal('没有权限删除该评论', 403);
    // Reactions and notices refer to the comment by id, so they go in the same transaction and
    // none is left pointing at nothing.
    service.transaction(() => {
      service.db.run('DELETE FROM moment_comments WHERE id = ?', [comment.id]);
      service.db.run('DELETE FROM moment_reactions WHERE comment_id = ?', [comment.id]);
      service.db.run('DELETE FROM moment_notices WHERE comment_id = ?', [comment.id]);
    });
    // The set keeps somebody with two roles from being told twice. An id of 0 means the comment
    // answered nobody, and the caller needs no word of their own deletion.
    for (const reader of new Set([author, comment.uid, comment.reply_to_uid])) {
      if (reader > 0 && reader !== uid) tell(service, reader, comment.moment_id);
    }
  },
};

function add(call: Call): JsonMap {
  const { service, uid, input } = call;
  const moment = findMoment(service, uid, intIn(input, 'moment_id'));
  const content = textIn(input, 'content').trim();
  const image = pictureIn(input.image ?? '');
  if (!content && !image) throw new Refusal('评论内容不能为空');
  // Spreading counts code points, not UTF-16 units, so 😂 counts as one character where `length`
  // would say two.
  if ([...content].length > longestComment) throw new Refusal('评论最多 200 字');
  // Looked up before the insert, so an answer to a deleted comment is refused with nothing stored.
  const answered = answeredBy(call, moment.id);
  const comment = row<Comment>(
    service.db,
    `INSERT INTO moment_comments (moment_id, uid, content, image, reply_to_uid, reply_to_comment_id, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING *`,
    [moment.id, uid, content, image, answered?.uid ?? 0, answered?.id ?? 0, service.timestamp()],
  )!;
  // Without an answered comment the fallback repeats the moment's author, and the set reduces the
  // two to one.
  for (const reader of new Set([moment.uid, answered?.uid ?? moment.uid])) {
    notify(call, reader, moment.id, comment.id);
  }
  return commentJson(service, uid, comment);
}

/** Whom a comment answers is what the answered comment says, not the request. */
function answeredBy({ service, input }: Call, momentId: number): Comment | undefined {
  const id = intIn(input, 'reply_to_comment_id');
  if (!id) return undefined;
  // The moment is part of the condition, so an id from another moment's comments is refused like a
  // deleted one.
  const answered = row<Comment>(service.db, 'SELECT * FROM moment_comments WHERE id = ? AND moment_id = ?', [
    id,
    momentId,
  ]);
  if (!answered) throw new Refusal('评论已删除', 404);
  return answered;
}

/** Everybody has one reaction to a comment. The same one again takes it back. */
function react({ service, uid, input }: Call): JsonMap {
  const comment = findComment(service, uid, intIn(input, 'comment_id'));
  const chosen = requiredText(input, 'emoji');
  if (!emoji.includes(chosen)) throw new Refusal('不支持的表情');
  service.transaction(() => {
    const key = [comment.id, uid];
    const former = row<{ emoji: string }>(
      service.db,
      'SELECT emoji FROM moment_reactions WHERE comment_id = ? AND uid = ?',
      key,
    );
    // The former reaction goes in either case. 👍 after 👍 stops at the next line and leaves none; 🔥
    // after 👍 goes on to insert the new one.
    service.db.run('DELETE FROM moment_reactions WHERE comment_id = ? AND uid = ?', key);
    if (former?.emoji === chosen) return;
    service.db.run('INSERT INTO moment_reactions (comment_id, uid, emoji) VALUES (?, ?, ?)', [
      ...key,
      chosen,
    ]);
  });
  return commentJson(service, uid, comment);
}
