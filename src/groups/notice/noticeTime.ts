/** A time as the service wrote it, without the "T" and without fractions of a second. */
export function noticeTime(text: string): string {
  return text.replace('T', ' ').replace(/\..*/s, '');
}
