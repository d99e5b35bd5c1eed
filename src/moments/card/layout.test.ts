import { expect, test } from 'vitest';
import { fitPicture, gridOf } from './gridLayout';
import { chipsOf, emojiAt, placeBar } from './reactionBar';

test.each([
  [{ width: 4000, height: 3000 }, 180, 135],
  [{ width: 3000, height: 500 }, 180, 72],
  [{ width: 1000, height: 4000 }, 72, 240],
  [{ width: 0, height: 9 }, 180, 180],
  [undefined, 180, 180],
])('a lone picture of %j is %i × %i', (picture, width, height) => {
  expect(fitPicture(picture, 180)).toEqual({ width, height });
});

test.each([
  [2, 300, 97.33, 198.67],
  [4, 300, 97.33, 198.67],
  [5, 300, 97.33, 300],
  [9, 120, 64, 200],
  [9, 520, 112, 344],
])('%i pictures in %i px', (count, room, cell, width) => {
  const grid = gridOf(count, room);
  expect([grid.cell, grid.width]).toEqual([expect.closeTo(cell, 2), expect.closeTo(width, 2)]);
});

test('the bar over a comment stays on the screen, and takes a finger below it but not far above', () => {
  const comment = { left: 66, top: 300, width: 220 };
  expect(placeBar({ ...comment, top: 20 }, { width: 300, height: 700 })).toEqual({
    left: 16,
    top: 8,
    width: 268,
  });
  const bar = placeBar(comment, { width: 390, height: 844 });
  expect(bar).toEqual({ left: 36, top: 242, width: 280 });
  const at = (x: number, y: number) => emojiAt(x, y, comment, bar);
  expect([at(36, 250), at(316, 250), at(180, 800), at(180, 150), at(20, 250), at(330, 250)]).toEqual([
    0, 5, 3, -1, -1, -1,
  ]);
  const counts = new Map([
    ['🎉', 2],
    ['🔥', 0],
    ['😂', 1],
  ]);
  expect(chipsOf(counts)).toEqual([
    ['😂', 1],
    ['🎉', 2],
  ]);
});
