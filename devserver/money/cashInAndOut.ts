/*
 * Brings money into wallets through recharges and lets it out through withdrawals to bank cards. A
 * recharge first becomes an unpaid order, and its amount is credited when receivePayment hears of
 * it. A withdrawal is debited at once within takePayment, and its progress is later worked out
 * from its age. Both kinds of order are looked up by number and owner together, so nobody can read
 * another's.
 */
import { randomInt } from 'node:crypto';
import { textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { refuseMinors } from '../security/minorMode';
import { balanceOf, move, payoutMs, takePayment } from './accounts';
import { cardsOf } from './bankCards';
import { checkVerified } from './identity';
import { amountIn } from './moneyMessages';
import { checkPayment } from './payPassword';

/**
 * In fen, so 50000 yuan, the upper bound for one recharge as for one withdrawal.
 */
const mostFen = 5_000_000;
const feePercent = 3;

interface Recharge {
  order_sn: string;
  uid: number;
  amount_fen: number;
  is_paid: number;
}

/**
 * No status is stored: withdrawalJson derives it from created_at, so no job has to finish a
 * withdrawal.
 */
interface Withdrawal {
  order_sn: string;
  uid: number;
  card_id: number;
  amount_fen: number;
  fee_fen: number;
  created_at: number;
}

/** The two ways between the wallets and the world outside, which here is a test control and a clock. */
export const cashInAndOut: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS recharges (
      order_sn TEXT PRIMARY KEY,
      uid INTEGER NOT NULL,
      amount_fen INTEGER NOT NULL,
      is_paid INTEGER NOT NULL DEFAULT 0
    );
    CREATE TABLE IF NOT EXISTS withdrawals (
      order_sn TEXT PRIMARY KEY,
      uid INTEGER NOT NULL,
      card_id INTEGER NOT NULL,
      amount_fen INTEGER NOT NULL,
      fee_fen INTEGER NOT NULL,
      created_at INTEGER NOT NULL
    );`,
  operations: {
    'POST /api/im/wallet/recharge': async (call) => {
      const { service, uid, input } = call;
      const amountFen = amountIn(input, mostFen, '请输入 0.01～50000 元');
      if (textIn(input, 'pay_channel') !== 'alipay') throw new Refusal('暂不支持该充值方式');
      refuseMinors(service, uid);
      await checkPayment(call, amountFen);
      // Nothing is credited yet. The order waits with is_paid at 0 until receivePayment is called
      // with its number.
      const order_sn = newOrderSn(service, 'R');
      service.db.run('INSERT INTO recharges (order_sn, uid, amount_fen) VALUES (?, ?, ?)', [
        order_sn,
        uid,
        amountFen,
      ]);
      return { order_sn, qr_code: `recharge:${order_sn}` };
    },
    'GET /api/im/wallet/recharge/status': ({ service, uid, input }) => {
      const order = row<Recharge>(service.db, 'SELECT * FROM recharges WHERE order_sn = ? AND uid = ?', [
        textIn(input, 'order_sn'),
        uid,
      ]);
      if (!order) throw new Refusal('订单不存在', 404);
      return { pay_status: order.is_paid ? 'paid' : 'pending', balance_fen: balanceOf(service, uid) };
    },
    'POST /api/im/wallet/withdraw': withdraw,
    'GET /api/im/wallet/withdraw/status': ({ service, uid, input }) =>
      withdrawalJson(service, uid, textIn(input, 'order_sn')),
  },
};

/** The payment of a recharge has come in. However often that is told, the money arrives once. */
export function receivePayment(service: Service, orderSn: string): void {
  // The check, the mark and the credit belong in one transaction. Apart, two notices could both
  // see is_paid at 0, or an order could be marked without its money having moved.
  service.transaction(() => {
    const order = row<Recharge>(service.db, 'SELECT * FROM recharges WHERE order_sn = ?', [orderSn]);
    if (!order) throw new Error('no such order');
    if (order.is_paid) return;
    service.db.run('UPDATE recharges SET is_paid = 1 WHERE order_sn = ?', [orderSn]);
    const { uid, amount_fen } = order;
    move(service, { uid, deltaFen: amount_fen, bizType: 'recharge', bizId: orderSn, title: '零钱充值' });
  });
}

async function withdraw(call: Call): Promise<JsonMap> {
  const { service, uid, input } = call;
  const amountFen = amountIn(input, mostFen, '单笔提现金额应在 0.01～50000 元');
  const cardId = textIn(input, 'card_id');
  // The callback holds everything that makes a new withdrawal, and the order number it returns
  // comes back as id. For a request that is repeated, id names the earlier order and isNew is
  // false.
  const { id, isNew } = await takePayment(call, { kind: 'withdraw', amountFen, to: cardId }, () => {
    checkVerified(service, uid);
    const cards = cardsOf(service, uid);
    // An empty card_id means the first card in the list. Ids are compared as text, since that is
    // how the input gives them.
    const card = cardId ? cards.find((one) => String(one.id) === cardId) : cards[0];
    if (!card) throw new Refusal(cardId ? '银行卡不存在' : '请先添加银行卡');
    const orderSn = newOrderSn(service, 'W');
    const bank = `${card.bank_name}(${card.last4})`;
    move(service, {
      uid,
      deltaFen: -amountFen,
      bizType: 'withdraw',
      bizId: orderSn,
      title: `零钱提现-到${bank}`,
    });
    // Adding 50 before the division rounds to the nearest fen, halves upwards: 50 fen give (150 +
    // 50) / 100 = 2, while 1 fen gives 53 / 100, so 0.
    const feeFen = Math.floor((amountFen * feePercent + 50) / 100);
    // The values go in by position and must keep the order of the columns in the schema.
    service.db.run('INSERT INTO withdrawals VALUES (?, ?, ?, ?, ?, ?)', [
      orderSn,
      uid,
      card.id,
      amountFen,
      feeFen,
      service.now(),
    ]);
    return orderSn;
  });
  // Read back from the table, so a repeated request shows the stored amount and fee, with the
  // status and balance of this moment.
  return { ...withdrawalJson(service, uid, id), is_repeated: !isNew };
}

function withdrawalJson(service: Service, uid: number, orderSn: string): JsonMap {
  const order = row<Withdrawal>(service.db, 'SELECT * FROM withdrawals WHERE order_sn = ? AND uid = ?', [
    orderSn,
    uid,
  ]);
  if (!order) throw new Refusal('订单不存在', 404);
  const { amount_fen, fee_fen, created_at } = order;
  const isDone = service.now() - created_at >= payoutMs;
  const text = isDone ? '提现已到账' : '银行处理中，预计2小时内到账';
  return {
    order_sn: orderSn,
    withdraw_status: isDone ? 'success' : 'processing',
    message: text,
    status_text: text,
    amount_fen,
    fee_fen,
    arrival_fen: amount_fen - fee_fen,
    balance_fen: balanceOf(service, uid),
  };
}

/** The time to the second, and digits of chance: as much as people can read. */
function newOrderSn(service: Service, kind: string): string {
  // Drops the separators and the century, and keeps twelve digits: 2031-05-06T07:08:09 becomes
  // 310506070809.
  const time = service.timestamp().replace(/\D/g, '').slice(2, 14);
  // The upper bound is excluded, so this is a seven-digit number that never starts with 0. As
  // order_sn is a primary key, a number drawn twice fails on insert and cannot overwrite an order.
  return `${kind}${time}${randomInt(10 ** 6, 10 ** 7)}`;
}
