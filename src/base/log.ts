/**
 * The debug log. A line begins with its area, such as "[im]". Addresses carry the session token in their query,
 * and error texts quote addresses, so every line is cleaned here rather than where it is written.
 */
export function debugLog(area: string, ...parts: unknown[]): void {
  console.debug(area, ...parts.map((part) => hideSecrets(textOfAny(part))));
}

const secretNames = 'token|password|oldPassword|pay_password|code|id_card|bank_card|card_no';

function hideSecrets(text: string): string {
  return text
    .replace(new RegExp(`([?&](?:${secretNames})=)[^&#\\s"']*`, 'gi'), '$1***')
    .replace(new RegExp(`("(?:${secretNames})"\\s*:\\s*)("(?:[^"\\\\]|\\\\.)*"|\\d+)`, 'gi'), '$1"***"');
}

function textOfAny(part: unknown): string {
  if (typeof part === 'string') return part;
  if (part instanceof Error) return `${part.name}: ${part.message}`;
  try {
    return JSON.stringify(part) ?? String(part);
  } catch {
    return String(part);
  }
}
