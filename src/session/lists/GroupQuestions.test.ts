/*
 * Checks how a join request is worded: the same id in `user` and `from_user` means that somebody
 * asks for themselves, a different one that a member invites them.
 */
import { expect, it, vi } from 'vitest';
import { imApi } from '@/service';
import { sessionSlots } from '../sessionSlots';
import { GroupQuestions } from './GroupQuestions';

it.each([
  ['invited by a member', { id: 2, nickname: '陈屿' }, '陈屿 邀请 白露 加入「自习室」，对方已同意，'],
  ['with the group’s code', { id: 12, nickname: '白露' }, '白露 申请加入「自习室」，'],
])('the owner reads of somebody who comes %s', (_way, from_user, wish) => {
  // Answering no ends the handler after the question, before it opens a page.
  const ask = vi.spyOn(sessionSlots, 'ask').mockResolvedValue(false);
  const questions = new GroupQuestions(imApi, async () => {});
  const group = { group_id: 'g', name: '自习室' };
  const user = { id: 12, nickname: '白露' };
  questions.onPacket({ type: 'group.update', data: { event: 'join_apply', group, user, from_user } });
  expect(ask.mock.lastCall?.[0].message).toBe(`${wish}请确认是否允许进群。`);
});
