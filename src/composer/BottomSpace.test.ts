/*
 * Plays keyboard, sheet and menu against each other on a fake clock and viewport, and checks that
 * the input bar stays where it is. The keyboard is nothing but a change of the viewport's height,
 * so BottomSpace has to tell it from a resized window by focus, time and the kind of device.
 */
import { describe, expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { FakeViewport, MemoryPreferences } from '@/platform/testing';
import { ChatLocalPrefs } from '@/session';
import { BottomSpace } from './BottomSpace';

const pageHeight = 800;

describe('a keyboard of 300 px', () => {
  function start() {
    const clock = new FakeClock();
    const viewport = new FakeViewport();
    // Set before BottomSpace is built, which takes the first height it measures for the full page.
    viewport.change({ height: pageHeight });
    const prefs = new ChatLocalPrefs(new MemoryPreferences());
    const space = new BottomSpace(clock, viewport, prefs);
    /** How far the input bar stands from the bottom of the screen. */
    const lift = () => pageHeight - viewport.state.height + space.state.height;
    return {
      clock,
      prefs,
      space,
      lift,
      show: () => viewport.change({ height: 500 }),
      hide: () => viewport.change({ height: pageHeight }),
    };
  }

  test('and a sheet trade places without moving the bar', async () => {
    const { clock, prefs, space, lift, show, hide } = start();
    space.setTyping(true);
    show();
    expect(lift()).toBe(300);
    await prefs.init();
    // The sheet opens while the field still counts as focused. The other way round, the page would
    // be measured at rest, 500 would pass for its full height, and the keyboard's 300 would be
    // lost.
    space.openSheet();
    space.setTyping(false);
    expect(lift()).toBe(300);
    hide();
    expect(lift()).toBe(300);
    await clock.advance(1000);
    expect(lift()).toBe(300);
    space.setTyping(true);
    space.makeWayForKeyboard();
    expect(lift()).toBe(300);
    // Still inside the 420 ms for which the room is held. The keyboard then arrives and ends the
    // hold, so the next second changes nothing.
    await clock.advance(400);
    expect(lift()).toBe(300);
    show();
    await clock.advance(1000);
    expect(lift()).toBe(300);
    space.setTyping(false);
    hide();
    expect(lift()).toBe(0);
    await expect.poll(() => prefs.state.keyboardHeight).toBe(300);
    // No keyboard is up now, so the 300 comes from the remembered height instead of the default of
    // 280.
    space.openSheet();
    expect(lift()).toBe(300);
  });

  test('leaves its room to a menu for as long as that is open', async () => {
    const { clock, space, lift, show, hide } = start();
    space.setTyping(true);
    show();
    // Has no timer of its own, unlike the hold that uncover() starts; hence the 5 seconds below
    // don't end it. It too must come before the focus is given up.
    space.holdWhileCovered();
    space.setTyping(false);
    hide();
    await clock.advance(5000);
    expect(lift()).toBe(300);
    space.uncover();
    await clock.advance(420);
    expect(lift()).toBe(0);
  });
});

test('without a keyboard the room of a sheet is given up after a moment', async () => {
  const clock = new FakeClock();
  const space = new BottomSpace(clock, new FakeViewport(), new ChatLocalPrefs(new MemoryPreferences()));
  space.openSheet();
  expect(space.state.height).toBe(280);
  space.makeWayForKeyboard();
  // One millisecond short of the hold, to pin down its exact end.
  await clock.advance(419);
  expect(space.state.height).toBe(280);
  await clock.advance(1);
  expect(space.state.height).toBe(0);
});

test('a window made smaller with a mouse is no keyboard at all', async () => {
  const viewport = new FakeViewport();
  viewport.change({ height: 900, hasScreenKeyboard: false });
  const prefs = new ChatLocalPrefs(new MemoryPreferences());
  const space = new BottomSpace(new FakeClock(), viewport, prefs);
  space.setTyping(true);
  viewport.change({ height: 500 });
  space.openSheet();
  // Without a screen keyboard the full height follows the window down to 500, and 280 fits within
  // the 60% a sheet may take.
  expect(space.state).toMatchObject({ height: 280, hasKeyboard: false });
  expect(prefs.state.keyboardHeight).toBe(0);
});

test('a window made smaller while typing is no keyboard for ever', async () => {
  const clock = new FakeClock();
  const viewport = new FakeViewport();
  const space = new BottomSpace(clock, viewport, new ChatLocalPrefs(new MemoryPreferences()));
  space.setTyping(true);
  viewport.change({ height: 600 });
  space.openSheet();
  space.setTyping(false);
  await clock.advance(1500);
  // The sheet first took the 244 px the page had lost for a keyboard's height, and keeps them.
  // After 1500 ms the short page counts as full, so the whole sheet needs room.
  expect(space.state).toMatchObject({ height: 244, hasKeyboard: false });
});
