/*
 * Drives a badge writer with a fake clock and a device that records each number shown or throws.
 * Session is the smallest store that offers an unread total and a session that can be null. setUp
 * starts the badge on it, so each test changes the store, advances the clock and compares the list
 * of writes.
 */
import { expect, it } from 'vitest';
import { Store } from '@/base';
import { FakeClock } from '@/base/testing';
import { AppIconBadge } from './AppIconBadge';

class Session extends Store<{ bootstrapping: boolean; session: object | null; unread: number }> {
  constructor() {
    super({ bootstrapping: false, session: {}, unread: 0 });
  }

  get unreadBadgeTotal(): number {
    return this.state.unread;
  }

  set = this.update;
}

function setUp() {
  const clock = new FakeClock();
  const session = new Session();
  const device = { shown: [] as number[], isBroken: false };
  const badge = new AppIconBadge(clock, {
    async show(count) {
      if (device.isBroken) throw new Error('no launcher');
      device.shown.push(count);
    },
  });
  badge.start(session);
  return { clock, session, device, badge };
}

it('writes once for a burst, and only what changed', async () => {
  const { clock, session, device, badge } = setUp();
  for (let unread = 1; unread <= 10; unread++) {
    session.set({ unread });
    await clock.advance(5);
  }
  expect(device.shown).toEqual([]);
  // The last change came at 45 ms and the clock now reaches 125 ms, exactly 80 ms after it.
  await clock.advance(75);
  expect(device.shown).toEqual([10]);
  session.set({ session: {} });
  await clock.advance(80);
  expect(device.shown).toEqual([10]);
  await badge.syncNow(true);
  session.set({ session: null });
  await clock.advance(80);
  expect(device.shown).toEqual([10, 10, 0]);
});

it('writes the same number again after a failure', async () => {
  const { clock, session, device } = setUp();
  session.set({ unread: 3 });
  device.isBroken = true;
  await clock.advance(80);
  device.isBroken = false;
  // The total is still 3, yet it's written, because the failed attempt didn't count as shown.
  session.set({ session: {} });
  await clock.advance(80);
  expect(device.shown).toEqual([3]);
});
