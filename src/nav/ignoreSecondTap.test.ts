import { expect, test, vi } from 'vitest';
import { ignoreSecondTap } from './ignoreSecondTap';

test.each([
  ['on what opened a page', { depth: 1 }, false],
  ['on what closed a page', { depth: -1 }, false],
  ['on what changed nothing', { depth: 0 }, true],
  ['elsewhere', { depth: 1, x: 60 }, true],
  ['later', { depth: 1, atMs: 300 }, true],
  ['by the keyboard', { depth: 1, detail: 0 }, true],
])('a second tap %s', (_, { depth, x = 0, atMs = 150, detail = 1 }: Record<string, number>, isHeard) => {
  let hear = (_event: object) => {};
  vi.stubGlobal('addEventListener', (_type: string, listener: typeof hear) => {
    hear = listener;
  });
  const nav = { depth: 2 };
  ignoreSecondTap(nav);
  const tap = (given: object) => {
    const event = { detail: 1, clientX: 0, clientY: 0, preventDefault: vi.fn(), stopPropagation: vi.fn() };
    hear({ ...event, ...given });
    return event.stopPropagation;
  };
  expect(tap({ timeStamp: 1000 })).not.toHaveBeenCalled();
  nav.depth += depth!;
  expect(tap({ timeStamp: 1000 + atMs, clientX: x, detail })).toHaveBeenCalledTimes(isHeard ? 0 : 1);
  vi.unstubAllGlobals();
});
