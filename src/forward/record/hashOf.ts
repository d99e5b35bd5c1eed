/** Tells texts apart in a few digits. */
export function hashOf(text: string): number {
  let hash = 0;
  for (const symbol of text) hash = (hash * 31 + symbol.codePointAt(0)!) % 2 ** 31;
  return hash;
}
