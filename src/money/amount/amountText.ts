import { plainSigns } from '@/base';

/** What somebody types, with all its signs. */
export const longestAmount = 20;

/** The amount in yuan, as it was typed, after one more key: a digit, "." or "del". */
export function typeAmount(amount: string, key: string): string {
  if (key === 'del') return amount.slice(0, -1);
  const [whole = '', decimals] = amount.split('.');
  if (key === '.') return decimals === undefined ? `${amount || '0'}.` : amount;
  if (amount === '0') return key;
  const isFull = decimals === undefined ? whole.length >= 7 : decimals.length >= 2;
  return isFull ? amount : amount + key;
}

/** Whole fen of an amount in yuan, however it was typed; undefined when it is none. Half a fen counts as one. */
export function fenOf(amount: string): number | undefined {
  const text = plainAmount(amount);
  // The exponent keeps the decimals exact where a multiplication would not.
  return /^(\d+\.?\d*|\.\d+)$/.test(text) ? Math.round(Number(`${text}e2`)) : undefined;
}

/** Many keyboards have "," or "。" where the point should be, and Arabic ones signs of their own. */
function plainAmount(amount: string): string {
  const text = plainSigns(amount)
    .replace(/[。٫]/g, '.')
    .replace(/[٬،]/g, ',')
    .trim()
    .replace(/^¥\s*/, '')
    .replace(/\s*元$/, '');
  // A comma with three digits behind it parts the thousands.
  if (/^[1-9]\d*([, ]\d{3})+(\.\d*)?$/.test(text)) return text.replace(/[, ]/g, '');
  return text.replace(/^(\d*),(\d{0,2})$/, '$1.$2');
}

/** The amount as it was typed, but for decimals that stand for less than a fen. */
export function dropSmallDecimals(amount: string): string {
  return amount.replace(/([.．。٫]\p{Nd}{2})\p{Nd}+(?=[^\p{Nd}.．。٫,，٬،]*$)/u, '$1');
}
