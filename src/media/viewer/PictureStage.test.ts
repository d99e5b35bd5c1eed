/*
 * Plays finger gestures on a `PictureStage` under a fake clock and checks what it reports to its
 * view. Each test starts on the middle one of three pictures on a 400 × 800 screen: two photos,
 * then a long picture. `drag`, `tap` and `spread` send the pointer events and advance the clock,
 * which also drives the animation frames.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeClock } from '@/base/testing';
import { PictureStage } from './PictureStage';
import { boxOf, type Zoom } from './zoom';

const screen = { width: 400, height: 800 };
const photo = boxOf({ width: 800, height: 600 }, screen);
const longPicture = boxOf({ width: 500, height: 5000 }, screen);

let clock: FakeClock;
let zooms: Record<number, Zoom>;
let stage: PictureStage;
const view = {
  placeRow: vi.fn(),
  // Keeps the latest zoom of each picture, which the tests read as the final state.
  placePicture: (index: number, zoom: Zoom) => {
    zooms[index] = zoom;
  },
  turned: vi.fn(),
  zoomed: vi.fn(),
  tapped: vi.fn(),
  pressed: vi.fn(),
};

beforeEach(() => {
  vi.clearAllMocks();
  clock = new FakeClock();
  zooms = {};
  const frames = {
    request: (run: (atMs: number) => void) => {
      // Ids are positions counted from 1: the first request returns 1, and `cancel` looks it up at
      // 0.
      cancels.push(clock.after(16, () => run(clock.now())));
      return cancels.length;
    },
    cancel: (id: number) => cancels[id - 1]!(),
  };
  const cancels: (() => void)[] = [];
  stage = new PictureStage(1, 3, view, clock, frames);
  stage.resize(screen);
  for (const index of [0, 1, 2]) stage.setBox(index, index === 2 ? longPicture : photo);
});

/**
 * Moves in ten even steps, so `ms` sets the speed: 80 px in 60 ms turns the page, 80 px in 2000 ms
 * doesn't. The second at the end lets the movement run out.
 */
async function drag(from: [number, number], to: [number, number], ms = 100): Promise<void> {
  stage.down(1, { x: from[0], y: from[1] });
  for (let step = 1; step <= 10; step++) {
    await clock.advance(ms / 10);
    const at = (a: number, b: number) => a + ((b - a) * step) / 10;
    stage.move(1, { x: at(from[0], to[0]), y: at(from[1], to[1]) });
  }
  stage.up(1);
  await clock.advance(1000);
}

async function tap(x = 200, y = 400): Promise<void> {
  stage.down(1, { x, y });
  await clock.advance(50);
  stage.up(1);
  await clock.advance(50);
}

/**
 * The fingers lie on both sides of x 200. From 50 to 100 their distance grows from 100 to 200 px,
 * which doubles the scale.
 */
async function spread(from: number, to: number): Promise<void> {
  stage.down(1, { x: 200 - from, y: 400 });
  stage.down(2, { x: 200 + from, y: 400 });
  stage.move(1, { x: 200 - to, y: 400 });
  stage.move(2, { x: 200 + to, y: 400 });
  stage.up(1);
  stage.up(2);
  await clock.advance(1000);
}

test.each([
  ['a fling to the left', [300, 400], [220, 405], 60, [2]],
  ['a fling to the right', [100, 400], [180, 395], 60, [0]],
  ['a slow drag over half the screen', [390, 400], [150, 400], 2000, [2]],
  ['a short slow drag', [300, 400], [220, 400], 2000, []],
  ['a drag downwards', [200, 300], [210, 600], 100, []],
] as const)('%s', async (_, from, to, ms, turns) => {
  await drag([...from], [...to], ms);
  expect(view.turned.mock.calls.flat()).toEqual(turns);
  // Pages lie 420 px apart, the screen's 400 plus the gap. A turn to page 2 ends at -840; without
  // a turn the row returns to -420.
  expect(view.placeRow.mock.lastCall![0]).toBeCloseTo(-420 * (turns[0] ?? 1));
  expect(view.tapped).not.toHaveBeenCalled();
});

test('a long picture is read from its top, and scrolls under the finger', async () => {
  // The picture is 4000 px high and centred at y 0, so 1600 brings its top to the top of the
  // screen.
  expect(zooms[2]!.y).toBe((4000 - 800) / 2);
  stage.jump(2);
  await drag([200, 700], [200, 400], 2000);
  // 300 px of finger travel from 1600 leave 1300 or less.
  expect(zooms[2]!.y).toBeLessThanOrEqual(1300);
  expect(view.turned).toHaveBeenCalledTimes(1);
});

test('a picture that was pinched larger takes swipes for itself until it is small again', async () => {
  await spread(50, 100);
  expect(zooms[1]!.scale).toBe(2);
  expect(view.zoomed).toHaveBeenLastCalledWith(true);
  // At scale 2 the picture is 800 px wide and overhangs the screen by 200 px on each side, so -200
  // is as far left as it goes.
  await drag([300, 400], [200, 400]);
  expect(view.turned).not.toHaveBeenCalled();
  // No further than to its edge.
  expect(zooms[1]!.x).toBe(-200);
  // A fifth of the distance would give scale 0.4; it ends at 1 instead.
  await spread(100, 20);
  expect(zooms[1]).toEqual({ scale: 1, x: 0, y: 0 });
  await drag([300, 400], [200, 400]);
  expect(view.turned).toHaveBeenCalledWith(2);
});

test('one tap closes, after it is sure not to be the first of two, which zoom', async () => {
  await tap();
  // Comes down 100 ms after the first one did, soon enough to make a pair.
  await tap();
  await clock.advance(1000);
  expect(view.tapped).not.toHaveBeenCalled();
  expect(zooms[1]!.scale).toBeGreaterThan(2);
  await tap();
  await tap();
  await clock.advance(1000);
  expect(zooms[1]!.scale).toBe(1);
  await tap();
  // Only 50 ms have passed since the finger was lifted, and a second tap could still follow.
  expect(view.tapped).not.toHaveBeenCalled();
  await clock.advance(300);
  expect(view.tapped).toHaveBeenCalledOnce();
});

// The rows sit close to the limits: 12 px still counts as still and 13 px doesn't; 480 ms is a
// press and 470 ms isn't.
test.each([
  ['held still', 12, 480, 1],
  ['moved', 13, 480, 0],
  ['lifted early', 0, 470, 0],
])('a finger that is %s', async (_, movedPx, heldMs, presses) => {
  stage.down(1, { x: 200, y: 400 });
  await clock.advance(20);
  stage.move(1, { x: 200, y: 400 + movedPx });
  await clock.advance(heldMs - 20);
  stage.up(1);
  await clock.advance(1000);
  expect(view.pressed).toHaveBeenCalledTimes(presses);
  // Lifting the finger after a long press must not count as a tap as well.
  if (presses) expect(view.tapped).not.toHaveBeenCalled();
});
