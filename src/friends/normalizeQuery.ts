import { accountIn } from '@/base';

const accountId = /^(?:zr[_-]?)?([0-9]{8})$/i;

/** What is searched for: an account ID also when it was typed without its letters or with blanks in it. */
export function normalizeQuery(text: string): string {
  const query = accountIn(text).replace(/[\s\u200B-\u200D\uFEFF]+/g, '');
  const digits = accountId.exec(query)?.[1];
  return digits ? `zr${digits}` : query;
}

export function isAccountId(query: string): boolean {
  return /^zr[0-9]{8}$/.test(query);
}
