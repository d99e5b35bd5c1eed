/*
 * Moves money between two users, either as a transfer in their chat or at once by a code. A
 * transfer leaves the sender's wallet when it is sent and then waits as a pending row, until the
 * receiver takes it, gives it back or lets a day pass. All three endings go through settle, which
 * books the money and updates the chat message. Payment by code books both sides together and
 * leaves no row in transfers. Reading and answering run the expiry first, besides the tick.
 */
import { randomUUID } from 'node:crypto';
import { privateId } from '../chats/members';
import { deliver, findMessage, messageJson, storeMessage } from '../chats/messages';
import { checkMaySend, storeSent } from '../chats/sending';
import { findPerson, nameOf } from '../friends/people';
import { intIn, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { balanceOf, move, takePayment } from './accounts';
import { amountIn, changeContent, dayMs, pushUpdate } from './moneyMessages';

/**
 * A row of transfers. While it is pending, its amount is in neither wallet. Both times are in
 * milliseconds, and updated_at equals created_at until the transfer is settled.
 */
interface Transfer {
  id: string;
  from_uid: number;
  to_uid: number;
  amount_fen: number;
  note: string;
  status: 'pending' | 'received' | 'refunded' | 'expired';
  message_seq: number;
  created_at: number;
  updated_at: number;
}

/**
 * Holds for a transfer and for a payment by code alike: 2,000,000 fen are 20,000 yuan.
 */
const mostFen = 2_000_000;

/** Money from one to another: through the chat, where it waits to be taken, or at once by a code. */
export const transfers: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS transfers (
      id TEXT PRIMARY KEY,
      from_uid INTEGER NOT NULL,
      to_uid INTEGER NOT NULL,
      amount_fen INTEGER NOT NULL,
      note TEXT NOT NULL,
      status TEXT NOT NULL DEFAULT 'pending',
      message_seq INTEGER NOT NULL,
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL
    );
    CREATE INDEX IF NOT EXISTS transfers_by_end ON transfers(status, created_at);`,
  operations: {
    'POST /api/im/wallet/transfer/send': send,
    'GET /api/im/wallet/transfer/detail': ({ service, uid, input }) => {
      // Settles what is overdue first, so the answer doesn't show a transfer as pending after its
      // day.
      expireTransfers(service);
      const { id, status, amount_fen, note, created_at, updated_at } = transferIn(service, uid, input);
      return {
        transfer_id: id,
        status,
        amount_fen,
        note,
        created_at: new Date(created_at).toISOString(),
        updated_at: new Date(updated_at).toISOString(),
      };
    },
    'POST /api/im/wallet/transfer/receive': (call) => answer(call, 'received'),
    'POST /api/im/wallet/transfer/refund': (call) => answer(call, 'refunded'),
    'POST /api/im/wallet/qr_pay': payByCode,
  },
  tick: expireTransfers,
};

async function send(call: Call): Promise<JsonMap> {
  const { service, uid, input } = call;
  const peerUid = intIn(input, 'peer_uid');
  const amountFen = amountIn(input, mostFen, '单笔转账金额应在 0.01～20000 元');
  const note = noteIn(input);
  if (peerUid < 1) throw new Refusal('参数错误');
  if (peerUid === uid) throw new Refusal('不能给自己转账');

  const { id, isNew } = await takePayment(call, { kind: 'transfer', amountFen, to: peerUid }, () => {
    const conversationId = privateId(uid, peerUid);
    // Checked before the money moves. A payment by code has no such check, as it writes nothing to
    // the chat.
    checkMaySend(service, uid, conversationId);
    const transferId = randomUUID();
    move(service, {
      uid,
      deltaFen: -amountFen,
      bizType: 'transfer_send',
      bizId: transferId,
      title: `转账-转给${nameOf(service, peerUid)}`,
      remark: note,
      peerUid,
    });
    // The message comes before the row, which has to hold its seq.
    const message = storeSent(service, {
      conversationId,
      fromUid: uid,
      type: 'transfer',
      content: { transfer_id: transferId, amount: amountFen, note, status: 'pending' },
    });
    // The same moment goes into both columns, and the day until expiry counts from it.
    const now = service.now();
    service.db.run(
      `INSERT INTO transfers (id, from_uid, to_uid, amount_fen, note, message_seq, created_at, updated_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      [transferId, uid, peerUid, amountFen, note, message.seq, now, now],
    );
    return transferId;
  });
  // The id is the one returned by the callback, or for a repeated request that of the first
  // transfer. A repeat therefore gets the message with its present status, and nothing is
  // delivered twice.
  const { message_seq } = row<Transfer>(service.db, 'SELECT * FROM transfers WHERE id = ?', [id])!;
  const message = findMessage(service, String(message_seq));
  if (isNew && message) deliver(service, message);
  return {
    message: message && messageJson(message),
    balance_fen: balanceOf(service, uid),
    is_repeated: !isNew,
  };
}

function noteIn(input: JsonMap): string {
  const note = textIn(input, 'note').trim();
  // Spreading counts code points, so an emoji that has a length of 2 counts as one character.
  // Spaces at the ends are gone by then.
  if ([...note].length > 20) throw new Refusal('转账说明不能超过 20 个字');
  return note;
}

/** The receiver takes the money or gives it back. */
function answer({ service, uid, input }: Call, status: 'received' | 'refunded'): JsonMap {
  expireTransfers(service);
  const transfer = transferIn(service, uid, input);
  // The sender can find the transfer too, but gets 403 here; a stranger has already got 404.
  if (transfer.to_uid !== uid) throw new Refusal('仅收款方可操作', 403);
  if (transfer.status === 'expired') throw new Refusal('转账已过期');
  // Nothing from this check to the end of the transaction awaits, so no other request of this
  // process can settle the transfer in between.
  if (transfer.status !== 'pending') throw new Refusal('转账已处理');
  // The money, the new status and the notice in the chat are stored together. Only after that do
  // the pushes go out.
  const { update, tip } = service.transaction(() => ({
    update: settle(service, transfer, status),
    tip: storeMessage(service, {
      conversationId: privateId(transfer.from_uid, transfer.to_uid),
      fromUid: uid,
      type: 'system',
      content: {
        event: `transfer_${status}`,
        text: status === 'refunded' ? '转账已退还' : '',
        from_uid: transfer.from_uid,
        to_uid: transfer.to_uid,
        amount_fen: transfer.amount_fen,
        transfer_id: transfer.id,
        ref_msg_id: String(transfer.message_seq),
      },
    }),
  }));
  pushUpdate(service, update);
  deliver(service, tip);
  return { status, balance_fen: balanceOf(service, uid) };
}

/** Ends a transfer that waits: the money goes to the receiver or back to the sender. */
function settle(service: Service, transfer: Transfer, status: 'received' | 'refunded' | 'expired') {
  const isReceived = status === 'received';
  // Refunded and expired both lead back to the sender. If user 1 sent 800 fen to user 2,
  // "received" books 800 to user 2 with 1 as the peer, and the other two book 800 to user 1 with 2
  // as the peer.
  const [uid, peerUid] = isReceived
    ? [transfer.to_uid, transfer.from_uid]
    : [transfer.from_uid, transfer.to_uid];
  // The amount is added in each case, because sending has already taken it from the sender.
  move(service, {
    uid,
    deltaFen: transfer.amount_fen,
    bizType: isReceived ? 'transfer_receive' : 'transfer_refund',
    bizId: transfer.id,
    title: isReceived ? `转账-来自${nameOf(service, peerUid)}` : '转账退款',
    remark: transfer.note,
    peerUid,
  });
  // The callers settle only what is pending, so this change is what keeps the money from being
  // paid out twice.
  service.db.run('UPDATE transfers SET status = ?, updated_at = ? WHERE id = ?', [
    status,
    service.now(),
    transfer.id,
  ]);
  return changeContent(service, transfer.message_seq, { status });
}

function expireTransfers(service: Service): void {
  // A transfer is due once it is exactly a day old.
  const due = rows<Transfer>(
    service.db,
    "SELECT * FROM transfers WHERE status = 'pending' AND created_at <= ?",
    [service.now() - dayMs],
  );
  // With a transaction for each transfer, those already settled stand even if a later one fails.
  for (const transfer of due) {
    pushUpdate(
      service,
      service.transaction(() => settle(service, transfer, 'expired')),
    );
  }
}

function transferIn(service: Service, uid: number, input: JsonMap): Transfer {
  // The user is part of the query, so a transfer between others looks the same as one that doesn't
  // exist.
  const transfer = row<Transfer>(
    service.db,
    'SELECT * FROM transfers WHERE id = ? AND ? IN (from_uid, to_uid)',
    [textIn(input, 'transfer_id').trim(), uid],
  );
  if (!transfer) throw new Refusal('转账不存在', 404);
  return transfer;
}

/**
 * The receiver has nothing to accept: when the payment is made, the money is in the other wallet.
 */
async function payByCode(call: Call): Promise<JsonMap> {
  const { service, uid, input } = call;
  const toUid = intIn(input, 'to_uid');
  const amountFen = amountIn(input, mostFen, '单笔付款金额应在 0.01～20000 元');
  const note = noteIn(input);
  if (toUid === uid) throw new Refusal('不能向自己付款');
  const { isNew } = await takePayment(call, { kind: 'qr_pay', amountFen, to: toUid }, () => {
    findPerson(service, toUid);
    const bizId = randomUUID();
    const payer = {
      uid,
      deltaFen: -amountFen,
      peerUid: toUid,
      title: `扫码付款-给${nameOf(service, toUid)}`,
    };
    const payee = {
      uid: toUid,
      deltaFen: amountFen,
      peerUid: uid,
      title: `二维码收款-来自${nameOf(service, uid)}`,
    };
    // Both entries carry the same bizId, and their amounts cancel out: 900 fen less for the payer,
    // 900 more for the payee. If one were booked without the other, the sum of all wallets would
    // change.
    move(service, { ...payer, bizType: 'qr_pay', bizId, remark: note });
    move(service, { ...payee, bizType: 'qr_receive', bizId, remark: note });
    return bizId;
  });
  // A repeated request gets the payer's balance as it is now, not as it was after the payment.
  return { balance_fen: balanceOf(service, uid), is_repeated: !isNew };
}
