/*
 * Keeps a payment password for each user and decides whether a payment may go ahead. Its requests
 * set, reset and verify the password, while checkPayment is for code that is about to take money
 * and knows the amount. Both sides work on the table pay_passwords. Verifying leaves a
 * confirmation behind, and resetting spends one, so the two calls come in that order.
 */
import { hashPassword } from '../accounts/passwords';
import { checkPin, pinColumns } from '../accounts/pins';
import { confirm, spendConfirmation } from '../accounts/signIns';
import { textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

/** Up to this amount those who chose so pay without the password. */
const mostFreeFen = 20_000;

const payPins = { table: 'pay_passwords', unset: '请先设置支付密码', wrong: '支付密码错误' };

/** "123456", hashed once for the sample accounts. */
const sampleHash =
  '857c8d5291e46a9a9207e3f2f0e29319:49870f30ece47e863227fdb43fedfc010ce1031f8519fd479e023e32804ee0a9';

export const payPassword: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS pay_passwords (${pinColumns}
    );`,
  seed: ({ db }) => {
    for (let uid = 1; uid <= 10; uid++) {
      db.run('INSERT INTO pay_passwords (uid, hash) VALUES (?, ?)', [uid, sampleHash]);
    }
  },
  operations: {
    'GET /api/im/wallet/pay_password/status': ({ service, uid }) => statusOf(service, uid),
    'POST /api/im/wallet/pay_password/set': async ({ service, uid, input }) => {
      const hash = await hashPassword(newPinIn(input));
      // The insert itself tells whether a password was there. Of two requests that hash at the
      // same time, the later one changes no row and is refused, so neither can overwrite the
      // other.
      const { changes } = service.db.run('INSERT OR IGNORE INTO pay_passwords (uid, hash) VALUES (?, ?)', [
        uid,
        hash,
      ]);
      if (changes === 0) throw new Refusal('已设置过支付密码，请在支付设置中修改');
      return statusOf(service, uid);
    },
    // The old password, or that of the account, has to have been given just before.
    'POST /api/im/wallet/pay_password/reset': async (call) => {
      const { service, uid, input } = call;
      // The new password is checked and hashed before the confirmation is spent, so a malformed
      // one doesn't use the confirmation up.
      const hash = await hashPassword(newPinIn(input));
      if (!spendConfirmation(call, 'pay_password', ['pay', 'login'])) throw new Refusal('请先验证身份');
      service.db.run('INSERT OR REPLACE INTO pay_passwords (uid, hash) VALUES (?, ?)', [uid, hash]);
      return statusOf(service, uid);
    },
    'POST /api/im/wallet/pay_password/verify': async (call) => {
      const { service, uid, input } = call;
      await checkPin(service, payPins, uid, textIn(input, 'password'));
      confirm(call, 'pay');
    },
  },
};

/** Whether the caller may pay this amount with the "pay_password" of the request. */
export async function checkPayment({ service, uid, input }: Call, amountFen: number): Promise<void> {
  const pin = textIn(input, 'pay_password');
  // A password that is given gets checked even for a small amount.
  if (pin || !hasPassword(service, uid)) return checkPin(service, payPins, uid, pin);
  const wallet = row<{ password_free: number }>(
    service.db,
    'SELECT password_free FROM wallets WHERE uid = ?',
    [uid],
  );
  // Without a wallet row nothing is free. An amount of 20,000 fen still passes, 20,001 does not.
  if (!wallet?.password_free || amountFen < 1 || amountFen > mostFreeFen) {
    throw new Refusal('请输入支付密码');
  }
}

function newPinIn(input: JsonMap): string {
  const pin = textIn(input, 'password');
  // Leading zeros count, since the password stays a string.
  if (!/^\d{6}$/.test(pin)) throw new Refusal('支付密码须为 6 位数字');
  return pin;
}

function statusOf(service: Service, uid: number): JsonMap {
  return { has_password: hasPassword(service, uid), fingerprint_enabled: false };
}

function hasPassword(service: Service, uid: number): boolean {
  return row(service.db, 'SELECT 1 FROM pay_passwords WHERE uid = ?', [uid]) !== undefined;
}
