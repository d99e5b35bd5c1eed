/*
 * Checks both placements on one small screen with insets, mostly at the limits where a menu flips
 * or is held back.
 */
import { expect, test } from 'vitest';
import { placePlus, placePopup } from './placeMenu';

const screen = { width: 360, height: 700, insetTop: 24, insetBottom: 20 };
const row = (top: number) => ({ left: 0, right: 360, top, bottom: top + 72 });
const point = (x: number, y: number) => ({ left: x, right: x, top: y, bottom: y });

// The lowest top is 700 - 20 - 12 - 192 = 476. A row at 398 gives 470 + 6 = 476 and fits; at 399
// it gives 477, so the menu goes above, to 399 - 192 - 6 = 201.
test.each([
  ['a row at the top', row(72), { left: 106, top: 150 }],
  ['a row whose menu just fits below', row(398), { left: 106, top: 476 }],
  ['a row whose menu would not', row(399), { left: 106, top: 201 }],
  ['a finger at the right edge', point(355, 100), { left: 200, top: 106 }],
  ['a finger at the left edge', point(3, 100), { left: 12, top: 106 }],
])('a popup of four entries opens beside %s', (_, area, place) => {
  expect(placePopup(area, 192, screen)).toEqual(place);
});

test('a popup higher than the screen starts at its top', () => {
  expect(placePopup(row(300), 900, screen).top).toBe(32);
});

test('the plus menu hangs from its button', () => {
  expect(placePlus({ left: 312, right: 356, top: 28, bottom: 72 }, screen)).toEqual({ right: 12, top: 68 });
});
