import { listIn, textIn, wordsOf } from '../input';
import { row, rows } from '../query';
import { type Call, type JsonMap, Refusal, type Service } from '../Service';
import { refuseMinors } from '../security/minorMode';
import { checkPayment } from './payPassword';

/**
 * What everybody has, and every fen that came or went. A balance is always the sum of its owner's ledger. Of a payment
 * that a client names, `payments` remembers what it asked for and what came of it; without an id it was refused.
 */
export const moneySchema = `
  CREATE TABLE IF NOT EXISTS wallets (
    uid INTEGER PRIMARY KEY,
    balance_fen INTEGER NOT NULL DEFAULT 0 CHECK (balance_fen >= 0),
    password_free INTEGER NOT NULL DEFAULT 0,
    show_ledger INTEGER NOT NULL DEFAULT 1
  );
  CREATE TABLE IF NOT EXISTS ledger (
    ledger_id INTEGER PRIMARY KEY AUTOINCREMENT,
    uid INTEGER NOT NULL,
    biz_type TEXT NOT NULL,
    biz_id TEXT NOT NULL,
    delta_fen INTEGER NOT NULL,
    balance_after INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    title TEXT NOT NULL,
    remark TEXT NOT NULL DEFAULT '',
    peer_uid INTEGER NOT NULL DEFAULT 0,
    group_id TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS ledger_by_user ON ledger(uid, ledger_id);
  CREATE INDEX IF NOT EXISTS ledger_by_business ON ledger(biz_id);
  CREATE TABLE IF NOT EXISTS payments (
    uid INTEGER NOT NULL,
    request_id TEXT NOT NULL,
    payment TEXT NOT NULL,
    biz_id TEXT NOT NULL,
    PRIMARY KEY (uid, request_id)
  ) WITHOUT ROWID;`;

/** By its first word clients choose an icon and sort the bill. */
type BizType =
  | 'recharge'
  | 'withdraw'
  | 'withdraw_refund'
  | `red_packet_${'send' | 'claim' | 'refund'}`
  | `transfer_${'send' | 'receive' | 'refund'}`
  | 'qr_pay'
  | 'qr_receive'
  | 'vip'
  | 'invite_reward';

/** How long banks take for a withdrawal. */
export const payoutMs = 2 * 3600_000;

interface Movement {
  uid: number;
  /** Below 0 when the money leaves. */
  deltaFen: number;
  bizType: BizType;
  bizId: string;
  title: string;
  remark?: string;
  peerUid?: number;
  groupId?: string;
}

/** The one way in which a balance changes. It belongs in the transaction that says where the money goes. */
export function move(service: Service, movement: Movement): number {
  const { uid, deltaFen, bizType, bizId, title, remark = '', peerUid = 0, groupId = '' } = movement;
  if (!service.db.inTransaction) throw new Error('Money moves in transactions only');
  service.db.run('INSERT OR IGNORE INTO wallets (uid) VALUES (?)', [uid]);
  const wallet = row<{ balance_fen: number }>(
    service.db,
    'UPDATE wallets SET balance_fen = balance_fen + ? WHERE uid = ? AND balance_fen + ? >= 0 RETURNING balance_fen',
    [deltaFen, uid, deltaFen],
  );
  if (!wallet) throw new Refusal('零钱余额不足');
  service.db.run(
    `INSERT INTO ledger (uid, biz_type, biz_id, delta_fen, balance_after, created_at, title, remark, peer_uid, group_id)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [uid, bizType, bizId, deltaFen, wallet.balance_fen, service.now(), title, remark, peerUid, groupId],
  );
  return wallet.balance_fen;
}

export function balanceOf(service: Service, uid: number): number {
  const wallet = row<{ balance_fen: number }>(service.db, 'SELECT balance_fen FROM wallets WHERE uid = ?', [
    uid,
  ]);
  return wallet?.balance_fen ?? 0;
}

interface Order {
  kind: string;
  amountFen: number;
  /** Who or what is paid. */
  to: string | number;
}

/**
 * Takes a payment of the caller: asks for the pay password, then runs `pay`, which gives the payment's id. A client that
 * lost the answer asks again under the same "request_id" and gets the payment that it has made, whatever speaks against
 * another one now. So all that may change with time is checked in `pay`.
 */
export async function takePayment(
  call: Call,
  order: Order,
  pay: () => string,
): Promise<{ id: string; isNew: boolean }> {
  const { service, uid, input } = call;
  const requestId = textIn(input, 'request_id', 100);
  const asked = JSON.stringify([order.kind, order.amountFen, order.to]);
  const keep = (id: string) => {
    if (requestId) service.db.run('INSERT INTO payments VALUES (?, ?, ?, ?)', [uid, requestId, asked, id]);
  };
  const findEarlier = () => {
    const earlier = row<{ payment: string; biz_id: string }>(
      service.db,
      'SELECT payment, biz_id FROM payments WHERE uid = ? AND request_id = ?',
      [uid, requestId],
    );
    if (earlier && earlier.payment !== asked) throw new Refusal('参数错误');
    if (earlier?.biz_id === '') throw new Refusal('订单已关闭，请重新支付');
    return earlier && { id: earlier.biz_id, isNew: false };
  };

  const earlier = findEarlier();
  if (earlier) return earlier;
  try {
    refuseMinors(service, uid);
    await checkPayment(call, order.amountFen);
    return service.transaction(() => {
      const rival = findEarlier();
      if (rival) return rival;
      const id = pay();
      keep(id);
      return { id, isNew: true };
    });
  } catch (error) {
    const rival = findEarlier();
    if (rival) return rival;
    // Whoever is refused orders anew, and then a copy of this request that was held up on its way must not pay too.
    if (error instanceof Refusal) keep('');
    throw error;
  }
}

/** What became of the payments that the caller has named so. One that is unknown may still be on its way. */
export function statusOfPayments({ service, uid, input }: Call): JsonMap {
  const ids = listIn(input, 'request_ids').map(wordsOf);
  const known = rows<{ request_id: string; biz_id: string }>(
    service.db,
    'SELECT request_id, biz_id FROM payments WHERE uid = ? AND request_id IN (SELECT value FROM json_each(?))',
    [uid, JSON.stringify(ids)],
  );
  return Object.fromEntries([
    ...ids.map((id) => [id, 'unknown']),
    ...known.map(({ request_id, biz_id }) => [request_id, biz_id ? 'paid' : 'refused']),
  ]);
}

interface Entry {
  ledger_id: number;
  biz_type: BizType;
  remark: string;
  created_at: number;
  peer_uid: number;
  peer_name: string | null;
  peer_avatar: string | null;
  transfer_status: string | null;
  answered_at: number | null;
  /** When the money that has come in was sent. */
  sent_at: number | null;
}

/** Newest first. */
export function ledgerOf(service: Service, uid: number, limit: number): JsonMap[] {
  return rows<Entry>(
    service.db,
    `SELECT l.*, coalesce(nullif(u.nickname, ''), u.username) AS peer_name, u.avatar AS peer_avatar,
       t.status AS transfer_status, t.updated_at AS answered_at,
       (SELECT s.created_at FROM ledger s WHERE s.biz_id = l.biz_id AND s.ledger_id < l.ledger_id
         AND s.biz_type IN ('transfer_send', 'red_packet_send')) AS sent_at
     FROM ledger l LEFT JOIN users u ON u.id = l.peer_uid
     LEFT JOIN transfers t ON t.id = l.biz_id AND l.biz_type = 'transfer_send' WHERE l.uid = ? ORDER BY l.ledger_id DESC LIMIT ?`,
    [uid, limit],
  ).map(({ peer_name, peer_avatar, transfer_status, answered_at, sent_at, ...entry }) => {
    const peer = { name: peer_name ?? '', avatar: peer_avatar ?? '' };
    return {
      ...entry,
      created_at: localTime(entry.created_at),
      note: entry.remark,
      icon: /^(red_packet|transfer|recharge|withdraw)/.exec(entry.biz_type)?.[0] ?? 'transfer',
      peer_name: peer.name,
      peer_avatar: peer.avatar,
      counterparty_uid: entry.peer_uid,
      counterparty_name: peer.name,
      counterparty_avatar: peer.avatar,
      ...(transfer_status === 'received' && answered_at && { receive_time: localTime(answered_at) }),
      ...(sent_at && { transfer_time: localTime(sent_at), receive_time: localTime(entry.created_at) }),
      status_text: transfer_status
        ? transferTexts[transfer_status]
        : statusText(entry.biz_type, service.now() - entry.created_at),
    };
  });
}

const transferTexts: Record<string, string> = {
  pending: '待对方收款',
  received: '对方已收钱',
  refunded: '已退还',
  expired: '已过期退还',
};

/** Bills are read by the clock of the country. */
function localTime(ms: number): string {
  return new Date(ms + 8 * 3600_000).toISOString().replace('Z', '+08:00');
}

function statusText(bizType: BizType, ageMs: number): string {
  if (bizType.endsWith('_refund')) return '已退款';
  if (bizType === 'withdraw') return ageMs < payoutMs ? '银行处理中' : '提现成功';
  return /_(claim|receive|reward)$|^recharge$/.test(bizType) ? '已存入零钱' : '支付成功';
}
