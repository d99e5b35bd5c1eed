import { encode } from 'uqr';

/**
 * Rows of modules, true for a dark one, at the highest error correction: 30 % of a code may be hidden, by a logo for
 * instance. None when the text is too long for any code.
 */
export function qrMatrix(text: string): boolean[][] | undefined {
  try {
    return encode(text, { ecc: 'H', border: 0 }).data;
  } catch {
    return undefined;
  }
}
