/** Whether a web page may go there: other schemes start apps or run code. */
export function isUrlAllowed(url: string): boolean {
  return URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);
}

export function displayHost(url: string): string {
  return URL.canParse(url) ? new URL(url).hostname : '';
}
