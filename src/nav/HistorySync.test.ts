import { beforeEach, expect, it } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { type HistoryPort, HistorySync } from './HistorySync';
import { Navigator } from './Navigator';

/** Moves only when told to, as a browser does in its own time. */
class FakeHistory implements HistoryPort {
  entries = [0];
  index = 0;
  moves: number[] = [];
  private listener = () => {};

  get depth() {
    return this.entries[this.index]!;
  }
  push(depth: number) {
    this.entries = [...this.entries.slice(0, ++this.index), depth];
  }
  go(steps: number) {
    this.moves.push(steps);
  }
  onMove(listener: () => void) {
    this.listener = listener;
    return () => {};
  }
  async arrive() {
    while (this.moves.length > 0) {
      this.index += this.moves.shift()!;
      this.listener();
      await settle();
    }
  }
  async press(steps = -1) {
    this.moves.push(steps);
    await this.arrive();
  }
}

let nav: Navigator;
let history: FakeHistory;
let clock: FakeClock;

const open = () => void nav.show('page', () => null);

beforeEach(async () => {
  nav = new Navigator();
  history = new FakeHistory();
  clock = new FakeClock();
  new HistorySync(nav, history, clock).start();
  open();
  open();
  await settle();
});

it('takes a close and an opening in one go as no move', async () => {
  nav.back();
  open();
  await settle();
  expect([history.moves, history.entries]).toEqual([[], [0, 1, 2]]);
});

it('pushes only after its own move has arrived', async () => {
  nav.popToRoot();
  await settle();
  open();
  await settle();
  expect(history.entries).toEqual([0, 1, 2]);
  await history.arrive();
  expect([history.entries, history.depth]).toEqual([[0, 1], 1]);
});

it('counts a press that arrives together with its own move', async () => {
  nav.back();
  await settle();
  history.moves = [-2];
  await history.arrive();
  expect([nav.depth, history.depth]).toEqual([0, 0]);
});

it('returns to the entry of a page that refuses instead of pushing a new one', async () => {
  nav.state.entries[1]!.controls.setCloseGuard(() => false);
  history.entries.push(99);
  await history.press();
  expect([nav.depth, history.depth, history.entries]).toEqual([2, 2, [0, 1, 2, 99]]);
});

it('recovers when the browser drops a move', async () => {
  nav.back();
  await settle();
  history.moves = [];
  await clock.advance(1000);
  await history.arrive();
  expect([nav.depth, history.depth]).toEqual([1, 1]);
});
