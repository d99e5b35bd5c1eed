/*
 * Turns passwords into salted scrypt hashes, stored as hex in the form salt:key, and checks a
 * password by deriving its key again with the stored salt.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { Refusal } from '../Service';

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${(await derive(password, salt)).toString('hex')}`;
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [salt = '', key = ''] = hash.split(':');
  const expected = Buffer.from(key, 'hex');
  const actual = await derive(password, Buffer.from(salt, 'hex'));
  // timingSafeEqual throws on buffers of unequal length, so the lengths are compared first: a hash
  // without a colon gives 0 bytes against 32 and is refused.
  return expected.length === actual.length && timingSafeEqual(expected, actual);
}

export function checkNewPassword(password: string): string {
  if (!/^(?=.*[A-Za-z])(?=.*\d).{6,20}$/.test(password)) {
    throw new Refusal('密码须为 6–20 位，且同时包含字母和数字');
  }
  return password;
}

function derive(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) =>
    scrypt(password, salt, 32, (error, key) => (error ? reject(error) : resolve(key))),
  );
}
