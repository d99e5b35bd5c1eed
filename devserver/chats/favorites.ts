/*
 * Keeps, lists, tags, stars and deletes a user's favorites. Each is a full copy of content,
 * preview and source name, so reading one never touches the messages table. New ones pass the
 * checks in add and are stored by addFavorite, which the seed uses directly. Changes and deletions
 * first go through favoriteIn, which ties the id to the caller, and answers are shaped by
 * favoriteJson.
 */
import { flagIn, intIn, limitIn, listIn, mapIn, requiredText, textIn, wordsOf } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

interface Favorite {
  /**
   * Only the columns the code works with; SELECT * brings the others too, and favoriteJson passes
   * them on. content and tags hold JSON text, starred is 0 or 1.
   */
  id: number;
  content: string;
  tags: string;
  starred: number;
}

const longestContent = 300_000;
/** Of several messages that are kept as one, the id names them all. */
const longestId = 180;
/**
 * Checked in add only: a caller of addFavorite has to keep these types out itself.
 */
const neverKept = ['red_packet', 'transfer', 'system', 'call'];

/** What users keep of their messages: copies, which outlive the originals. */
export const favorites: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS favorites (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      msg_id TEXT NOT NULL,
      msg_type TEXT NOT NULL,
      content TEXT NOT NULL,
      from_uid INTEGER NOT NULL,
      conversation_id TEXT NOT NULL,
      preview TEXT NOT NULL,
      source_name TEXT NOT NULL,
      starred INTEGER NOT NULL DEFAULT 0,
      tags TEXT NOT NULL DEFAULT '[]',
      created_at TEXT NOT NULL
    );
    CREATE INDEX IF NOT EXISTS favorites_by_user ON favorites(uid, created_at);
    CREATE UNIQUE INDEX IF NOT EXISTS favorites_once ON favorites(uid, msg_id) WHERE msg_id <> '';`,
  seed: (service) => {
    for (const [text, source_name] of [
      ['简单说：点一下人脸，再把亮度往下拉一点', '周末摄影课'],
      ['请带：两升水、防晒、雨衣、登山杖、少量现金', '云顶徒步小队'],
    ] as const) {
      addFavorite(service, 1, { msg_type: 'text', content: { text }, preview: text, source_name });
    }
  },
  operations: {
    'GET /api/im/favorite/list': ({ service, uid, input }) =>
      rows<Favorite>(
        service.db,
        'SELECT * FROM favorites WHERE uid = ? ORDER BY starred DESC, created_at DESC, id DESC LIMIT ?',
        [uid, limitIn(input, 50, 100)],
      ).map(favoriteJson),
    'POST /api/im/favorite/add': add,
    'POST /api/im/favorite/update': (call) => {
      const { service, input } = call;
      const favorite = favoriteIn(call);
      // Star and tags can be changed separately: what the input lacks keeps its stored value.
      const starred = flagIn(input, 'starred') ?? favorite.starred;
      // The list replaces the old tags as a whole, so an empty array removes them all. At most 50
      // tags stay, each cut to 50 characters.
      const tags = Array.isArray(input.tags)
        ? JSON.stringify(
            listIn(input, 'tags')
              .slice(0, 50)
              .map((tag) => wordsOf(tag).slice(0, 50)),
          )
        : favorite.tags;
      // The id alone is enough here, since favoriteIn has already matched it with the uid.
      service.db.run('UPDATE favorites SET starred = ?, tags = ? WHERE id = ?', [starred, tags, favorite.id]);
      return favoriteJson(favoriteIn(call));
    },
    'POST /api/im/favorite/delete': (call) => {
      call.service.db.run('DELETE FROM favorites WHERE id = ?', [favoriteIn(call).id]);
    },
  },
};

export function addFavorite(service: Service, uid: number, favorite: JsonMap): number {
  // Keeping the same message again only renews created_at, which moves it up in the list; content,
  // tags and star stay. The conflict target has to repeat the WHERE of favorites_once, or SQLite
  // does not match the partial index. DO UPDATE also makes RETURNING give the id of the existing
  // row, where DO NOTHING would return no row and break added!.
  const added = row<{ id: number }>(
    service.db,
    `INSERT INTO favorites (uid, msg_id, msg_type, content, from_uid, conversation_id, preview, source_name, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (uid, msg_id) WHERE msg_id <> '' DO UPDATE SET created_at = excluded.created_at
     RETURNING id`,
    [
      uid,
      textIn(favorite, 'msg_id'),
      textIn(favorite, 'msg_type', 50) || 'text',
      JSON.stringify(mapIn(favorite, 'content')),
      intIn(favorite, 'from_uid'),
      textIn(favorite, 'conversation_id', 100),
      textIn(favorite, 'preview', 200),
      textIn(favorite, 'source_name', 80),
      service.timestamp(),
    ],
  );
  return added!.id;
}

function add({ service, uid, input }: Call): JsonMap {
  if (neverKept.includes(textIn(input, 'msg_type'))) throw new Refusal('该消息不支持收藏');
  // Cut, it could be another one's, which would then stand for both.
  if (textIn(input, 'msg_id').length > longestId) throw new Refusal('参数错误');
  // Measures the same JSON text that addFavorite stores, so the limit counts quotes, keys and
  // escapes as well.
  if (JSON.stringify(mapIn(input, 'content')).length > longestContent)
    throw new Refusal('内容过长，无法收藏');
  const id = addFavorite(service, uid, input);
  // Reads the row back instead of echoing the input: for a message kept before, the answer shows
  // the stored copy with its tags and star.
  return favoriteJson(favoriteIn({ service, uid, input: { fav_id: String(id) } }));
}

/**
 * Another user's favorite is answered with the same 404 as one that does not exist.
 */
function favoriteIn({ service, uid, input }: Pick<Call, 'service' | 'uid' | 'input'>): Favorite {
  const favorite = row<Favorite>(service.db, 'SELECT * FROM favorites WHERE id = ? AND uid = ?', [
    requiredText(input, 'fav_id'),
    uid,
  ]);
  if (!favorite) throw new Refusal('收藏不存在', 404);
  return favorite;
}

function favoriteJson({ id, content, tags, starred, ...texts }: Favorite): JsonMap {
  // Takes the owner's uid out of the answer. The cast is needed because Favorite does not name the
  // further columns that SELECT * delivers.
  const { uid, ...shown } = texts as JsonMap;
  return {
    fav_id: String(id),
    ...shown,
    content: JSON.parse(content),
    tags: JSON.parse(tags),
    starred: starred === 1,
  };
}
