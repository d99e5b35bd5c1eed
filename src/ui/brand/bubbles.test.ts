/*
 * Checks a bubble's height and opacity halfway up, while fading in and while fading out; a height
 * of 1 gives fractions.
 */
import { expect, test } from 'vitest';
import { bubbleAt } from './bubbles';

const bubble = { x: 0.5, phase: 0.5, speed: 0.2, radius: 20, sway: 0.02, opacity: 0.3 };

test.each([
  [0.5, 0.475, 0.3],
  [0.04, 1.096, 0.15],
  [0.925, -0.099, 0.15],
])('a bubble %f of the way up', (phase, y, opacity) => {
  const place = bubbleAt({ ...bubble, phase }, 0, 300, 1);
  expect(place.y).toBeCloseTo(y, 3);
  expect(place.opacity).toBeCloseTo(opacity);
});
