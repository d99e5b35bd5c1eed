/*
 * Drives the page state with a store whose changes succeed but whose answers are lost, and expects
 * the state to follow the service.
 */
import { expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { MinorMode } from './MinorMode';

it('shows what holds on the service when the answer to a change is lost', async () => {
  let isOn = false;
  const toast = vi.fn();
  const change = (wanted: boolean) => async () => {
    // The change is made before the error is thrown, which is the case under test.
    isOn = wanted;
    throw new Error('没有回应');
  };
  const store = {
    minorModeEnabled: async () => isOn,
    refresh: async () => isOn,
    refusalOf: async () => undefined,
    guardWith: change(true),
    turnOff: change(false),
  };
  // Gives the same PIN to each question, so the repeated entry matches.
  const mode = new MinorMode({ store, toast, askForPin: async () => '2580' });
  mode.enter();
  await settle();
  await mode.turnOn();
  expect(mode.state.isOn).toBe(true);
  await mode.turnOff();
  expect(mode.state.isOn).toBe(false);
  expect(toast.mock.calls).toEqual([['没有回应'], ['没有回应']]);
});
