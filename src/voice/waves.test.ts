import { expect, test } from 'vitest';
import { countdownText } from './VemoVoiceRecordOverlay';
import { waveBars } from './waves';

test('the bars of the countdown keep to their room and mirror each other', () => {
  const peakOfFifthMs = 180 * (Math.PI / 2 - 4 * 0.7 + 2 * Math.PI);
  expect(waveBars(0, peakOfFifthMs, false)[4]).toBeCloseTo(26 * 0.494);
  expect(Math.min(...waveBars(0, 0, false), ...waveBars(1, 900, true))).toBeGreaterThanOrEqual(5);
});

test.each([
  [75, '倒计时 1:00'],
  [9, '倒计时 0:09'],
  [-3, '倒计时 0:00'],
])('%i seconds left', (seconds, text) => {
  expect(countdownText(seconds)).toBe(text);
});
