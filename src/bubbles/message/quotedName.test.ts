/*
 * Checks which name `nameIn` puts over a quote, for a reader with uid 1 who knows uid 2 alone.
 */
import { expect, it } from 'vitest';
import { nameIn } from './quotedName';

const reader = {
  myUid: 1,
  // "对方" is the answer that `nameIn` takes to mean an unknown person.
  displayNameFor: (uid: number) => (uid === 2 ? '老赖' : '对方'),
};

it.each([
  ['the reader’s own words', { from_uid: 1, name: '小满' }, '我'],
  ['a friend’s words', { from_uid: 2, name: '陈屿' }, '老赖'],
  ['words that their writer called "我"', { from_uid: 2, name: '我' }, '老赖'],
  ['words of one who is unknown here', { from_uid: 9, name: '阿明' }, '阿明'],
  ['words of an unknown "我"', { from_uid: 9, name: '我' }, '对方'],
  ['words of nobody in particular', { name: '阿明' }, '阿明'],
  ['words of the text’s own author', { name: '我' }, '老赖'],
])('the name over %s', (_whose, quote, name) => {
  // The author is uid 2, so a "我" without `from_uid` becomes "老赖".
  expect(nameIn(quote, 2, reader)).toBe(name);
});
