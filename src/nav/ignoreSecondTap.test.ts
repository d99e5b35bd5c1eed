import { expect, test, vi } from 'vitest';
import { ignoreSecondTap } from './ignoreSecondTap';
import { Navigator } from './Navigator';

const open = (nav: Navigator) => void nav.show('dialog', () => null);
const close = (nav: Navigator) => void nav.back();
const ask = (nav: Navigator) => {
  close(nav);
  open(nav);
};

test.each([
  ['on what opened a page', open, {}, false],
  ['on what closed a page', close, {}, false],
  ['on what closed a page and asks a question', ask, {}, false],
  ['on what changed nothing', () => {}, {}, true],
  ['elsewhere', open, { x: 60 }, true],
  ['later', open, { atMs: 300 }, true],
  ['by the keyboard', open, { detail: 0 }, true],
])('a second tap %s', (_, act, { x = 0, atMs = 150, detail = 1 }: Record<string, number>, isHeard) => {
  let hear = (_event: object) => {};
  vi.stubGlobal('addEventListener', (_type: string, listener: typeof hear) => {
    hear = listener;
  });
  const nav = new Navigator();
  open(nav);
  open(nav);
  ignoreSecondTap(nav);
  const tap = (given: object) => {
    const event = { detail: 1, clientX: 0, clientY: 0, preventDefault: vi.fn(), stopPropagation: vi.fn() };
    hear({ ...event, ...given });
    return event.stopPropagation;
  };
  expect(tap({ timeStamp: 1000 })).not.toHaveBeenCalled();
  act(nav);
  expect(tap({ timeStamp: 1000 + atMs, clientX: x, detail })).toHaveBeenCalledTimes(isHeard ? 0 : 1);
  vi.unstubAllGlobals();
});
