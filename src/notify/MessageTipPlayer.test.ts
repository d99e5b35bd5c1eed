/*
 * Checks which incoming messages the player answers with a tone and a tap, using fakes in place of
 * the clock, sound, vibration and preferences. A message passes through the player's own checks
 * and the stored preferences, and the tests read the outcome from what the fakes recorded. Each
 * test gets a fresh player, since the player remembers when it last gave a cue and would stay
 * quiet for the next test.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { FakeSoundPlayer, FakeVibration, MemoryPreferences } from '@/platform/testing';
import { NotificationPrefsStore } from '@/session';
import { MessageTipPlayer } from './MessageTipPlayer';
import { incoming } from './testing';

let clock: FakeClock;
let sounds: FakeSoundPlayer;
let vibration: FakeVibration;
let preferences: MemoryPreferences;
let player: MessageTipPlayer;

beforeEach(() => {
  clock = new FakeClock();
  sounds = new FakeSoundPlayer();
  vibration = new FakeVibration();
  preferences = new MemoryPreferences();
  player = new MessageTipPlayer(clock, sounds, vibration, new NotificationPrefsStore(preferences));
});

/**
 * Has to equal the default conversation id in `incoming`, or the rows about the open chat would
 * test a closed one.
 */
const open = { activeConversationId: 'p_1_5' };

test.each([
  ['a plain message', {}, incoming(), 'sound and tap'],
  ['in the open chat', {}, incoming({}, open), 'sound and tap'],
  ['in the open chat, switched off', { notify_in_chat: false }, incoming({}, open), ''],
  ['sound off', { notify_sound_hint: false }, incoming(), 'tap'],
  ['vibration off', { notify_vibrate_hint: false }, incoming(), 'sound'],
  ['both off', { notify_sound_hint: false, notify_vibrate_hint: false }, incoming(), ''],
  ['no notices at all', { notify_message: false }, incoming(), ''],
  ['muted', {}, incoming({}, { muted: true }), ''],
  ['muted, but mentioned', {}, incoming({}, { muted: true, breaksThrough: true }), 'sound and tap'],
  ['in a call', {}, incoming({}, { callRunning: true }), ''],
  ['in the background', {}, incoming({}, { inBackground: true }), ''],
  ['nobody signed in', {}, incoming({}, { myUid: 0 }), ''],
  ['of oneself', {}, incoming({ fromUid: 1 }), ''],
  ['of the system', {}, incoming({ msgType: 'system' }), ''],
  ['recalled', {}, incoming({ status: 'recalled' }), ''],
  ['of no conversation', {}, incoming({ conversationId: '' }), ''],
])('%s', async (_name, stored, message, cue) => {
  // Written before the message arrives, because the player reads its preferences during
  // `onIncomingMessage`.
  await preferences.write(stored);
  await player.onIncomingMessage(message);
  // An absent cue leaves `false`, which the filter drops, so silence becomes the empty string and
  // both cues become "sound and tap".
  const given = [sounds.played.length > 0 && 'sound', vibration.patterns.length > 0 && 'tap'];
  expect(given.filter(Boolean).join(' and ')).toBe(cue);
});

test('messages in quick succession give one cue', async () => {
  const counts: number[] = [];
  // The messages come 0, 300, 649 and 650 ms after the first cue. The player wants 650 ms between
  // cues, so the third is still refused and the fourth is heard. Refused messages don't start the
  // wait again.
  for (const pauseMs of [0, 300, 349, 1]) {
    await clock.advance(pauseMs);
    await player.onIncomingMessage(incoming());
    counts.push(sounds.played.length);
  }
  expect(counts).toEqual([1, 1, 1, 2]);
  // The first tone is stopped before the second begins, so two never sound together.
  expect(sounds.played.map(({ isStopped }) => isStopped)).toEqual([true, false]);
});

test('a tone that cannot be played is replaced by a plain one', async () => {
  sounds.failure = new Error('not found');
  await player.onIncomingMessage(incoming());
  expect(sounds.beeps).toBe(1);
});
