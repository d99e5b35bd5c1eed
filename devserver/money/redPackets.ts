/*
 * Sends red packets, pays out their shares and returns what is left over. Sending takes the whole
 * amount from the sender and stores a chat message, the packet and all its shares. Each claim then
 * fills in one share and pays it to the claimer, until the last one is gone or the packet's day is
 * over. The shares table records who took what, and the content of the message is rebuilt from it
 * after each change. Claiming and reading run the expiry first, besides the tick, so they don't
 * act on an overdue packet.
 */
import { randomUUID } from 'node:crypto';
import { privateId } from '../chats/members';
import { deliver, findMessage, type Message, messageJson, storeMessage } from '../chats/messages';
import { checkMaySend, storeSent } from '../chats/sending';
import { nameOf } from '../friends/people';
import { findGroup, findGroupMember } from '../groups/group';
import { intIn, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { balanceOf, move, takePayment } from './accounts';
import { amountIn, changeContent, dayMs, pushUpdate } from './moneyMessages';
import { splitRedPacket } from './splitRedPacket';

/**
 * A row of red_packets. The status leaves "pending" once, for "claimed" or "expired", and stays
 * there: claiming refuses both, and the expiry picks only pending packets.
 */
interface RedPacket {
  id: string;
  from_uid: number;
  /** 0 in a group. */
  peer_uid: number;
  /** Empty in a private chat. */
  group_id: string;
  amount_fen: number;
  count: number;
  greeting: string;
  cover: string;
  status: 'pending' | 'claimed' | 'expired';
  /**
   * Leads from the packet to its chat message, whose content setStatus rewrites.
   */
  message_seq: number;
  expires_at: number;
}

/**
 * A share that somebody has taken. The columns uid and claimed_at are null until then, and
 * sharesOf leaves such rows out, so neither is null here.
 */
interface Share {
  fen: number;
  uid: number;
  claimed_at: string;
}

/**
 * The limit is for the whole packet, not for a share: 200,000 fen are 2000 yuan.
 */
const mostFen = 200_000;
const mostShares = 100;

/** The shares are made with the packet, so that they can't add up to anything else. */
export const redPackets: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS red_packets (
      id TEXT PRIMARY KEY,
      from_uid INTEGER NOT NULL,
      peer_uid INTEGER NOT NULL,
      group_id TEXT NOT NULL,
      amount_fen INTEGER NOT NULL,
      count INTEGER NOT NULL,
      greeting TEXT NOT NULL,
      cover TEXT NOT NULL,
      status TEXT NOT NULL DEFAULT 'pending',
      message_seq INTEGER NOT NULL DEFAULT 0,
      expires_at INTEGER NOT NULL
    );
    CREATE INDEX IF NOT EXISTS red_packets_by_end ON red_packets(status, expires_at);
    CREATE TABLE IF NOT EXISTS red_packet_shares (
      packet_id TEXT NOT NULL,
      place INTEGER NOT NULL,
      fen INTEGER NOT NULL CHECK (fen > 0),
      uid INTEGER,
      claimed_at TEXT,
      PRIMARY KEY (packet_id, place),
      UNIQUE (packet_id, uid)
    ) WITHOUT ROWID;`,
  operations: {
    'POST /api/im/wallet/red_packet/send': send,
    'POST /api/im/wallet/red_packet/claim': claim,
    'GET /api/im/wallet/red_packet/detail': ({ service, uid, input }) => {
      expireRedPackets(service);
      return detailFor(service, uid, packetIn(service, uid, input));
    },
  },
  tick: expireRedPackets,
};

async function send(call: Call): Promise<JsonMap> {
  const { service, uid, input } = call;
  const amountFen = amountIn(input, mostFen, '单个红包金额应在 0.01～2000 元');
  const groupId = textIn(input, 'group_id').trim();
  const peerUid = intIn(input, 'peer_uid');
  // The default is 1 only where the count is left out. Otherwise it is 0, which the range check
  // below refuses.
  const count = intIn(input, 'count', input.count === undefined ? 1 : 0);
  // A packet has exactly one target: with a group the peer has to be 0, without one it has to be a
  // real uid.
  if (groupId ? peerUid !== 0 : peerUid < 1) throw new Refusal('参数错误');
  if (peerUid === uid) throw new Refusal('不能给自己发红包');
  if (count < 1 || count > (groupId ? mostShares : 1)) throw new Refusal('红包个数应在 1～100');
  // Each share needs one fen at least, so 5 fen can't be split into 6 shares, while 6 fen give 1
  // to each.
  if (amountFen < count) throw new Refusal('红包总额不能小于个数（每个至少 0.01 元）');
  const greeting = textIn(input, 'greeting', 30).trim() || '恭喜发财，大吉大利';
  const cover = textIn(input, 'cover', 20).trim();

  // Greeting and cover are no part of the order, so a request that is repeated with other words is
  // still the same payment.
  const order = { kind: 'red_packet', amountFen, to: groupId || peerUid };
  const { id, isNew } = await takePayment(call, order, () => {
    const conversationId = groupId ? `g_${groupId}` : privateId(uid, peerUid);
    // Whoever may not write to this chat is stopped here, before any money moves.
    checkMaySend(service, uid, conversationId);
    const packetId = randomUUID();
    move(service, {
      uid,
      deltaFen: -amountFen,
      bizType: 'red_packet_send',
      bizId: packetId,
      title: `红包-发给${groupId ? findGroup(service, groupId).name : nameOf(service, peerUid)}`,
      remark: greeting,
      peerUid,
      groupId,
    });
    const content = { packet_id: packetId, amount: amountFen, greeting, cover, total: count };
    // The message is stored before the packet, because the packet's row needs its seq. It starts
    // with no claims.
    const message = storeSent(service, {
      conversationId,
      fromUid: uid,
      type: 'red_packet',
      content: { ...content, status: 'pending', claimed: 0, claims: [], claimer_uids: [] },
    });
    service.db.run(
      `INSERT INTO red_packets (id, from_uid, peer_uid, group_id, amount_fen, count, greeting, cover, message_seq, expires_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        packetId,
        uid,
        peerUid,
        groupId,
        amountFen,
        count,
        greeting,
        cover,
        message.seq,
        service.now() + dayMs,
      ],
    );
    // Places count from 0, and uid stays null until the share is taken. With 100 fen for 3, the
    // first share may be 1 to 66; if it is 40, the second may be 1 to 59 of the remaining 60; if
    // that is 10, the last gets the 50 that are left.
    splitRedPacket(amountFen, count).forEach((fen, place) => {
      service.db.run('INSERT INTO red_packet_shares (packet_id, place, fen) VALUES (?, ?, ?)', [
        packetId,
        place,
        fen,
      ]);
    });
    return packetId;
  });
  // For a repeated request the id is that of the first packet, so the answer shows that packet's
  // message as it is now. Only a new one is delivered to the chat.
  const message = findMessage(service, String(findPacket(service, id)!.message_seq));
  if (isNew && message) deliver(service, message);
  return {
    message: message && messageJson(message),
    balance_fen: balanceOf(service, uid),
    is_repeated: !isNew,
  };
}

/** Whoever has a share already is told of it again: the first answer may have been lost. */
function claim({ service, uid, input }: Call): JsonMap {
  expireRedPackets(service);
  const packet = packetIn(service, uid, input);
  const groupId = textIn(input, 'group_id').trim();
  // The group is optional in a claim, but if it is given it has to be the packet's own.
  if (groupId && groupId !== packet.group_id) throw new Refusal('红包不存在', 404);
  // This comes before the checks of the status, so a claimer still learns the amount after the
  // packet has been emptied or has expired.
  const mine = sharesOf(service, packet.id).find((share) => share.uid === uid);
  if (mine) return { amount_fen: mine.fen, status: packet.status };
  // Only in a private chat is the sender kept out. In a group the sender may take a share like any
  // member.
  if (!packet.group_id && packet.from_uid === uid) throw new Refusal('不能领取自己发出的红包');
  if (packet.status === 'expired') throw new Refusal('红包已失效');
  if (packet.status === 'claimed') throw new Refusal('手慢了，红包已被领完');

  // The pushes wait until the transaction is over, so nobody is told of a claim that failed
  // halfway. The claimer's own amount goes to the claimer alone.
  const { fen, status, update, tip } = service.transaction(() => take(service, uid, packet));
  pushUpdate(service, update, { uid, content: { my_claim_fen: fen, claimed_by_me: true } });
  deliver(service, tip);
  return { amount_fen: fen, status };
}

/**
 * Runs inside the transaction of claim: the share, the money, the notice in the chat and the new
 * status are stored together or not at all.
 */
function take(service: Service, uid: number, packet: RedPacket) {
  // One statement both finds and marks the lowest free place: with places 0 and 1 taken, it is
  // place 2. With none free, min gives null, no row matches and nothing is returned. The unique
  // key on packet and uid stops a second share for the same user.
  const share = row<{ fen: number }>(
    service.db,
    `UPDATE red_packet_shares SET uid = ?, claimed_at = ? WHERE packet_id = ? AND place =
       (SELECT min(place) FROM red_packet_shares WHERE packet_id = ? AND uid IS NULL) RETURNING fen`,
    [uid, service.timestamp(), packet.id, packet.id],
  );
  if (!share) throw new Refusal('手慢了，红包已被领完');
  move(service, {
    uid,
    deltaFen: share.fen,
    bizType: 'red_packet_claim',
    bizId: packet.id,
    title: `红包-来自${nameOf(service, packet.from_uid)}`,
    remark: packet.greeting,
    peerUid: packet.from_uid,
    groupId: packet.group_id,
  });
  // The share just taken is counted already, so the third claim of a packet of 3 finds 3 and
  // closes it.
  const isLast = sharesOf(service, packet.id).length === packet.count;
  const status = isLast ? 'claimed' : 'pending';
  const tip: Message = storeMessage(service, {
    conversationId: packet.group_id ? `g_${packet.group_id}` : privateId(packet.from_uid, packet.peer_uid),
    fromUid: uid,
    type: 'system',
    content: {
      event: 'red_packet_claimed',
      claimer_uid: uid,
      owner_uid: packet.from_uid,
      packet_id: packet.id,
      ref_msg_id: String(packet.message_seq),
    },
  });
  return { fen: share.fen, status, update: setStatus(service, packet, status), tip };
}

/**
 * Needs the shares to be marked first, as it reads them back. The claims in the message are
 * written anew rather than added to, so they agree with the table. The result is undefined if the
 * message is gone, which pushUpdate accepts.
 */
function setStatus(service: Service, packet: RedPacket, status: string): Message | undefined {
  service.db.run('UPDATE red_packets SET status = ? WHERE id = ?', [status, packet.id]);
  const shares = sharesOf(service, packet.id);
  return changeContent(service, packet.message_seq, {
    status,
    claimed: shares.length,
    claims: shares.map(({ uid, fen }) => ({ uid, fen })),
    claimer_uids: shares.map(({ uid }) => uid),
  });
}

/** What nobody has taken within a day goes back. */
function expireRedPackets(service: Service): void {
  const due = rows<RedPacket>(
    service.db,
    "SELECT * FROM red_packets WHERE status = 'pending' AND expires_at <= ?",
    [service.now()],
  );
  for (const packet of due) {
    // Each packet has its own transaction. Refund and status change together, and the status keeps
    // the next run from paying the refund again.
    const update = service.transaction(() => {
      const taken = sharesOf(service, packet.id).reduce((sum, { fen }) => sum + fen, 0);
      // From 1000 fen with shares of 300 and 250 taken, 450 go back. A pending packet has at least
      // one free share, so the refund is never zero.
      move(service, {
        uid: packet.from_uid,
        deltaFen: packet.amount_fen - taken,
        bizType: 'red_packet_refund',
        bizId: packet.id,
        title: '红包退款',
        remark: packet.greeting,
        groupId: packet.group_id,
      });
      return setStatus(service, packet, 'expired');
    });
    pushUpdate(service, update);
  }
}

function findPacket(service: Service, id: string): RedPacket | undefined {
  return row(service.db, 'SELECT * FROM red_packets WHERE id = ?', [id]);
}

/** The packet of a request, for those it was meant for. */
function packetIn(service: Service, uid: number, input: JsonMap): RedPacket {
  const packet = findPacket(service, textIn(input, 'packet_id').trim());
  // A stranger gets the same answer as for a packet that doesn't exist.
  const isTheirs =
    packet &&
    ([packet.from_uid, packet.peer_uid].includes(uid) ||
      (packet.group_id && findGroupMember(service, packet.group_id, uid)));
  if (!isTheirs) throw new Refusal('红包不存在', 404);
  return packet;
}

/** The shares that were taken, in the order of their taking. */
function sharesOf(service: Service, packetId: string): Share[] {
  // Place order is also the order of taking, because take fills the lowest free place first.
  return rows(
    service.db,
    'SELECT fen, uid, claimed_at FROM red_packet_shares WHERE packet_id = ? AND uid IS NOT NULL ORDER BY place',
    [packetId],
  );
}

/**
 * Whoever got past packetIn sees all claims with their amounts. A viewer without a share gets 0
 * and false for the own part.
 */
function detailFor(service: Service, viewer: number, packet: RedPacket): JsonMap {
  const shares = sharesOf(service, packet.id);
  const mine = shares.find(({ uid }) => uid === viewer);
  // A name in the group goes before the user's own nickname, and that before the username; empty
  // names are passed over.
  const people = rows<{ uid: number; nickname: string; avatar: string }>(
    service.db,
    `SELECT u.id AS uid, coalesce(nullif(m.nickname, ''), nullif(u.nickname, ''), u.username) AS nickname, u.avatar
     FROM users u LEFT JOIN group_members m ON m.uid = u.id AND m.group_id = ?
     WHERE u.id IN (SELECT uid FROM red_packet_shares WHERE packet_id = ?)`,
    [packet.group_id, packet.id],
  );
  return {
    packet_id: packet.id,
    status: packet.status,
    is_group: packet.group_id !== '',
    group_id: packet.group_id,
    total: packet.count,
    claimed: shares.length,
    amount_fen: packet.amount_fen,
    claimed_fen_sum: shares.reduce((sum, { fen }) => sum + fen, 0),
    my_claim_fen: mine?.fen ?? 0,
    claimed_by_me: mine !== undefined,
    claimer_uids: shares.map(({ uid }) => uid),
    greeting: packet.greeting,
    cover: packet.cover,
    claims: shares.map((share) => ({ ...share, ...people.find(({ uid }) => uid === share.uid) })),
  };
}
