/*
 * Takes a friend request from sending to acceptance. Sending tests blocks, standing friendship, a
 * request the other way, group rules and privacy in that order, and then leaves a pending row or
 * accepts at once. That shortcut and the receiver's answer meet in the same acceptance, which
 * stores the friendship and the greeting in one transaction and pushes to both sides afterwards.
 * The order of the tests counts, as an early outcome skips the later ones.
 */
import { privacyPrefs } from '../accounts/profileExtras';
import { joinConversation, privateId } from '../chats/members';
import { deliver, type Message, storeMessage } from '../chats/messages';
import { mayAddEachOther, sharedGroups } from '../groups/addingFriends';
import { intIn, requiredText, textIn } from '../input';
import { limitsOf } from '../membership/vip';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { asSeenBy, hasFound } from './acquaintance';
import { accountJson, applyLifeMs, befriend, findPerson, friendship } from './people';

/**
 * A row of `friend_applies`. Its status goes from `pending`, the column's default, to `accepted`;
 * expiry is not stored but worked out from `created_at`.
 */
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

/** Requests to become friends. */
export const friendApplies: Family = {
  operations: {
    'GET /api/im/friend/apply/list': applyList,
    'POST /api/im/friend/apply': apply,
    'POST /api/im/friend/apply/handle': answerApply,
  },
};

/**
 * Age plays no part here, so an expired request is still listed with the status it has.
 */
function applyList({ service, uid, input }: Call): JsonMap[] {
  // Any direction but `send` counts as received. The flag also picks the column in the query, so
  // no input gets into the SQL text.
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
    user: asSeenBy(service, uid, accountJson(findPerson(service, isSent ? stored.to_uid : stored.from_uid))),
  }));
}

/** Ways to somebody, each with the switch by which people close it. All others share "find_by_other". */
const waysIn: Record<string, string> = {
  account: 'add_by_account',
  vemo: 'add_by_account',
  vemo_id: 'add_by_account',
  qr: 'find_by_qr',
  scan: 'find_by_qr',
  card: 'find_by_card',
};

/**
 * Answers `accepted` or `pending`; whatever stands in the way is thrown as a refusal.
 */
function apply({ service, uid, input }: Call): JsonMap {
  const other = findPerson(service, intIn(input, 'to_uid')).id;
  const groupId = textIn(input, 'group_id').trim();
  const source = textIn(input, 'source', 50).trim().toLowerCase();
  if (other === uid) throw new Refusal('不能添加自己为好友');
  const mine = friendship(service, uid, other);
  const theirs = friendship(service, other, uid);
  // Has to come before the branch for mutual friends: `befriend` clears the block on both rows and
  // would lift the other one's too.
  if (theirs?.is_black) throw new Refusal('对方拒绝了你的好友申请');
  if (mine && theirs) {
    // Friends ask each other only after a block.
    befriend(service, uid, other);
    // Goes to the sender alone. No greeting is stored, as the two were friends already.
    tellAccepted(service, uid, other, { from_uid: uid, to_uid: other });
    return { status: 'accepted' };
  }

  // Compared with `created_at` as text, which holds as long as both are ISO times of the same
  // form.
  const since = new Date(service.now() - applyLifeMs).toISOString();
  const pending = (from: number, to: number) =>
    row<Apply>(
      service.db,
      `SELECT * FROM friend_applies WHERE from_uid = ? AND to_uid = ? AND status = 'pending' AND created_at > ?`,
      [from, to, since],
    );
  // The other has already asked, so both agree. This passes over the group and privacy checks, and
  // the greeting is the message of the earlier request.
  const reverse = pending(other, uid);
  if (reverse) {
    accept(service, reverse);
    return { status: 'accepted' };
  }
  // One remaining row in either direction is enough to count as knowing each other.
  checkGroupsAllow(service, uid, other, groupId, Boolean(mine ?? theirs) || hasFound(service, uid, other));
  const privacy = privacyPrefs(service, other);
  // A group id outweighs the claimed source. `Object.hasOwn` keeps a source such as "constructor"
  // from reaching an inherited property; like any unlisted word it falls to `find_by_other`.
  const way = groupId ? 'find_by_group' : Object.hasOwn(waysIn, source) ? waysIn[source]! : 'find_by_other';
  if (privacy[way] === false) throw new Refusal('由于对方的隐私设置，你无法通过该方式添加');
  // An expired request no longer counts, so the sender may ask again after three days.
  if (pending(uid, other)) throw new Refusal('已发送过申请，请等待对方验证');

  const message = textIn(input, 'message', 200).trim();
  const stored = row<Apply>(
    service.db,
    `INSERT INTO friend_applies (from_uid, to_uid, message, source, group_id, created_at)
     VALUES (?, ?, ?, ?, ?, ?) RETURNING *`,
    [uid, other, message, source, groupId, service.timestamp()],
  )!;
  // Somebody who still has the sender in their list need not agree again. The row is stored first
  // because `accept` marks it and takes its message as the greeting.
  if (theirs || privacy.need_verify === false) {
    accept(service, stored);
    return { status: 'accepted' };
  }
  service.push(other, {
    type: 'friend.apply',
    data: {
      apply_id: String(stored.id),
      from_uid: uid,
      message,
      user: accountJson(findPerson(service, uid)),
    },
  });
  return { status: 'pending', apply_id: String(stored.id) };
}

/**
 * Groups may forbid their members to add each other. A request that names no group passes only when its sender can
 * know the other from elsewhere: else leaving the group out would be the way around.
 */
function checkGroupsAllow(
  service: Service,
  uid: number,
  other: number,
  groupId: string,
  isKnown: boolean,
): void {
  const shared = sharedGroups(service, uid, other);
  const named = shared.filter((group) => group.id === groupId);
  if (groupId && named.length === 0) throw new Refusal('你们不在同一个群聊中', 403);
  // A named group is judged by itself. With none named, one shared group that permits it is
  // enough, and so is sharing no group.
  const asked = groupId ? named : shared;
  if (asked.length === 0 || asked.some(mayAddEachOther)) return;
  // Being known helps only a request that names no group; a named group that forbids it refuses
  // acquaintances too.
  if (groupId || !isKnown) throw new Refusal('该群已禁止成员互加好友', 403);
}

function answerApply({ service, uid, input }: Call): void {
  // Matching `to_uid` as well makes a request to somebody else look as if it did not exist, even
  // to its sender.
  const found = row<Apply>(service.db, 'SELECT * FROM friend_applies WHERE id = ? AND to_uid = ?', [
    requiredText(input, 'apply_id'),
    uid,
  ]);
  if (!found) throw new Refusal('好友申请不存在', 404);
  if (input.action !== 'accept') throw new Refusal('参数错误');
  // Accepting twice is no error: the second answer ends here without another greeting.
  if (found.status !== 'pending') return;
  // At exactly three days the request has expired, in step with the strict comparison in
  // `pending`.
  if (Date.parse(found.created_at) + applyLifeMs <= service.now()) throw new Refusal('好友申请已过期');
  accept(service, found);
}

/**
 * Refuses when one of the users has reached their own limit. Blocked friends count too, as their
 * rows remain.
 */
function checkRoom(service: Service, ...uids: number[]): void {
  for (const uid of uids) {
    const { friends } = row<{ friends: number }>(
      service.db,
      'SELECT count(*) AS friends FROM friends WHERE uid = ?',
      [uid],
    )!;
    if (friends >= limitsOf(service, uid).friends) throw new Refusal('好友数量已达上限');
  }
}

/** The greeting opens the chat that the two now share. */
function accept(service: Service, { from_uid, to_uid, message }: Apply): void {
  // Runs ahead of the transaction, so a full list is refused before anything of the acceptance is
  // written.
  checkRoom(service, from_uid, to_uid);
  const conversationId = privateId(from_uid, to_uid);
  const greetings = service.transaction((): Message[] => {
    // Settles pending requests in both directions, so that none is left to answer once the two are
    // friends.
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
  // Each side gets the other's account, but the same `from_uid` and `to_uid`, which tell who had
  // asked.
  for (const [reader, friend] of [
    [from_uid, to_uid],
    [to_uid, from_uid],
  ] as const) {
    tellAccepted(service, reader, friend, { from_uid, to_uid });
  }
  deliver(service, ...greetings);
}

function tellAccepted(
  service: Service,
  reader: number,
  friend: number,
  apply: Pick<Apply, 'from_uid' | 'to_uid'>,
): void {
  const user = accountJson(findPerson(service, friend));
  service.push(reader, { type: 'friend.accept', data: { user, ...apply } });
}
