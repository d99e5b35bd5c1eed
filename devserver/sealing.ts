/*
 * Encrypts short texts with a key kept in a file beside the data. The sealed form is base64 of 12
 * bytes iv, 16 bytes tag and the ciphertext, and unseal cuts at these same places.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Service } from './Service';

const cipher = 'aes-256-gcm';

/** For what people trust the service with: a copy of the database alone doesn't tell it. */
export function seal({ dataDir }: Service, text: string): string {
  const iv = randomBytes(12);
  const sealing = createCipheriv(cipher, keyIn(dataDir), iv);
  const sealed = Buffer.concat([sealing.update(text, 'utf8'), sealing.final()]);
  return Buffer.concat([iv, sealing.getAuthTag(), sealed]).toString('base64');
}

export function unseal({ dataDir }: Service, sealed: string): string {
  const bytes = Buffer.from(sealed, 'base64');
  const opening = createDecipheriv(cipher, keyIn(dataDir), bytes.subarray(0, 12));
  opening.setAuthTag(bytes.subarray(12, 28));
  // final throws if the text, the tag or the key doesn't match.
  return Buffer.concat([opening.update(bytes.subarray(28)), opening.final()]).toString('utf8');
}

function keyIn(dataDir: string): Buffer {
  const file = join(dataDir, 'seal.key');
  try {
    // The wx flag fails when the file exists, so a first key is never overwritten and older texts
    // stay readable.
    writeFileSync(file, randomBytes(32), { flag: 'wx', mode: 0o600 });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return readFileSync(file);
}
