/*
 * Checks colours and letters for fixed names, from an empty one to a joined emoji.
 */
import { expect, test } from 'vitest';
import { colorFor, letterFor } from './letterFace';

// "abc" hashes to 96354, and 96354 % 15 picks the colour at index 9.
test.each([
  ['', '#5b8ff9', '?'],
  ['abc', '#65789b', 'A'],
  [' 张三 ', '#78d3f8', '张'],
  ['👩‍💻小林', '#5b8ff9', '👩‍💻'],
])('"%s" has the colour %s and the letter %s', (name, color, letter) => {
  expect(colorFor(name)).toBe(color);
  expect(letterFor(name)).toBe(letter);
});
