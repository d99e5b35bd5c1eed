/*
 * Checks how thick, how long and how opaque strokes come out, by counting the changed pixels of a
 * small white square. `drawn` paints one stroke and finds its pixels through the green channel
 * alone, so a test colour needs a green below 255.
 */
import { expect, test } from 'vitest';
import type { Point } from '../geometry';
import { applyDoodleStroke } from './doodle';

const side = 140;

function drawn(points: Point[], width: number, color = 0xffff0000) {
  const data = new Uint8ClampedArray(side * side * 4).fill(255);
  applyDoodleStroke({ data, width: side, height: side }, { points, color, width });
  const isPainted = (x: number, y: number) => data[(y * side + x) * 4 + 1] !== 255;
  const all = Array.from({ length: side }, (_, at) => at);
  return {
    data,
    row: (y: number) => all.filter((x) => isPainted(x, y)),
    column: (x: number) => all.filter((y) => isPainted(x, y)),
  };
}

// A width of 8 at y 70 is centred on 69.5 and reaches 4 either way, which paints rows 66 to 73.
// 0.3 and 90 are clamped to 1 and 64.
test.each([
  [0.3, 1],
  [3, 3],
  [8, 8],
  [90, 64],
])('a width of %d is %d pixels thick, as a line and as a dot', (width, thickness) => {
  const line = drawn(
    [
      { x: 40, y: 70 },
      { x: 100, y: 70 },
    ],
    width,
  );
  expect(line.column(70)).toHaveLength(thickness);
  for (const points of [
    [{ x: 70, y: 70 }],
    [
      { x: 70, y: 70 },
      { x: 70, y: 70 },
    ],
  ]) {
    expect(drawn(points, width).row(70)).toHaveLength(thickness);
    expect(drawn(points, width).column(70)).toHaveLength(thickness);
  }
});

test('a line that leaves the picture is cut, and a clear colour lets the picture through', () => {
  const line = drawn(
    [
      { x: -20, y: 10 },
      { x: 20, y: 10 },
    ],
    1,
    0x80ff0000,
  );
  expect(line.row(10)).toEqual(Array.from({ length: 21 }, (_, at) => at));
  // An alpha of 0x80 is 128 of 255, so green and blue drop by 128 to 127.
  expect([...line.data.slice(10 * side * 4, 10 * side * 4 + 4)]).toEqual([255, 127, 127, 255]);
});
