/*
 * Drives a ToastStore with a fake clock, so that replacing, hiding and the choice between toast
 * and snack bar can be checked to the millisecond.
 */
import { createElement as h } from 'react';
import { expect, it } from 'vitest';
import { FakeClock } from '@/base/testing';
import { ToastStore } from './VemoToast';

it('shows one toast at a time, each for its full time', async () => {
  const clock = new FakeClock();
  const toast = new ToastStore(clock);
  toast.show('一');
  await clock.advance(1000);
  // Comes 1000 ms into the first toast. The first one's timer would fire 800 ms from here, so the
  // text still standing after 1799 ms proves that it was cancelled.
  toast.show('二');
  toast.show('  ');
  await clock.advance(1799);
  expect(toast.state.shown?.content).toBe('二');
  await clock.advance(1);
  expect(toast.state.shown).toBeNull();
});

const icon = h('svg');
const action = { label: '查看', onPress() {} };

it.each([
  [
    'lines',
    h('div', null, h('div', null, '已保存'), h('div', null, '可在收藏中查看')),
    '已保存 可在收藏中查看',
  ],
  ['an icon beside its text', h('div', null, icon, h('span', null, '已'), '保存'), '已保存'],
  ['an icon only', icon, null],
])('a snack bar of %s', async (_, content, text) => {
  const clock = new FakeClock();
  const toast = new ToastStore(clock);
  toast.showSnackBar(content, { action });
  expect(toast.state.shown).toEqual(
    text ? { content: text, isToast: true } : { content, action, isToast: false },
  );
  // Long enough for a toast to end; a snack bar with an action gets no timer and still stands.
  await clock.advance(4000);
  expect(toast.state.shown === null).toBe(text !== null);
});
