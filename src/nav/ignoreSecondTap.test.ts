import { expect, test, vi } from 'vitest';
import { ignoreSecondTap } from './ignoreSecondTap';
import { Navigator } from './Navigator';

const open = (nav: Navigator) => void nav.show('dialog', () => null);
const close = (nav: Navigator) => void nav.back();
const ask = (nav: Navigator) => {
  close(nav);
  open(nav);
};

interface SecondTap {
  x?: number;
  afterMs?: number;
  detail?: number;
  pointerType?: string;
  isOnKeypad?: boolean;
}

test.each<[string, (nav: Navigator) => void, SecondTap, boolean]>([
  ['on what opened a page', open, {}, false],
  ['on what has just opened, half a second later', open, { afterMs: 500 }, false],
  ['on a question that follows, half a second later', ask, { afterMs: 500 }, false],
  ['on what has opened, when it can have been read', open, { afterMs: 700 }, true],
  ['on a keypad that has opened', open, { afterMs: 300, isOnKeypad: true }, true],
  ['by a mouse, a moment later', open, { afterMs: 300, pointerType: 'mouse' }, true],
  ['on what closed a page', close, {}, false],
  ['on what closed a page and asks a question', ask, {}, false],
  ['on what changed nothing', () => {}, {}, true],
  ['elsewhere', open, { x: 60 }, true],
  ['on what led back, a moment later', close, { afterMs: 300 }, true],
  ['by the keyboard', open, { detail: 0 }, true],
])('a second tap %s', (_, act, second, isHeard) => {
  const { x = 0, afterMs = 150, detail = 1, pointerType = 'touch', isOnKeypad = false } = second;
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
    const target = { closest: () => (isOnKeypad ? {} : null) };
    hear({ ...event, target, pointerType, ...given });
    return event.stopPropagation;
  };
  expect(tap({ timeStamp: 1000 })).not.toHaveBeenCalled();
  act(nav);
  expect(tap({ timeStamp: 1000 + afterMs, clientX: x, detail })).toHaveBeenCalledTimes(isHeard ? 0 : 1);
  vi.unstubAllGlobals();
});
