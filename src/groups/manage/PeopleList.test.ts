/*
 * Checks that a failed first load leaves people undefined, which is not the same as an empty list,
 * and that a reload then fills it.
 */
import { expect, test, vi } from 'vitest';
import { settle } from '@/base/testing';
import { PeopleList } from './PeopleList';

test('is empty only once the service has said so', async () => {
  // Only the first call rejects; later ones give an empty list.
  const load = vi.fn(async () => []).mockRejectedValueOnce(new Error('网络异常'));
  const toast = vi.fn();
  const list = new PeopleList(load, toast);
  list.enter();
  await settle();
  expect(list.state).toEqual({ people: undefined, isLoading: false, isChanging: false });
  expect(toast).toHaveBeenCalledWith('网络异常');
  list.reload();
  expect(list.state.isLoading).toBe(true);
  await settle();
  expect(list.state).toEqual({ people: [], isLoading: false, isChanging: false });
});
