/*
 * Checks who is offered as a contact card and what happens when cards are sent. The friend list is
 * set up anew before each test, and chatAnswering plays a chat that records every post and fails
 * the cards of chosen users.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { surround } from '@/directory/testing';
import { FriendUser, UserSession } from '@/service';
import type { Outcome } from '@/session';
import { cardCandidates, sendCards } from './sendCards';

const people = [
  new FriendUser({ id: 2, nickname: '陈屿', remark: '屿', username: 'zr2' }),
  new FriendUser({ id: 3, username: 'zr3', remark: '阿三' }),
];

beforeEach(() => surround({ friends: people }));

/** A chat whose service answers each card by its user. */
function chatAnswering(answers: Record<number, string | undefined>) {
  const sent: [string, JsonMap][] = [];
  const post = (msgType: string, content: JsonMap) => {
    sent.push([msgType, content]);
    // Only cards can fail here; the text that replaces a card is accepted.
    const error = msgType === 'user_card' ? answers[content.user_id as number] : undefined;
    return { clientMsgId: '', outcome: Promise.resolve<Outcome>(error === undefined ? {} : { error }) };
  };
  return { sent, post };
}

test('offers the user first, and nobody who is blocked', () => {
  // The user shares id 2 with a friend in the list, so that person must be offered once, as the
  // user.
  const me = new UserSession({ id: 2, token: '', username: 'demo', vemoId: 'zr2' });
  const blocked = new FriendUser({ id: 4, status: 'black' });
  const offered = cardCandidates(me, [...people, blocked]);
  expect(
    offered.map(({ id, displayName, nickname, username }) => [id, displayName, nickname, username]),
  ).toEqual([
    [2, '我', '我', 'zr2'],
    [3, '阿三', '', 'zr3'],
  ]);
});

test('sends a card as a text where the service knows no cards', async () => {
  // Only the card of user 2 is refused. Its text comes last because both cards are posted before
  // an outcome is awaited. User 3 goes out as "zr3", so the private remark "阿三" stays out of the
  // card.
  const chat = chatAnswering({ 2: 'unsupported msg_type: user_card' });
  expect(await sendCards(chat, people)).toBeUndefined();
  const card = { user_id: 2, nickname: '陈屿', username: 'zr2', avatar: '' };
  expect(chat.sent).toEqual([
    ['user_card', card],
    ['user_card', { user_id: 3, nickname: 'zr3', username: 'zr3', avatar: '' }],
    ['text', { text: '[名片]陈屿', user_card: card }],
  ]);
});

// With one failure of two the arrivals are counted; when both fail, the last error is told
// instead.
test.each([
  [{ 3: '操作过于频繁' }, '已发送 1/2 张名片，部分失败'],
  [{ 2: '网络异常', 3: '操作过于频繁' }, '操作过于频繁'],
])('tells of cards that did not arrive', async (answers, told) => {
  expect(await sendCards(chatAnswering(answers), people)).toBe(told);
});
