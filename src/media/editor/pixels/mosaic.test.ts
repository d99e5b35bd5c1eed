/*
 * Checks which pixels a mosaic stroke hides and with what colour, on pictures of repeatable noise.
 * Most tests paint one copy, compare it with an untouched one of the same size and work on the set
 * of changed places. This relies on `noise` giving equal pictures for equal sizes, and on
 * neighbouring pixels differing enough that an averaged block shows up as a change.
 */
import { expect, test } from 'vitest';
import type { Point } from '../geometry';
import { turnPoint } from '../geometry';
import { applyMosaicStroke, mosaicCell } from './mosaic';

/** A picture in which no pixel has the colour of another nearby. */
function noise(width: number, height: number) {
  const data = new Uint8ClampedArray(width * height * 4);
  // A fixed start makes each run the same. The top byte is used because the low bits of such a
  // generator repeat after a few steps.
  let state = 1;
  for (let at = 0; at < data.length; at++) {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    data[at] = at % 4 === 3 ? 255 : state >>> 24;
  }
  return { data, width, height };
}

type Picture = ReturnType<typeof noise>;

/** The pixels that differ, as "x,y". */
function changedBetween(before: Picture, after: Picture): Set<string> {
  const changed = new Set<string>();
  for (let at = 0; at < before.data.length; at += 4) {
    if ([0, 1, 2].every((channel) => before.data[at + channel] === after.data[at + channel])) continue;
    changed.add(`${(at / 4) % before.width},${Math.floor(at / 4 / before.width)}`);
  }
  return changed;
}

function hiddenBy(size: [number, number], points: Point[], width: number, turns = 0): Set<string> {
  const picture = noise(...size);
  // Strokes are painted in place, hence the fresh copy to compare with below. 12 is the smallest
  // cell, at which each block takes the average of its own pixels.
  applyMosaicStroke(picture, { points, width, turns }, 12);
  return changedBetween(noise(...size), picture);
}

/** Left, top, right and bottom of what was hidden, all inclusive. */
function boundsOf(pixels: Set<string>): number[] {
  const places = [...pixels].map((place) => place.split(',').map(Number) as [number, number]);
  const across = places.map(([x]) => x);
  const down = places.map(([, y]) => y);
  return [Math.min(...across), Math.min(...down), Math.max(...across), Math.max(...down)];
}

// A width of 4 is raised to a radius of 8, so the offsets tried are -8 and 4. Only 4, 4 lies
// within the circle (32 against 64), which puts the corner at 54. Blocks are filled 13 wide, so
// the last pixel is 66. At the edge, the corner 103 is pulled back to 88.
test.each([
  ['the finest brush hides one block beside its point', [100, 100], { x: 50, y: 50 }, 4, [54, 54, 66, 66]],
  ['a block at the edge moves inwards', [100, 100], { x: 99, y: 3 }, 4, [88, 7, 99, 19]],
  ['a picture smaller than a block', [9, 7], { x: 9, y: 7 }, 4, [0, 0, 8, 6]],
  ['the widest brush has a radius of 80', [400, 400], { x: 200, y: 200 }, 200, [132, 132, 288, 288]],
] as const)('%s', (_name, size, point, width, bounds) => {
  expect(boundsOf(hiddenBy([...size], [point], width))).toEqual(bounds);
});

test('a block has the average colour of its pixels', () => {
  const picture = noise(40, 40);
  const sums = [0, 0, 0];
  // Summed before painting. The corner is 10 + 4 = 14, and the average covers 12 by 12 pixels, or
  // 144, although 13 by 13 are filled.
  for (let y = 14; y < 26; y++) {
    for (let x = 14; x < 26; x++) for (const c of [0, 1, 2]) sums[c]! += picture.data[(y * 40 + x) * 4 + c]!;
  }
  applyMosaicStroke(picture, { points: [{ x: 10, y: 10 }], width: 8, turns: 0 }, 12);
  const at = (20 * 40 + 20) * 4;
  expect([...picture.data.slice(at, at + 4)]).toEqual([...sums.map((sum) => Math.floor(sum / 144)), 255]);
});

test('a fast stroke leaves nothing bare between its points', () => {
  const hidden = hiddenBy(
    [400, 100],
    [
      { x: 20, y: 40 },
      { x: 360, y: 40 },
    ],
    10,
  );
  // The radius of 10 allows steps of 5, so the 340 pixels are walked in 68 steps and the blocks
  // overlap. The two given points alone would hide only 22 to 34 and 362 to 374.
  for (let x = 30; x < 360; x++) expect(hidden).toContain(`${x},50`);
});

test('a stroke painted piece by piece is the same as at once', () => {
  const points = [
    { x: 20, y: 30 },
    { x: 90, y: 44 },
    { x: 60, y: 80 },
  ];
  const atOnce = noise(120, 120);
  applyMosaicStroke(atOnce, { points, width: 20, turns: 0 }, 12);
  const inPieces = noise(120, 120);
  applyMosaicStroke(inPieces, { points: points.slice(0, 2), width: 20, turns: 0 }, 12);
  // The shared point is passed again to lead on to the next, but is not painted: a second pass
  // would average blocks that are already hidden.
  applyMosaicStroke(inPieces, { points: points.slice(1), width: 20, turns: 0 }, 12, true);
  expect(changedBetween(atOnce, inPieces).size).toBe(0);
});

test('what is hidden stays hidden when the picture is turned', () => {
  const points = [
    { x: 40, y: 50 },
    { x: 70, y: 52 },
  ];
  let hidden = hiddenBy([160, 120], points, 11);
  let turned = points;
  let [width, height] = [160, 120];
  for (let turns = 1; turns < 4; turns++) {
    hidden = new Set(
      [...hidden].map((place) => {
        const [x, y] = place.split(',').map(Number) as [number, number];
        // A pixel covers y to y + 1, so its new left edge is height - 1 - y, whereas `turnPoint`
        // takes a point to height - y. In a height of 120, the pixel at y 0 lands at x 119.
        return `${height - 1 - y},${x}`;
      }),
    );
    turned = turned.map((point) => turnPoint(point, height));
    [width, height] = [height, width];
    expect(hiddenBy([width, height], turned, 11, turns)).toEqual(hidden);
  }
});

test('what was hidden stays hidden in every part that is cut out', () => {
  const points = [
    { x: 20, y: 30 },
    { x: 90, y: 44 },
    { x: 60, y: 80 },
  ];
  for (const width of [8, 20, 50]) {
    const hidden = hiddenBy([120, 120], points, width);
    for (const cut of [10, 23, 41, 58, 75, 92]) {
      const left = points.map(({ x, y }) => ({ x: x - cut, y: y - cut }));
      const inPart = hiddenBy([120 - cut, 120 - cut], left, width);
      // Only pixels that became visible count. The part may hide more than before, as blocks cut
      // by its edge move inwards: with a brush of 20 and a cut at 23, a corner at -11 moves to 0
      // and covers 0 to 12 instead of 0 and 1.
      const bare = [...hidden]
        .map((place) => place.split(',').map((part) => Number(part) - cut))
        .filter(([x, y]) => x! >= 0 && y! >= 0 && !inPart.has(`${x},${y}`));
      expect(bare, `brush ${width}, cut at ${cut}`).toEqual([]);
    }
  }
});

test('on a large photo the squares are coarse enough to hide a word', () => {
  const picture = noise(4000, 300);
  applyMosaicStroke(picture, { points: [{ x: 2000, y: 150 }], width: 80, turns: 0 }, mosaicCell(picture));
  const colours = new Set<string>();
  for (let x = 1950; x < 2050; x++) {
    const at = (150 * 4000 + x) * 4;
    colours.add(picture.data.slice(at, at + 3).join());
  }
  // The cell is 4000 / 128, rounded up to 32, so 100 pixels meet at most five columns of cells.
  // Blocks with a colour each would give nine.
  expect(colours.size).toBeLessThanOrEqual(6);
});
