/** The amount in yuan, as it was typed, after one more key: a digit, "." or "del". */
export function typeAmount(amount: string, key: string): string {
  if (key === 'del') return amount.slice(0, -1);
  const [whole = '', decimals] = amount.split('.');
  if (key === '.') return decimals === undefined ? `${amount || '0'}.` : amount;
  if (amount === '0') return key;
  const isFull = decimals === undefined ? whole.length >= 7 : decimals.length >= 2;
  return isFull ? amount : amount + key;
}

/** Whole fen of an amount in yuan; undefined when the text is no number. Half a fen counts as one. */
export function fenOf(amount: string): number | undefined {
  const text = amount.trim();
  // The exponent keeps the decimals exact where a multiplication would not.
  return /^(\d+\.?\d*|\.\d+)$/.test(text) ? Math.round(Number(`${text}e2`)) : undefined;
}
