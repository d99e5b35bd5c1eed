/*
 * Checks where a message menu lands on a fixed screen of 360 by 700, with room at both ends and at
 * the edges.
 */
import { expect, test } from 'vitest';
import { placeMessageMenu } from './placeMessageMenu';

const screen = { width: 360, height: 700, insetTop: 24, insetBottom: 20 };
const bubble = (x: number, top: number, bottom = top) => ({ x, top, bottom });

// One row is 54 + 18 = 72 high, so over a bubble at 400 the top is 400 - 72 - 10 = 318. Below the
// bubble that ends at 690 it would be 700, so it is held at 700 - 20 - 8 - 72 = 600.
test.each([
  ['above the bubble', bubble(180, 400, 440), 5, { left: 46, top: 318, isBelow: false, arrowX: 134 }],
  ['below one at the top', bubble(180, 70, 110), 5, { left: 46, top: 120, isBelow: true, arrowX: 134 }],
  ['two rows', bubble(180, 400), 7, { left: 46, top: 261, isBelow: false, arrowX: 134 }],
  ['at the left edge', bubble(20, 400), 5, { left: 8, top: 318, isBelow: false, arrowX: 14 }],
  ['at the right edge', bubble(340, 400), 5, { left: 84, top: 318, isBelow: false, arrowX: 254 }],
  [
    'on a bubble that fills the screen',
    bubble(180, 40, 690),
    5,
    { left: 46, top: 600, isBelow: true, arrowX: 134 },
  ],
])('%s', (_, anchor, count, place) => {
  expect(placeMessageMenu(anchor, count, screen)).toEqual(place);
});
