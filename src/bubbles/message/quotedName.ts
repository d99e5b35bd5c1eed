import { intOf, type JsonMap, lineOf } from '@/base';
import type { ChatView } from './ChatView';

type Reader = Pick<ChatView, 'myUid' | 'displayNameFor'>;

/** Who wrote a quoted message, as this reader knows them. */
export function quotedName(fromUid: number, reader: Reader): string {
  return fromUid === reader.myUid ? '我' : reader.displayNameFor(fromUid);
}

/** The same for the quote in a text of `author`. What it says itself is for those whom the reader doesn't know. */
export function nameIn(quote: JsonMap, author: number, reader: Reader): string {
  const given = lineOf(quote.name).trim();
  const isAuthor = given === '我';
  const uid = intOf(quote.from_uid) || (isAuthor ? author : 0);
  if (uid < 1) return given;
  const known = quotedName(uid, reader);
  return known === '对方' && !isAuthor ? given || known : known;
}
