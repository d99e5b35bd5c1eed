/*
 * Checks when the controller follows the newest message and what it offers instead, without any
 * page. `open` builds a controller on a fake clock, feeds it measures by hand, and records each
 * request to go to the newest message as 'glide' or 'jump'. Such a request is only recorded: the
 * gap stays until a test changes it. What the controller decides once the list has stood still
 * shows only after the clock is advanced.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { ScrollController } from './ScrollController';

function open() {
  const clock = new FakeClock();
  // With a viewport of 600, the pill turns from 'bottom' to 'new' at 0.92 × 600 = 552: by a gap of
  // that size, or by 8 new messages at 72 each (576).
  const list = { gap: 0, extent: 3000, viewport: 600 };
  const arrivals = { messages: [0], arrivedFromOthers: 0, arrivedFromMe: 0, hasNewer: false };
  const led = { isLed: false };
  const moves: string[] = [];
  const scroll = new ScrollController(
    clock,
    (isAnimated) => moves.push(isAnimated ? 'glide' : 'jump'),
    arrivals,
    () => led.isLed,
  );
  // Tells the controller the real viewport. Unlike `scrolled`, this starts no rest timer, so a
  // test begins with a list at rest.
  scroll.resized(list);
  return {
    clock,
    scroll,
    moves,
    led,
    // Changes the shared `list` but hands over a copy. The controller keeps the last measure to
    // compare with, so it must not change under it.
    to: (gap: number) => scroll.scrolled({ ...Object.assign(list, { gap }) }),
    resize: (viewport: number) => scroll.resized({ ...list, viewport }),
    // The counts are running totals laid over the untouched starting values, so 1 followed by 2
    // means one more message, not two.
    arrive: (change: Partial<typeof arrivals>) => scroll.changed({ ...arrivals, ...change }, { ...list }),
    /** The page keeps the other messages in place. */
    comesBelow: (height: number) => {
      list.gap += height;
      scroll.changed({ ...arrivals, messages: [0, 1], arrivedFromOthers: 1 }, { ...list });
    },
  };
}

// At 110 the list no longer counts as following after a larger scroll, yet a message still pulls
// it along, because arrivals go by the limit of 120.
test.each([
  ['close to the newest', 110, {}, { arrivedFromOthers: 1 }, ['jump'], null],
  ['away', 200, {}, { arrivedFromOthers: 5 }, [], 'bottom'],
  ['away, a screenful', 200, {}, { arrivedFromOthers: 8 }, [], 'new'],
  ['a screen away', 560, {}, { arrivedFromOthers: 1 }, [], 'new'],
  ['an own message from far away', 2000, {}, { arrivedFromMe: 1 }, ['jump'], null],
  ['an older stretch', 0, { hasNewer: true }, { hasNewer: true, arrivedFromOthers: 1 }, [], 'bottom'],
] as const)('a message arrives: %s', (_, gap, before, after, moves, pill) => {
  const chat = open();
  chat.arrive(before);
  chat.to(gap);
  chat.arrive(after);
  expect(chat.moves).toEqual(moves);
  expect(chat.scroll.state.pill).toBe(pill);
});

// A gap of 90 lies between 64 and 100, where the state stays as it was, so the list still follows
// and jumps when its area shrinks.
test.each([
  ['the keyboard comes', 90, 300, 1],
  ['the keyboard comes while reading', 400, 300, 0],
  ['the keyboard leaves', 90, 900, 0],
] as const)('the list has another height: %s', (_, gap, viewport, moves) => {
  const chat = open();
  chat.to(gap);
  chat.resize(viewport);
  expect(chat.moves).toHaveLength(moves);
});

// Under a finger, following ends above 80 rather than 100. So 90 px ends it, while 30 px keeps it
// and is under the 72 from which the list goes the rest of the way.
test.each([
  [30, 1],
  [90, 0],
])('a finger lets go %i px from the newest', async (gap, moves) => {
  const chat = open();
  chat.scroll.touched(true);
  chat.to(gap);
  await chat.clock.advance(1000);
  expect(chat.moves).toEqual([]);
  chat.scroll.touched(false);
  await chat.clock.advance(1000);
  expect(chat.moves).toHaveLength(moves);
});

test('nothing moves a list that a finger has begun to scroll up, but it takes along who only touches it', () => {
  const chat = open();
  chat.scroll.touched(true);
  chat.to(40);
  chat.arrive({ arrivedFromOthers: 1 });
  expect([chat.scroll.isHeld, chat.moves]).toEqual([true, []]);
  chat.to(0);
  chat.arrive({ arrivedFromOthers: 2 });
  expect([chat.scroll.isHeld, chat.moves]).toEqual([false, ['jump']]);
});

// What comes under the finger isn't counted as scrolled: 40 px plus a message of 60 makes a gap of
// 100, but still 40 scrolled. On release it glides, or jumps where the gap exceeds 480, as 40 +
// 3000 does.
test.each([
  ['a little', 40, 60, ['glide'], null],
  ['nearly away', 110, 60, ['glide'], null],
  ['a little, under a flood', 40, 3000, ['jump'], null],
  ['away', 200, 60, [], 'bottom'],
] as const)('a finger has scrolled %s when a message comes', async (_, gap, height, moves, pill) => {
  const chat = open();
  chat.scroll.touched(true);
  chat.to(gap);
  chat.comesBelow(height);
  await chat.clock.advance(1000);
  expect(chat.moves).toEqual([]);
  chat.scroll.touched(false);
  await chat.clock.advance(1000);
  expect(chat.moves).toEqual(moves);
  expect(chat.scroll.state).toMatchObject({ pill, newCount: pill ? 1 : 0 });
});

// In the second case the gap is 2040, of which 2000 came under the finger. Scrolling to 1840 goes
// into that part, so it's reset to 0 and all 1840 count as scrolled.
test.each([
  ['far up', 300, 500],
  ['at the newest message', 40, 2000],
])('a finger that was %s and scrolls into what has come stays there', async (_, gap, height) => {
  const chat = open();
  chat.scroll.touched(true);
  chat.to(gap);
  chat.comesBelow(height);
  chat.to(gap + height - 200);
  chat.scroll.touched(false);
  await chat.clock.advance(1000);
  expect(chat.moves).toEqual([]);
  expect(chat.scroll.state).toMatchObject({ pill: 'new', newCount: 1 });
});

test('a message behind who was led there is announced, and once nothing keeps them the list goes to it', async () => {
  const chat = open();
  chat.led.isLed = true;
  chat.scroll.leave();
  chat.to(0);
  chat.comesBelow(60);
  await chat.clock.advance(1000);
  expect(chat.scroll.state).toMatchObject({ isFollowing: false, pill: 'bottom' });
  expect(chat.moves).toEqual([]);
  chat.led.isLed = false;
  // The same gap again, but reporting it restarts the rest timer, and only the end of that timer
  // sends the list to the hidden message.
  chat.to(60);
  await chat.clock.advance(1000);
  expect(chat.moves).toEqual(['glide']);
  expect(chat.scroll.state).toMatchObject({ isFollowing: true, pill: null });
});

test('a list rests once it has stood still for a moment', async () => {
  const chat = open();
  expect(chat.scroll.isAtRest).toBe(true);
  // Each movement restarts the 100 ms, so pauses of 90 never add up to a rest; the last 10 after
  // the loop complete it.
  for (const gap of [200, 300, 350, 360]) {
    chat.to(gap);
    await chat.clock.advance(90);
    expect(chat.scroll.isAtRest).toBe(false);
  }
  await chat.clock.advance(10);
  expect(chat.scroll.isAtRest).toBe(true);
});

test('coming back clears the count, and the way back glides only where it is short', () => {
  const chat = open();
  chat.to(900);
  chat.arrive({ arrivedFromOthers: 3 });
  expect(chat.scroll.state).toMatchObject({ newCount: 3, pill: 'new', isFollowing: false });
  chat.to(110);
  expect(chat.scroll.state).toMatchObject({ newCount: 0, pill: null });
  chat.to(300);
  chat.scroll.goToNewest();
  chat.to(2000);
  chat.scroll.goToNewest();
  expect(chat.moves).toEqual(['glide', 'jump']);
});

// Rows are taken as 72 high: 5 make 360, less than the 552 that fill the screen, and 12 make 864.
test.each([
  [5, 0],
  [12, 12],
])('%i unread messages at opening offer %i', (unread, offered) => {
  const chat = open();
  chat.scroll.offerUnread(unread);
  expect(chat.scroll.state.unread).toBe(offered);
});
