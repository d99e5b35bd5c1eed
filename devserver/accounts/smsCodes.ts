/*
 * Issues, checks and spends six-digit codes for a purpose and a mobile number. One table holds the
 * current code of each pair as a hash, the other logs sendings to limit them. A caller checks a
 * code first and spends it separately, once what it was for has succeeded.
 */
import { randomInt } from 'node:crypto';
import { row } from '../query';
import { Refusal, type Service } from '../Service';
import { hashSecret } from './signIns';

export const smsCodesSchema = `
  CREATE TABLE IF NOT EXISTS sms_codes (
    purpose TEXT NOT NULL,
    mobile TEXT NOT NULL,
    code_hash TEXT NOT NULL,
    expires_at INTEGER NOT NULL,
    attempts_left INTEGER NOT NULL,
    PRIMARY KEY (purpose, mobile)
  );
  CREATE TABLE IF NOT EXISTS sms_sent (mobile TEXT NOT NULL, at INTEGER NOT NULL);
  CREATE INDEX IF NOT EXISTS sms_sent_by_mobile ON sms_sent(mobile);`;

const minute = 60_000;
/**
 * Only reported to the client; what is enforced here is sendLimit.
 */
const resendIntervalSeconds = 60;
const lifetimeMs = 5 * minute;
const attempts = 5;
/** Not one code a minute: whoever corrects the profile while registering gets a new code at once. */
const sendLimit = { count: 5, windowMs: 10 * minute };

export function checkMobile(mobile: string): string {
  if (!/^1[3-9]\d{9}$/.test(mobile)) throw new Refusal('请输入正确的手机号');
  return mobile;
}

/** Makes the only code that now counts for this purpose and number. Here no phone receives it. */
export function sendCode(service: Service, purpose: string, mobile: string) {
  const { db } = service;
  const now = service.now();
  // The upper bound is exclusive, giving 0 to 999999, and padding keeps six digits: 42 becomes
  // 000042.
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  service.transaction(() => {
    // Once the old entries are gone, the count below covers just the last 10 minutes. It takes all
    // purposes together, and the sixth sending in that time is refused.
    db.run('DELETE FROM sms_sent WHERE at <= ?', [now - sendLimit.windowMs]);
    const sent = row<{ count: number }>(db, 'SELECT count(*) AS count FROM sms_sent WHERE mobile = ?', [
      mobile,
    ]);
    if (sent!.count >= sendLimit.count) throw new Refusal('验证码发送过于频繁，请稍后再试');
    db.run('INSERT INTO sms_sent VALUES (?, ?)', [mobile, now]);
    // Replacing the row voids the earlier code and restores all 5 attempts.
    db.run('INSERT OR REPLACE INTO sms_codes VALUES (?, ?, ?, ?, ?)', [
      purpose,
      mobile,
      hashSecret(code),
      now + lifetimeMs,
      attempts,
    ]);
  });
  return { interval: resendIntervalSeconds, ...(service.showsCodes && { dev_code: code }) };
}

/** Refuses a wrong, old or worn-out code. The right one still has to be spent. */
export function checkCode(service: Service, purpose: string, mobile: string, code: string): void {
  const key = [purpose, mobile];
  const stored = row<{ code_hash: string; expires_at: number; attempts_left: number }>(
    service.db,
    'SELECT * FROM sms_codes WHERE purpose = ? AND mobile = ?',
    key,
  );
  // After five wrong codes even the right one is refused, until a new code is sent.
  if (!stored || stored.expires_at <= service.now() || stored.attempts_left < 1) {
    throw new Refusal('验证码已失效，请重新获取');
  }
  if (stored.code_hash === hashSecret(code)) return;
  // The miss must outlast the refusal thrown below. Inside a caller's transaction the throw would
  // roll it back, so call this outside of one, as verify does.
  service.db.run(
    'UPDATE sms_codes SET attempts_left = attempts_left - 1 WHERE purpose = ? AND mobile = ?',
    key,
  );
  throw new Refusal('验证码错误');
}

export function spendCode(service: Service, purpose: string, mobile: string): void {
  service.db.run('DELETE FROM sms_codes WHERE purpose = ? AND mobile = ?', [purpose, mobile]);
}
