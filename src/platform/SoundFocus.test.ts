/*
 * Checks with mock callbacks which sound `SoundFocus` silences, and when it lets a new one start.
 */
import { expect, test, vi } from 'vitest';
import { SoundFocus } from './SoundFocus';

test('a new sound silences the last one, and a call silences all until the last call is over', () => {
  const focus = new SoundFocus();
  const [note, video] = [vi.fn(), vi.fn()];
  focus.take(note);
  focus.take(video);
  expect([note, video].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  const endFirst = focus.holdForCall();
  const endSecond = focus.holdForCall();
  expect(video).toHaveBeenCalledOnce();
  endFirst();
  // The second call has replaced the first as the current one, so ending the first changes
  // nothing.
  expect(focus.take(note)).toBe(false);
  endSecond();
  expect(focus.take(note)).toBe(true);
});

test('a sound that goes on does not silence itself', () => {
  const focus = new SoundFocus();
  const clip = vi.fn();
  // Handing in the same function again marks the same sound.
  expect([focus.take(clip), focus.take(clip)]).toEqual([true, true]);
  expect(clip).not.toHaveBeenCalled();
});
