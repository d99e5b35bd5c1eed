const dateTime =
  /^(\d{4})-(\d{2})-(\d{2})(?:[T ](\d{2}):(\d{2})(?::(\d{2})(?:\.(\d{1,9}))?)?\s*(Z|[+-]\d{2}(?::?\d{2})?)?)?$/i;

/**
 * Epoch milliseconds of an ISO-8601 date-time, or none. `Date` itself accepts junk and takes a bare date as UTC;
 * here a time without an offset is local and everything else is refused, days that don't exist included.
 */
export function parseTime(text: string): number | undefined {
  const match = dateTime.exec(text.trim());
  if (!match) return undefined;
  const [, year, month, day, hour = '0', minute = '0', second = '0', fraction = '', offset] = match;
  const parts = [
    Number(year),
    Number(month) - 1,
    Number(day),
    Number(hour),
    Number(minute),
    Number(second),
  ] as const;
  const ms = Number(fraction.slice(0, 3).padEnd(3, '0'));
  const utcMs = Date.UTC(...parts, ms);
  const check = new Date(utcMs);
  if (
    check.getUTCMonth() !== parts[1] ||
    check.getUTCDate() !== parts[2] ||
    parts[3] > 23 ||
    parts[4] > 59 ||
    parts[5] > 59
  )
    return undefined;
  if (!offset) return new Date(...parts, ms).getTime();
  if (offset.toUpperCase() === 'Z') return utcMs;
  const [hours, minutes] = [Number(offset.slice(1, 3)), Number(offset.slice(3).replace(':', '') || '0')];
  return utcMs - (offset.startsWith('-') ? -1 : 1) * (hours * 60 + minutes) * 60_000;
}

/** For times that are compared with each other: the service writes the same clock with and without a "Z". */
export function parseServiceTime(text: string): number | undefined {
  return parseTime(text.replaceAll('Z', ''));
}
