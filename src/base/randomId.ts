/** 32 hex digits that nobody else has. Unlike `crypto.randomUUID`, this works at addresses without https too. */
export function randomId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
