import { beforeEach, expect, test } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { type LocalFile, SoundFocus } from '@/platform';
import { FakeVibration } from '@/platform/testing';
import { type VoiceNoteComposer, VoiceNotes } from './VoiceNotes';
import type { VoiceRecorder } from './VoiceRecorder';

/** Answers the question for the microphone only when told. */
class FakeRecorder implements VoiceRecorder {
  isOn = false;
  failure: Error | undefined;
  onLevel = (_level: number): void => {};
  answer = (): void => {};

  warmUp(): void {}

  async start(onLevel: (level: number) => void) {
    await new Promise<void>((resolve) => {
      this.answer = resolve;
    });
    if (this.failure) throw this.failure;
    this.isOn = true;
    this.onLevel = onLevel;
    const turnOff = () => {
      this.isOn = false;
    };
    return {
      async finish() {
        turnOff();
        return new Blob(['sound']);
      },
      discard: turnOff,
    };
  }
}

let clock: FakeClock;
let recorder: FakeRecorder;
let vibration: FakeVibration;
let composer: VoiceNoteComposer;
let focus: SoundFocus;
let notes: VoiceNotes;
let sent: { duration: number; name: string }[];
let said: string[];

beforeEach(() => {
  clock = new FakeClock(1_700_000_000_000);
  recorder = new FakeRecorder();
  vibration = new FakeVibration();
  sent = [];
  said = [];
  composer = {
    mayPost: () => true,
    setRecording() {},
    post: (_type, { duration }, { main }: { main: LocalFile }) => sent.push({ duration, name: main.name }),
  };
  focus = new SoundFocus();
  notes = new VoiceNotes({
    clock,
    recorder,
    vibration,
    features: { allow: () => true },
    toast: (message) => said.push(message),
    takeFocus: (lose) => focus.take(lose),
  });
});

async function hold() {
  notes.onHoldTalkLongPressStart(composer);
  recorder.answer();
  await settle();
}

test.each([
  { heldMs: 3900, y: 0, duration: 3 },
  { heldMs: 30, y: 0, duration: 1 },
  { heldMs: 2000, y: -80, duration: 2 },
  { heldMs: 2000, y: -81, duration: undefined },
])('released after $heldMs ms, $y px from the start', async ({ heldMs, y, duration }) => {
  await hold();
  expect(recorder.isOn).toBe(true);
  await clock.advance(heldMs);
  notes.onHoldTalkLongPressMove({ x: 200, y });
  notes.onHoldTalkLongPressEnd();
  expect(recorder.isOn).toBe(false);
  await settle();
  expect(sent).toEqual(duration ? [{ duration, name: 'voice_1700000000000.m4a' }] : []);
  expect(clock.pendingTimers).toBe(0);
});

test('after a minute the note is sent by itself, once', async () => {
  await hold();
  await clock.advance(59_000);
  expect(notes.state.voiceSecondsLeft).toBe(1);
  await clock.advance(5000);
  notes.onHoldTalkLongPressEnd();
  await settle();
  expect(sent.map(({ duration }) => duration)).toEqual([60]);
});

test('a call that comes in ends a note without sending it, and the next one is sent', async () => {
  await hold();
  await clock.advance(2000);
  const hangUp = focus.holdForCall();
  expect(recorder.isOn).toBe(false);
  notes.onHoldTalkLongPressEnd();
  hangUp();
  await hold();
  notes.onHoldTalkLongPressEnd();
  await settle();
  expect(sent).toHaveLength(1);
});

test('a finger lifted while the user is asked for the microphone records nothing', async () => {
  notes.onHoldTalkLongPressStart(composer);
  notes.onHoldTalkLongPressEnd();
  const { answer } = recorder;
  // Not a second question while the first one stands.
  notes.onHoldTalkLongPressStart(composer);
  expect(recorder.answer).toBe(answer);
  answer();
  await clock.advance(61_000);
  expect(recorder.isOn).toBe(false);
  expect(notes.state.recording).toBe(false);
  expect(sent).toEqual([]);

  await hold();
  expect(recorder.isOn).toBe(true);
});

test('a refused microphone is explained, and the next press asks again', async () => {
  recorder.failure = new Error('需要麦克风权限才能发语音');
  await hold();
  expect(said).toEqual(['需要麦克风权限才能发语音']);
  recorder.failure = undefined;
  await hold();
  expect(notes.state.recording).toBe(true);
});

test('nothing is recorded where the user may not write', async () => {
  composer.mayPost = () => false;
  await hold();
  expect(notes.state.recording).toBe(false);
});

test('passing the line to cancel is felt once, and the level stays within its bounds', async () => {
  await hold();
  vibration.patterns.length = 0;
  for (const y of [-81, -90, 0]) notes.onHoldTalkLongPressMove({ x: 0, y });
  expect(vibration.patterns).toHaveLength(1);
  const levels = [Number.NEGATIVE_INFINITY, -22.5, 3].map((level) => {
    recorder.onLevel(level);
    return notes.state.voiceLevel;
  });
  expect(levels).toEqual([0.05, 0.5, 1]);
});
