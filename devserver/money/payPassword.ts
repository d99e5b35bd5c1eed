import { hashPassword, isPassword } from '../accounts/passwords';
import { confirmSignIn, spendConfirmation } from '../accounts/signIns';
import { textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

/** Six digits are soon tried through, so a few misses end the trying for a while. */
const mostMisses = 5;
const lockMs = 3600_000;
/** Up to this amount those who chose so pay without the password. */
const mostFreeFen = 20_000;

/** "123456", hashed once for the sample accounts. */
const sampleHash =
  '857c8d5291e46a9a9207e3f2f0e29319:49870f30ece47e863227fdb43fedfc010ce1031f8519fd479e023e32804ee0a9';

export const payPassword: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS pay_passwords (
      uid INTEGER PRIMARY KEY,
      hash TEXT NOT NULL,
      misses INTEGER NOT NULL DEFAULT 0,
      locked_until INTEGER NOT NULL DEFAULT 0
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
      const { changes } = service.db.run('INSERT OR IGNORE INTO pay_passwords (uid, hash) VALUES (?, ?)', [
        uid,
        hash,
      ]);
      if (changes === 0) throw new Refusal('已设置过支付密码，请在支付设置中修改');
      return statusOf(service, uid);
    },
    // The old password, or that of the account, has to have been given just before.
    'POST /api/im/wallet/pay_password/reset': async ({ service, uid, token, input }) => {
      const hash = await hashPassword(newPinIn(input));
      if (!spendConfirmation(service, token)) throw new Refusal('请先验证身份');
      service.db.run('INSERT OR REPLACE INTO pay_passwords (uid, hash) VALUES (?, ?)', [uid, hash]);
      return statusOf(service, uid);
    },
    'POST /api/im/wallet/pay_password/verify': async ({ service, uid, token, input }) => {
      await checkPin(service, uid, textIn(input, 'password'));
      confirmSignIn(service, token);
    },
  },
};

/** Whether the caller may pay this amount with the "pay_password" of the request. */
export async function checkPayment({ service, uid, input }: Call, amountFen: number): Promise<void> {
  const pin = textIn(input, 'pay_password');
  if (pin) return checkPin(service, uid, pin);
  const wallet = row<{ password_free: number }>(
    service.db,
    'SELECT password_free FROM wallets WHERE uid = ?',
    [uid],
  );
  if (!wallet?.password_free || amountFen < 1 || amountFen > mostFreeFen) {
    throw new Refusal('请输入支付密码');
  }
}

function newPinIn(input: JsonMap): string {
  const pin = textIn(input, 'password');
  if (!/^\d{6}$/.test(pin)) throw new Refusal('支付密码须为 6 位数字');
  return pin;
}

function statusOf(service: Service, uid: number): JsonMap {
  const has_password = row(service.db, 'SELECT 1 FROM pay_passwords WHERE uid = ?', [uid]) !== undefined;
  return { has_password, fingerprint_enabled: false };
}

/** The last check of each user. Checks wait for each other, or many at once would count as one miss. */
const checks = new Map<number, Promise<void>>();

function checkPin(service: Service, uid: number, pin: string): Promise<void> {
  const check = (checks.get(uid) ?? Promise.resolve())
    .catch(() => {})
    .then(() => checkOne(service, uid, pin));
  checks.set(uid, check);
  const forget = () => void (checks.get(uid) === check && checks.delete(uid));
  check.then(forget, forget);
  return check;
}

async function checkOne(service: Service, uid: number, pin: string): Promise<void> {
  const stored = row<{ hash: string; misses: number; locked_until: number }>(
    service.db,
    'SELECT hash, misses, locked_until FROM pay_passwords WHERE uid = ?',
    [uid],
  );
  if (!stored) throw new Refusal('请先设置支付密码');
  // Clients take a refusal that names the password for a wrong one.
  const minutes = Math.ceil((stored.locked_until - service.now()) / 60_000);
  if (minutes > 0) throw new Refusal(`错误次数过多，请 ${minutes} 分钟后再试`);
  const isRight = await isPassword(pin, stored.hash);
  const misses = isRight ? 0 : stored.misses + 1;
  const isLocked = misses >= mostMisses;
  service.db.run('UPDATE pay_passwords SET misses = ?, locked_until = ? WHERE uid = ? AND hash = ?', [
    isLocked ? 0 : misses,
    isLocked ? service.now() + lockMs : 0,
    uid,
    stored.hash,
  ]);
  if (!isRight) throw new Refusal('支付密码错误');
}
