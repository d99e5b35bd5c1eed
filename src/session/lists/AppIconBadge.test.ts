import { expect, it } from 'vitest';
import { Store } from '@/base';
import { FakeClock } from '@/base/testing';
import { AppIconBadge } from './AppIconBadge';

class Conversations extends Store<{ unread: number; rows: object[] }> {
  constructor() {
    super({ unread: 0, rows: [] });
  }

  get unreadBadgeTotal(): number {
    return this.state.unread;
  }

  set = this.update;
}

function setUp() {
  const clock = new FakeClock();
  const conversations = new Conversations();
  const device = { shown: [] as number[], isBroken: false };
  const badge = new AppIconBadge(clock, {
    async show(count) {
      if (device.isBroken) throw new Error('no launcher');
      device.shown.push(count);
    },
  });
  badge.start(conversations);
  return { clock, conversations, device, badge };
}

it('writes once for a burst, and only what changed', async () => {
  const { clock, conversations, device, badge } = setUp();
  for (let unread = 1; unread <= 10; unread++) {
    conversations.set({ unread });
    await clock.advance(5);
  }
  expect(device.shown).toEqual([]);
  await clock.advance(75);
  expect(device.shown).toEqual([10]);
  conversations.set({ rows: [] });
  await clock.advance(80);
  expect(device.shown).toEqual([10]);
  await badge.syncNow(true);
  conversations.set({ unread: 0 });
  await clock.advance(80);
  expect(device.shown).toEqual([10, 10, 0]);
});

it('writes the same number again after a failure', async () => {
  const { clock, conversations, device } = setUp();
  conversations.set({ unread: 3 });
  device.isBroken = true;
  await clock.advance(80);
  device.isBroken = false;
  conversations.set({ rows: [] });
  await clock.advance(80);
  expect(device.shown).toEqual([3]);
});
