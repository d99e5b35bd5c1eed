/*
 * Tests the deletion of one-way friends, singly and in a batch, against a fake service. The open
 * helper builds the model, lets its first load finish and returns the logs. Questions and service
 * calls go into the same calls array, so one comparison proves both that the user was asked first
 * and what was sent.
 */
import { expect, it } from 'vitest';
import { settle } from '@/base/testing';
import { ZombieFans } from './ZombieFans';

/**
 * The friends get the uids 5, 6 and 0, because 'x' is no number, and 'junk' is dropped since it is
 * no map.
 */
const lists = {
  deleted_me: [
    { friend_id: '5', display_name: ' ', remark: '', nickname: '', username: 'li' },
    { id: 6, display_name: '阿六' },
    { id: 'x', nickname: '无号' },
    'junk',
  ],
};

interface Answers {
  ok?: unknown;
  failure?: string;
  isSure?: boolean;
}

async function open(answers: Answers = {}) {
  const toasts: string[] = [];
  const calls: unknown[] = [];
  const call = async (argument: unknown) => {
    calls.push(argument);
    if (answers.failure) throw new Error(answers.failure);
    return { ok: answers.ok as never };
  };
  const fans = new ZombieFans({
    api: { zombieFans: async () => lists, deleteFriend: call as never, deleteFriendsBatch: call },
    session: { refreshHome: async () => {} },
    toast: (message) => toasts.push(message),
    confirm: async (title, message) => {
      calls.push(`${title} ${message}`);
      return answers.isSure ?? true;
    },
  });
  fans.enter();
  await settle();
  return { fans, toasts, calls, uids: () => fans.state.deleted_me.map(({ uid }) => uid) };
}

it('deletes one after a question, and nobody without an id', async () => {
  const { fans, toasts, calls, uids } = await open();
  expect(fans.state.deleted_me.map(({ name }) => name)).toEqual(['', '阿六', '无号']);
  expect(fans.state.blocked_me).toEqual([]);
  // The second friend in this loop has uid 0, so deleteOne returns before it asks, and calls holds
  // one question only.
  for (const friend of fans.state.deleted_me.slice(1)) await fans.deleteOne(friend);
  expect(calls).toEqual(['删除好友 确定删除「阿六」？删除后将从通讯录移除。', 6]);
  expect(uids()).toEqual([5, 0]);
  expect(toasts).toEqual(['已删除']);
});

// The number in the toast is the service's ok when there is one, otherwise the count of those
// selected, here 2.
it.each<[Answers, number[], boolean, string | undefined]>([
  [{ ok: 1 }, [0], false, '已删除 1 人'],
  [{}, [0], false, '已删除 2 人'],
  [{ failure: '服务器开小差了' }, [5, 6, 0], true, '服务器开小差了'],
  [{ isSure: false }, [5, 6, 0], true, undefined],
])('deletes several in their order of selection, with %o', async (answers, left, isSelecting, toast) => {
  const { fans, toasts, calls, uids } = await open(answers);
  fans.startSelecting(6);
  fans.toggle(0);
  fans.toggle(5);
  await fans.deleteSelected();
  expect(calls).toEqual(['批量删除 确定删除选中的 2 人？', ...(answers.isSure === false ? [] : [[6, 5]])]);
  expect(uids()).toEqual(left);
  expect(fans.state).toMatchObject({ isSelecting, selected: isSelecting ? [6, 5] : [] });
  expect(toasts[0]).toBe(toast);
});
