import { parseUrl } from '@/base';
/** Whether a web page may go there: other schemes start apps or run code. */
export function isUrlAllowed(url: string): boolean {
  return /^https?:$/.test(parseUrl(url)?.protocol ?? '');
}

export function displayHost(url: string): string {
  return parseUrl(url)?.hostname ?? '';
}
