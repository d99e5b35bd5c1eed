import { pbkdf2Async } from '@noble/hashes/pbkdf2.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, hexToBytes, randomBytes } from '@noble/hashes/utils.js';

const rounds = 100_000;
const form = /^pbkdf2\$(\d{1,7})\$([0-9a-f]{32})\$([0-9a-f]{64})$/;

/** What is kept of an access password: nothing that it could be read from. */
export function digestOf(password: string): Promise<string> {
  return digestWith(password, randomBytes(16), rounds);
}

export function isDigest(stored: string): boolean {
  return form.test(stored);
}

export async function isPasswordOf(stored: string, typed: string): Promise<boolean> {
  const [, count, salt] = form.exec(stored) ?? [];
  return salt !== undefined && (await digestWith(typed, hexToBytes(salt), Number(count))) === stored;
}

// The browser's own digests are missing on pages served without encryption.
async function digestWith(password: string, salt: Uint8Array, count: number): Promise<string> {
  const digest = await pbkdf2Async(sha256, password, salt, { c: count, dkLen: 32 });
  return `pbkdf2$${count}$${bytesToHex(salt)}$${bytesToHex(digest)}`;
}
