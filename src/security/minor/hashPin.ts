import { insecureAddressText } from '@/platform';

const rounds = 300_000;

export function newSalt(): string {
  return textOf(crypto.getRandomValues(new Uint8Array(16)));
}

/** Takes long enough to make trying all PINs a burden. */
export async function hashPin(pin: string, salt: string): Promise<string> {
  // Browsers offer no cryptography to pages from an insecure address.
  if (!crypto.subtle) throw new Error(insecureAddressText);
  const encoder = new TextEncoder();
  const key = await crypto.subtle.importKey('raw', encoder.encode(pin), 'PBKDF2', false, ['deriveBits']);
  const derivation = { name: 'PBKDF2', hash: 'SHA-256', salt: encoder.encode(salt), iterations: rounds };
  return textOf(new Uint8Array(await crypto.subtle.deriveBits(derivation, key, 256)));
}

function textOf(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
