/*
 * Checks the pure steps behind the unread badge: the label of a count, and the look that follows
 * from the one before.
 */
import { expect, test } from 'vitest';
import { firstLook, labelOf, nextLook } from './badgeLook';

test.each([
  [-3, ''],
  [0, ''],
  [99, '99'],
  [100, '99+'],
])('%i reads "%s"', (count, label) => expect(labelOf(count)).toBe(label));

// Each row gives the old count, the new one and whether it is a dot; only the listed fields are
// compared. From 120 to 150 the label stays "99+", so nothing rolls and the bounce needs no delay.
test.each([
  ['grows', 5, 6, false, { label: '6', oldLabel: '5', bounces: 1, bounceDelayMs: 250 }],
  ['shrinks', 6, 5, false, { label: '5', oldLabel: '6', bounces: 0 }],
  ['grows beyond 99', 120, 150, false, { label: '99+', oldLabel: '', bounces: 1, bounceDelayMs: 0 }],
  ['appears', 0, 3, false, { label: '3', oldLabel: '', bounces: 1, fade: 'in' }],
  ['vanishes', 3, 0, false, { label: '3', oldLabel: '', bounces: 0, fade: 'out' }],
  ['grows as a dot', 2, 5, true, { label: '•', oldLabel: '', bounces: 1 }],
  ['shrinks as a dot', 5, 2, true, { label: '•', oldLabel: '', bounces: 0 }],
])('a count that %s', (_, from, to, isDot, look) => {
  expect(nextLook(firstLook(from, isDot), to, isDot)).toMatchObject(look);
});

test('a count that returns while the badge fades out stays', () => {
  // At zero the look keeps its label "3", so that there is something to fade.
  const fading = nextLook(firstLook(3, false), 0, false);
  expect(nextLook(fading, 4, false)).toMatchObject({ label: '4', fade: 'in' });
});

test('a number that vanishes into a read muted row is settled, or the badge would render for ever', () => {
  // The badge sets a new look while rendering whenever count or isDot differs from its props, so
  // both must be taken over even during the fade.
  expect(nextLook(firstLook(2, false), 0, true)).toMatchObject({ count: 0, isDot: true, fade: 'out' });
});
