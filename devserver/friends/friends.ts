/*
 * Keeps the user's own side of each friendship: the list, remarks, permissions, blocks and
 * deletions. Edits go through one helper that requires the friend to be in the user's list,
 * updates that row and reads the person back. Deleting removes the user's row alone and tells both
 * sides. What the other side still holds decides whether a deletion is one-way and who shows up as
 * a zombie.
 */
import { flagIn, intIn, textIn, uidsIn } from '../input';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { sampleFriends } from '../samples/sampleFriends';
import { friendship, friendsSchema, peopleFor } from './people';

export const friends: Family = {
  schema: friendsSchema,
  seed: sampleFriends,
  operations: {
    'GET /api/im/friend/list': ({ service, uid }) =>
      peopleFor(service, uid, 'f.uid IS NOT NULL ORDER BY u.id'),
    'POST /api/im/friend/remark': (call) => {
      change(call, { remark: textIn(call.input, 'remark', 200).trim() });
    },
    'POST /api/im/friend/perm': (call) => {
      const { input } = call;
      const changes: Record<string, string | boolean> = {};
      // These names become column names in `change`, so they are listed here and not taken from
      // the input. A flag that was not given leaves its column alone.
      for (const key of ['chat_only', 'hide_my_moments', 'hide_their_moments']) {
        const flag = flagIn(input, key);
        if (flag !== undefined) changes[key] = flag;
      }
      if (typeof input.tags === 'string') changes.tags = textIn(input, 'tags', 2000).trim();
      return change(call, changes);
    },
    'POST /api/im/friend/black': (call) => {
      // A call without the flag blocks.
      const is_black = flagIn(call.input, 'black') ?? true;
      change(call, { is_black });
      // To accept an earlier request would end the block.
      if (is_black) withdrawApply(call);
    },
    'POST /api/im/friend/delete': ({ service, uid, input }) => {
      if (!remove(service, uid, intIn(input, 'friend_id'))) throw new Refusal('对方不是你的好友', 404);
    },
    'POST /api/im/friend/delete/batch': ({ service, uid, input }) => ({
      ok: uidsIn(input, 'friend_ids').filter((id) => remove(service, uid, id)).length,
    }),
    'GET /api/im/friend/zombie': zombies,
  },
};

/**
 * Keys are written into the SQL as they are and must come from the code; values are bound. With no
 * changes it just returns the person.
 */
function change(
  { service, uid, input }: Call,
  changes: Record<string, string | boolean>,
): JsonMap | undefined {
  const friend = intIn(input, 'friend_id');
  if (!friendship(service, uid, friend)) throw new Refusal('对方不是你的好友', 404);
  for (const [key, value] of Object.entries(changes)) {
    service.db.run(`UPDATE friends SET ${key} = ? WHERE uid = ? AND friend_uid = ?`, [value, uid, friend]);
  }
  return peopleFor(service, uid, 'u.id = ?', [friend])[0];
}

/**
 * Withdraws what the user sent; requests from the blocked person stay.
 */
function withdrawApply({ service, uid, input }: Call): void {
  service.db.run("DELETE FROM friend_applies WHERE from_uid = ? AND to_uid = ? AND status = 'pending'", [
    uid,
    intIn(input, 'friend_id'),
  ]);
}

/** Leaves the other one's list alone, as `zombies` shows it to them. */
function remove(service: Service, uid: number, friend: number): boolean {
  const { changes } = service.db.run('DELETE FROM friends WHERE uid = ? AND friend_uid = ?', [uid, friend]);
  // Nobody was deleted, so nothing is pushed. The single delete turns this into a 404, the batch
  // leaves it out of its count.
  if (changes === 0) return false;
  const one_way = friendship(service, friend, uid) !== undefined;
  service.push(friend, { type: 'friend.delete', data: { from_uid: uid, one_way } });
  // The user's other devices lose the friend too.
  service.push(uid, { type: 'friend.delete', data: { from_uid: friend, one_way: false } });
  return true;
}

function zombies({ service, uid }: Call): JsonMap {
  // An unset remark is an empty string, hence `||` and not `??`.
  const entry = (person: JsonMap): JsonMap => ({
    ...person,
    friend_id: person.id,
    display_name: person.remark || person.nickname || person.username,
  });
  // The friend's own row about the viewer: missing, they deleted the viewer; present with
  // `is_black`, they blocked them. The parentheses are left to the callers so that a condition can
  // be added.
  const back = 'SELECT 1 FROM friends b WHERE b.uid = u.id AND b.friend_uid = ?';
  return {
    deleted_me: peopleFor(service, uid, `f.uid IS NOT NULL AND NOT EXISTS (${back})`, [uid]).map(entry),
    blocked_me: peopleFor(service, uid, `f.uid IS NOT NULL AND EXISTS (${back} AND b.is_black)`, [uid]).map(
      entry,
    ),
  };
}
