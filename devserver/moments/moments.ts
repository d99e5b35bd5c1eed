/*
 * Holds the tables of moments and answers the requests to read, publish, delete and like them. The
 * handlers here that take a "moment_id" resolve it through `findMoment`, so a moment hidden from
 * the caller ends as a 404 before anything is changed. Changes are written first and pushed to
 * other users afterwards with `tell` or `notify`, because the push carries an unread count read
 * from the database. The tables declare no foreign keys, so `remove` has to clear the dependent
 * rows itself.
 */
import { intIn, limitIn, listIn, textIn, uidsIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal } from '../Service';
import { refuseMinors } from '../security/minorMode';
import { commentOperations } from './comments';
import { noticeOperations, notify, tell } from './notices';
import { pictureIn } from './pictureIn';
import { findMoment, type Moment, momentJson, momentsFor, viewersOf } from './reading';
import { sampleMoments } from './sampleMoments';

/**
 * The refusals in `publish` spell out 9 and 1000 in their texts, so a new limit needs a new text
 * too.
 */
const mostPictures = 9;
const longestText = 1000;

/** What friends tell each other: moments with pictures, likes, comments, and the news of these. */
export const moments: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS moments (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      content TEXT NOT NULL,
      images TEXT NOT NULL DEFAULT '[]',
      location TEXT NOT NULL DEFAULT '',
      visibility TEXT NOT NULL DEFAULT 'friends',
      visible_uids TEXT NOT NULL DEFAULT '[]',
      created_at TEXT NOT NULL
    );
    CREATE INDEX IF NOT EXISTS moments_by_author ON moments(uid, id);
    CREATE TABLE IF NOT EXISTS moment_likes (
      moment_id INTEGER NOT NULL,
      uid INTEGER NOT NULL,
      created_at TEXT NOT NULL,
      PRIMARY KEY (moment_id, uid)
    ) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS moment_comments (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      moment_id INTEGER NOT NULL,
      uid INTEGER NOT NULL,
      content TEXT NOT NULL,
      image TEXT NOT NULL DEFAULT '',
      reply_to_uid INTEGER NOT NULL DEFAULT 0,
      reply_to_comment_id INTEGER NOT NULL DEFAULT 0,
      created_at TEXT NOT NULL
    );
    CREATE INDEX IF NOT EXISTS moment_comments_by_moment ON moment_comments(moment_id, id);
    CREATE TABLE IF NOT EXISTS moment_reactions (
      comment_id INTEGER NOT NULL,
      uid INTEGER NOT NULL,
      emoji TEXT NOT NULL,
      PRIMARY KEY (comment_id, uid)
    );
    CREATE TABLE IF NOT EXISTS moment_notices (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      actor INTEGER NOT NULL,
      moment_id INTEGER NOT NULL,
      comment_id INTEGER NOT NULL DEFAULT 0,
      created_at TEXT NOT NULL,
      is_read INTEGER NOT NULL DEFAULT 0
    );
    CREATE INDEX IF NOT EXISTS moment_notices_by_user ON moment_notices(uid, id);
    CREATE TABLE IF NOT EXISTS moment_covers (
      uid INTEGER PRIMARY KEY,
      cover TEXT NOT NULL
    );`,
  seed: sampleMoments,
  operations: {
    'GET /api/im/moment/feed': ({ service, uid, input }) =>
      momentsFor(service, uid, { limit: limitIn(input, 30, 50), beforeId: intIn(input, 'before_id') }),
    'GET /api/im/moment/mine': ({ service, uid, input }) =>
      momentsFor(service, uid, { limit: limitIn(input, 30, 50), author: uid }),
    'GET /api/im/moment/user': ({ service, uid, input }) => {
      const author = intIn(input, 'user_id');
      // An author of 0 switches off the author filter in `momentsFor` and would bring the whole
      // feed, so it gets an empty list instead.
      return author > 0 ? momentsFor(service, uid, { limit: limitIn(input, 30, 50), author }) : [];
    },
    'GET /api/im/moment/detail': ({ service, uid, input }) =>
      momentJson(service, uid, findMoment(service, uid, intIn(input, 'moment_id'))),
    'POST /api/im/moment/publish': publish,
    'POST /api/im/moment/delete': remove,
    'POST /api/im/moment/like': (call) => setLike(call, true),
    'POST /api/im/moment/unlike': (call) => setLike(call, false),
    'GET /api/im/moment/cover': ({ service, uid, input }) => {
      const owner = intIn(input, 'user_id') || uid;
      const found = row<{ cover: string }>(service.db, 'SELECT cover FROM moment_covers WHERE uid = ?', [
        owner,
      ]);
      return { cover: found?.cover ?? '' };
    },
    'POST /api/im/moment/cover': ({ service, uid, input }) => {
      // A missing cover becomes '', which `pictureIn` lets through, so posting nothing clears the
      // cover.
      const cover = pictureIn(input.cover ?? '');
      service.db.run('INSERT OR REPLACE INTO moment_covers (uid, cover) VALUES (?, ?)', [uid, cover]);
      return { cover };
    },
    ...commentOperations,
    ...noticeOperations,
  },
};

function publish({ service, uid, input }: Call): JsonMap {
  refuseMinors(service, uid);
  const content = textIn(input, 'content').trim();
  // One invalid address refuses the whole post. Empty strings pass `pictureIn` and are dropped
  // before the count, so nine pictures and two blanks count as nine.
  const images = listIn(input, 'images').map(pictureIn).filter(Boolean);
  if (!content && images.length === 0) throw new Refusal('请输入内容或选择图片');
  // Spreading counts code points: 🌅 is 1 here, while `length` would make it 2.
  if ([...content].length > longestText) throw new Refusal('内容最多 1000 字');
  if (images.length > mostPictures) throw new Refusal('最多 9 张图片');
  const visibility = textIn(input, 'visibility') || 'friends';
  // `isSeenBy` opens a moment to friends for "friends" and, if they are listed, for "partial".
  // "private" matches neither, which leaves the author alone.
  if (!['friends', 'private', 'partial'].includes(visibility)) throw new Refusal('参数错误');
  const moment = row<Moment>(
    service.db,
    `INSERT INTO moments (uid, content, images, location, visibility, visible_uids, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING *`,
    [
      uid,
      content,
      JSON.stringify(images),
      textIn(input, 'location', 100).trim(),
      visibility,
      JSON.stringify(uidsIn(input, 'visible_uids')),
      service.timestamp(),
    ],
  )!;
  // `viewersOf` joins the stored row, so this has to follow the insert.
  for (const viewer of viewersOf(service, moment)) tell(service, viewer, moment.id);
  return momentJson(service, uid, moment);
}

function remove({ service, uid, input }: Call): void {
  const moment = findMoment(service, uid, intIn(input, 'moment_id'));
  const { id } = moment;
  // A moment that the caller can't see has already ended as a 404. This 403 is for one that they
  // see but didn't write.
  if (moment.uid !== uid) throw new Refusal('没有权限删除该动态', 403);
  // Collected before the deletion: once the row is gone, the join in `viewersOf` finds nobody.
  const viewers = viewersOf(service, moment);
  service.transaction(() => {
    // Reactions know their comment but not their moment, so they must go while the comments still
    // exist.
    service.db.run(
      'DELETE FROM moment_reactions WHERE comment_id IN (SELECT id FROM moment_comments WHERE moment_id = ?)',
      [id],
    );
    for (const table of ['moment_comments', 'moment_likes', 'moment_notices']) {
      service.db.run(`DELETE FROM ${table} WHERE moment_id = ?`, [id]);
    }
    service.db.run('DELETE FROM moments WHERE id = ?', [id]);
  });
  // Told after the deletion, so that the unread counts no longer include the notices of this
  // moment.
  for (const viewer of viewers) tell(service, viewer, id);
}

/** Liking twice is liking once. */
function setLike(call: Call, isLiked: boolean): JsonMap {
  const { service, uid, input } = call;
  const moment = findMoment(service, uid, intIn(input, 'moment_id'));
  if (isLiked) {
    const { changes } = service.db.run(
      'INSERT OR IGNORE INTO moment_likes (moment_id, uid, created_at) VALUES (?, ?, ?)',
      [moment.id, uid, service.timestamp()],
    );
    // `changes` is 0 when the pair was already there, so a repeated like makes no second notice.
    if (changes > 0) notify(call, moment.uid, moment.id);
  } else {
    service.db.run('DELETE FROM moment_likes WHERE moment_id = ? AND uid = ?', [moment.id, uid]);
    // A `comment_id` of 0 marks the notice of a like. Notices of this user's comments on the same
    // moment stay.
    service.db.run('DELETE FROM moment_notices WHERE moment_id = ? AND actor = ? AND comment_id = 0', [
      moment.id,
      uid,
    ]);
    // The author's unread count may have dropped. `notify` tests for one's own moment itself, but
    // `tell` doesn't, hence the condition.
    if (moment.uid !== uid) tell(service, moment.uid, moment.id);
  }
  // The likes are read anew here, so the answer already shows the change.
  return momentJson(service, uid, moment);
}
