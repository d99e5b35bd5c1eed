/** A size as the button of the original picture shows it, such as "1.5K". */
export function formatBytes(bytes: number): string {
  if (bytes < 1) return '';
  if (bytes < 1024) return `${bytes}B`;
  const kilo = bytes / 1024;
  if (kilo < 1024) return `${kilo.toFixed(kilo < 10 ? 1 : 0)}K`;
  const mega = kilo / 1024;
  return `${mega.toFixed(mega < 10 ? 2 : 1)}M`;
}
