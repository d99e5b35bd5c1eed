import { privacyPrefs } from '../accounts/profileExtras';
import { joinConversation, privateId } from '../chats/members';
import { deliver, type Message, storeMessage } from '../chats/messages';
import { findGroup, findGroupMember } from '../groups/group';
import { flagIn, intIn, listIn, requiredText, textIn, uidsIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { sampleFriends } from '../samples/sampleFriends';
import {
  applyLifeMs,
  befriend,
  findPerson,
  friendship,
  friendsSchema,
  peopleFor,
  personJson,
} from './people';

interface Apply {
  id: number;
  from_uid: number;
  to_uid: number;
  message: string;
  source: string;
  group_id: string;
  status: string;
  created_at: string;
}

export const friends: Family = {
  schema: friendsSchema,
  seed: sampleFriends,
  operations: {
    'GET /api/im/friend/list': ({ service, uid }) =>
      peopleFor(service, uid, 'f.uid IS NOT NULL ORDER BY u.id'),
    'GET /api/im/friend/apply/list': applyList,
    'POST /api/im/friend/apply': apply,
    'POST /api/im/friend/apply/handle': answerApply,
    'POST /api/im/friend/remark': (call) => {
      change(call, { remark: textIn(call.input, 'remark', 50).trim() });
    },
    'POST /api/im/friend/perm': (call) => {
      const { input } = call;
      const changes: Record<string, string | boolean> = {};
      for (const key of ['chat_only', 'hide_my_moments', 'hide_their_moments']) {
        const flag = flagIn(input, key);
        if (flag !== undefined) changes[key] = flag;
      }
      if (typeof input.tags === 'string') changes.tags = textIn(input, 'tags', 500).trim();
      return change(call, changes);
    },
    'POST /api/im/friend/black': (call) => {
      change(call, { is_black: flagIn(call.input, 'black') ?? true });
    },
    'POST /api/im/friend/delete': ({ service, uid, input }) => {
      if (!remove(service, uid, intIn(input, 'friend_id'))) throw new Refusal('对方不是你的好友', 404);
    },
    'POST /api/im/friend/delete/batch': ({ service, uid, input }) => ({
      ok: uidsIn(input, 'friend_ids').filter((id) => remove(service, uid, id)).length,
    }),
    'GET /api/im/friend/zombie': zombies,
    'GET /api/im/user/search': search,
    'GET /api/im/user/card': ({ service, uid, input }) => {
      const { id } = findPerson(service, intIn(input, 'user_id'));
      return peopleFor(service, uid, 'u.id = ?', [id])[0];
    },
    'POST /api/im/user/match_contacts': matchContacts,
  },
};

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

/** Leaves the other one's list alone, as `zombies` shows it to them. */
function remove(service: Service, uid: number, friend: number): boolean {
  const { changes } = service.db.run('DELETE FROM friends WHERE uid = ? AND friend_uid = ?', [uid, friend]);
  if (changes === 0) return false;
  const one_way = friendship(service, friend, uid) !== undefined;
  service.push(friend, { type: 'friend.delete', data: { from_uid: uid, one_way } });
  return true;
}

function zombies({ service, uid }: Call): JsonMap {
  const entry = (person: JsonMap): JsonMap => ({
    ...person,
    friend_id: person.id,
    display_name: person.remark || person.nickname || person.username,
  });
  const back = 'SELECT 1 FROM friends b WHERE b.uid = u.id AND b.friend_uid = ?';
  return {
    deleted_me: peopleFor(service, uid, `f.uid IS NOT NULL AND NOT EXISTS (${back})`, [uid]).map(entry),
    blocked_me: peopleFor(service, uid, `f.uid IS NOT NULL AND EXISTS (${back} AND b.is_black)`, [uid]).map(
      entry,
    ),
  };
}

function applyList({ service, uid, input }: Call): JsonMap[] {
  const isSent = textIn(input, 'direction') === 'send';
  return rows<Apply & { group_name: string | null }>(
    service.db,
    `SELECT a.*, g.name AS group_name FROM friend_applies a LEFT JOIN groups g ON g.id = a.group_id
     WHERE ${isSent ? 'a.from_uid' : 'a.to_uid'} = ? ORDER BY a.id DESC LIMIT 200`,
    [uid],
  ).map(({ id, group_name, ...stored }) => ({
    apply_id: String(id),
    ...stored,
    group_name: group_name ?? '',
    direction: isSent ? 'send' : 'recv',
    is_outgoing: isSent,
    user: personJson(findPerson(service, isSent ? stored.to_uid : stored.from_uid)),
  }));
}

/** Ways to find somebody, each with the switch by which people close it. */
const waysIn: Record<string, string> = {
  account: 'add_by_account',
  vemo: 'add_by_account',
  vemo_id: 'add_by_account',
  group: 'find_by_group',
  qr: 'find_by_qr',
  scan: 'find_by_qr',
  card: 'find_by_card',
  other: 'find_by_other',
};

function apply({ service, uid, input }: Call): JsonMap {
  const other = findPerson(service, intIn(input, 'to_uid')).id;
  const groupId = textIn(input, 'group_id').trim();
  const source = textIn(input, 'source', 50).trim();
  if (other === uid) throw new Refusal('不能添加自己为好友');
  const mine = friendship(service, uid, other);
  const theirs = friendship(service, other, uid);
  if (mine && theirs) return { status: 'accepted' };
  if (theirs?.is_black) throw new Refusal('对方拒绝了你的好友申请');
  if (groupId) checkGroupAllows(service, groupId, uid, other);
  const privacy = privacyPrefs(service, other);
  const way = waysIn[groupId ? 'group' : source.toLowerCase()];
  if (way && privacy[way] === false) throw new Refusal('由于对方的隐私设置，你无法通过该方式添加');

  const since = new Date(service.now() - applyLifeMs).toISOString();
  const pending = (from: number, to: number) =>
    row<Apply>(
      service.db,
      `SELECT * FROM friend_applies WHERE from_uid = ? AND to_uid = ? AND status = 'pending' AND created_at > ?`,
      [from, to, since],
    );
  const reverse = pending(other, uid);
  if (reverse) {
    accept(service, reverse);
    return { status: 'accepted' };
  }
  if (pending(uid, other)) throw new Refusal('已发送过申请，请等待对方验证');

  const message = textIn(input, 'message', 200).trim();
  const { lastInsertRowid } = service.db.run(
    `INSERT INTO friend_applies (from_uid, to_uid, message, source, group_id, created_at) VALUES (?, ?, ?, ?, ?, ?)`,
    [uid, other, message, source, groupId, service.timestamp()],
  );
  const stored = row<Apply>(service.db, 'SELECT * FROM friend_applies WHERE id = ?', [lastInsertRowid])!;
  if (theirs || privacy.need_verify === false) {
    accept(service, stored);
    return { status: 'accepted' };
  }
  service.push(other, {
    type: 'friend.apply',
    data: { apply_id: String(stored.id), from_uid: uid, message, user: personJson(findPerson(service, uid)) },
  });
  return { status: 'pending', apply_id: String(stored.id) };
}

/** A group may forbid its members to add each other, but for its owner and, where it says so, its managers. */
function checkGroupAllows(service: Service, groupId: string, uid: number, other: number): void {
  const { manage } = findGroup(service, groupId);
  const me = findGroupMember(service, groupId, uid)?.role;
  const them = findGroupMember(service, groupId, other)?.role;
  if (!me || !them) throw new Refusal('你们不在同一个群聊中', 403);
  const isExempt =
    me === 'owner' ||
    (them === 'owner' && manage.owner_except_add === true) ||
    ((me === 'admin' || them === 'admin') && manage.admin_except_add === true);
  if (manage.forbid_add_friend === true && !isExempt) throw new Refusal('该群已禁止成员互加好友', 403);
}

function answerApply({ service, uid, input }: Call): void {
  const found = row<Apply>(service.db, 'SELECT * FROM friend_applies WHERE id = ? AND to_uid = ?', [
    requiredText(input, 'apply_id'),
    uid,
  ]);
  if (!found) throw new Refusal('好友申请不存在', 404);
  if (input.action !== 'accept') throw new Refusal('参数错误');
  if (found.status !== 'pending') return;
  if (Date.parse(found.created_at) + applyLifeMs <= service.now()) throw new Refusal('好友申请已过期');
  accept(service, found);
}

/** The greeting opens the chat that the two now share. */
function accept(service: Service, { from_uid, to_uid, message }: Apply): void {
  const conversationId = privateId(from_uid, to_uid);
  const greetings = service.transaction((): Message[] => {
    service.db.run(
      `UPDATE friend_applies SET status = 'accepted'
       WHERE status = 'pending' AND (from_uid = ? AND to_uid = ? OR from_uid = ? AND to_uid = ?)`,
      [from_uid, to_uid, to_uid, from_uid],
    );
    befriend(service, from_uid, to_uid);
    joinConversation(service, from_uid, conversationId);
    joinConversation(service, to_uid, conversationId);
    const text = message || '我们已经是好友了，现在可以开始聊天了';
    return [
      storeMessage(service, { conversationId, fromUid: from_uid, type: 'text', content: { text } }),
      storeMessage(service, {
        conversationId,
        fromUid: to_uid,
        type: 'system',
        content: { event: 'friend_greet_divider', text: '以上是打招呼的消息' },
      }),
    ];
  });
  for (const [reader, friend] of [
    [from_uid, to_uid],
    [to_uid, from_uid],
  ] as const) {
    service.push(reader, {
      type: 'friend.accept',
      data: { user: personJson(findPerson(service, friend)), from_uid, to_uid },
    });
  }
  deliver(service, ...greetings);
}

/** Finds only who is asked for by the full account or number, so that nobody can leaf through the users. */
function search({ service, uid, input }: Call): JsonMap[] {
  const keyword = textIn(input, 'keyword', 100).trim();
  if (!keyword) return [];
  return peopleFor(
    service,
    uid,
    'u.mobile = ? OR u.username = ? COLLATE NOCASE OR u.vemo_id = ? COLLATE NOCASE',
    [keyword, keyword, keyword],
  ).filter(
    (person) =>
      person.relation === 'friend' ||
      privacyPrefs(service, Number(person.id)).add_by_account === true ||
      /^\d{11}$/.test(keyword),
  );
}

function matchContacts({ service, uid, input }: Call): JsonMap[] {
  const names = new Map<string, string>();
  for (const contact of listIn(input, 'contacts').slice(0, 2000)) {
    if (typeof contact !== 'object' || contact === null || Array.isArray(contact)) continue;
    const mobile = textIn(contact, 'phone', 50).replace(/\D/g, '').slice(-11);
    if (mobile.length === 11) names.set(mobile, textIn(contact, 'name', 50).trim());
  }
  return rows<{ id: number; mobile: string }>(
    service.db,
    'SELECT id, mobile FROM users WHERE id <> ? AND mobile IN (SELECT value FROM json_each(?))',
    [uid, JSON.stringify([...names.keys()])],
  ).map(({ id, mobile }) => ({
    ...peopleFor(service, uid, 'u.id = ?', [id])[0],
    contact_name: names.get(mobile),
  }));
}
