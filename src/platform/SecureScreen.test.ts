/*
 * Plays each row's steps against a shell whose answers are held back, then compares the `secure`
 * values it was sent with the expected ones. This shows which changes are merged and which wait
 * for an earlier call.
 */
import { expect, test } from 'vitest';
import { settle } from '@/base/testing';
import { FakeHostBridge } from './fakes/FakeHostBridge';
import { SecureScreen } from './SecureScreen';

/** "+" acquires, "-" releases, "." lets calls reach the shell, "!" lets the shell answer, "x" lets it refuse. */
test.each([
  ['one holder', '+.!-.!', [true, false]],
  ['nested holders', '+.!+.-.-.!', [true, false]],
  ['one page takes the place of another', '+.!-+.', [true]],
  ['released and taken again while the shell works', '+.!-.+.!!', [true, false, true]],
  ['gone before the shell has answered', '+.-.!!', [true, false]],
  ['refused, then tried again at the next change', '+.x-.!+.!', [true, false, true]],
  ['released without a holder', '-.', []],
])('%s', async (_name, steps, expected) => {
  const answers: { resolve: () => void; reject: () => void }[] = [];
  // Each call stays open until a step settles it, oldest first.
  const setSecure = () =>
    new Promise<void>((resolve, reject) => answers.push({ resolve, reject: () => reject(new Error('no')) }));
  const host = new FakeHostBridge({ 'ostrel/secure_screen': { setSecure } });
  const screen = new SecureScreen(host);
  for (const step of steps) {
    if (step === '+') void screen.acquire();
    if (step === '-') void screen.release();
    if (step === '!') answers.shift()?.resolve();
    if (step === 'x') answers.shift()?.reject();
    // "+" and "-" don't wait, so in '-+' the count is back at one before `SecureScreen` looks at
    // it, and no second call is made.
    if ('.!x'.includes(step)) await settle();
  }
  expect(host.calls.map(({ argument }) => (argument as { secure: boolean }).secure)).toEqual(expected);
});
