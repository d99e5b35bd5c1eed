import { encode } from 'uqr';

/**
 * Rows of modules, true for a dark one. With the highest error correction, "H", 30 % of a code may be hidden, by a logo
 * for instance; with "L" its modules are largest. None when the text is too long for any code.
 */
export function qrMatrix(text: string, ecc: 'L' | 'H' = 'H'): boolean[][] | undefined {
  try {
    return encode(text, { ecc, border: 0 }).data;
  } catch {
    return undefined;
  }
}
