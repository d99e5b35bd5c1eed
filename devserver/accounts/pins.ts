import { row } from '../query';
import { Refusal, type Service } from '../Service';
import { isPassword } from './passwords';

/** Few digits are soon tried through, so a few misses end the trying for a while. */
const mostMisses = 5;
const lockMs = 3600_000;

/** The columns of a table that holds one PIN for each user. */
export const pinColumns = `
      uid INTEGER PRIMARY KEY,
      hash TEXT NOT NULL,
      misses INTEGER NOT NULL DEFAULT 0,
      locked_until INTEGER NOT NULL DEFAULT 0`;

interface Pins {
  table: string;
  /** What is told to those who have none, and to those who miss. */
  unset: string;
  wrong: string;
}

/** The last check of each user. Checks wait for each other, or many at once would count as one miss. */
const checks = new Map<string, Promise<void>>();

export function checkPin(service: Service, pins: Pins, uid: number, pin: string): Promise<void> {
  const key = `${pins.table}-${uid}`;
  const check = (checks.get(key) ?? Promise.resolve())
    .catch(() => {})
    .then(() => checkOne(service, pins, uid, pin));
  checks.set(key, check);
  const forget = () => void (checks.get(key) === check && checks.delete(key));
  check.then(forget, forget);
  return check;
}

async function checkOne(
  service: Service,
  { table, unset, wrong }: Pins,
  uid: number,
  pin: string,
): Promise<void> {
  const stored = row<{ hash: string; misses: number; locked_until: number }>(
    service.db,
    `SELECT hash, misses, locked_until FROM ${table} WHERE uid = ?`,
    [uid],
  );
  if (!stored) throw new Refusal(unset);
  // Clients take a refusal that names the password for a wrong one.
  const minutes = Math.ceil((stored.locked_until - service.now()) / 60_000);
  if (minutes > 0) throw new Refusal(`错误次数过多，请 ${minutes} 分钟后再试`);
  const isRight = await isPassword(pin, stored.hash);
  const misses = isRight ? 0 : stored.misses + 1;
  const isLocked = misses >= mostMisses;
  service.db.run(`UPDATE ${table} SET misses = ?, locked_until = ? WHERE uid = ? AND hash = ?`, [
    isLocked ? 0 : misses,
    isLocked ? service.now() + lockMs : 0,
    uid,
    stored.hash,
  ]);
  if (!isRight) throw new Refusal(wrong);
}
