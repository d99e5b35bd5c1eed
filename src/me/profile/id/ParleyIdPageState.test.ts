import { expect, it } from 'vitest';
import { settle } from '@/base/testing';
import { ParleyIdPageState } from './ParleyIdPageState';

async function openPage({
  isVip = true,
  can = '1',
  remaining = '2',
  yearly = '3',
  joins = true,
  fails = false,
} = {}) {
  const log: string[] = [];
  const done = (name: string) => async () => {
    log.push(name);
    return true;
  };
  const page = new ParleyIdPageState({
    membership: { state: { isVip }, reload: async () => true },
    extras: {
      reload: async () => {
        log.push('load');
        if (fails) throw new Error('offline');
        const known = { vemo_id_can_change: can, vemo_id_change_remain: remaining };
        return { ...known, vemo_id_changes_per_year: yearly } as never;
      },
    },
    toast: (message) => log.push(message),
    askToJoin: async () => joins,
    join: done('join'),
    change: done('change'),
  });
  page.enter();
  await settle();
  await page.modify();
  return log.slice(1);
}

it.each([
  ['a member', {}, ['change', 'load']],
  ['a member whose changes are used up', { remaining: '0' }, ['本年度澜朵号修改次数已用完（每年 3 次）']],
  ['a member who may not change it', { can: '0', yearly: '0' }, ['本年度澜朵号修改次数已用完（每年 3 次）']],
  ['a member whose changes nobody knows', { fails: true }, ['load']],
  ['somebody who joins', { isVip: false }, ['join', 'load']],
  ['somebody who doesn’t join', { isVip: false, joins: false }, []],
])('lets %s go on as far as they may', async (_who, options, steps) => {
  expect(await openPage(options)).toEqual(steps);
});
