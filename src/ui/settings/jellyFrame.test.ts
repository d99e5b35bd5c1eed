/*
 * Checks the knob's left edge and width at both ends and half-way, where it is widest.
 */
import { expect, test } from 'vitest';
import { jellyFrame } from './jellyFrame';

test.each([
  [0, 2.5, 27],
  [0.5, 6.05, 43.74],
  [1, 22.5, 27],
])('at %f the knob lies at %f and is %f wide', (progress, left, width) => {
  expect(jellyFrame(progress).knobLeft).toBeCloseTo(left, 1);
  expect(jellyFrame(progress).knobWidth).toBeCloseTo(width);
});
