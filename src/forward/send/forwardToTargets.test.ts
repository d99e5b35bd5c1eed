/*
 * Runs `forwardToTargets` against a mocked outbox and checks its result together with the last
 * words shown to the user. `send` queues one outcome per expected post, starts the forward and
 * moves the fake clock, so outcomes must be listed in posting order: all messages for chat 2, then
 * all for chat 3.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { surround } from '@/directory/testing';
import { ChatMessage } from '@/service';
import { type Outcome, outbox } from '@/session';
import { endSession } from '@/session/testing';
import { VemoToast } from '@/ui';
import { ForwardTarget } from '../targets/ForwardTarget';
import { type ForwardOptions, forwardToTargets } from './forwardToTargets';

const arrived: Outcome = { message: new ChatMessage() };
const refused: Outcome = { error: '不行' };
/**
 * Never settles, which stands for a post that gets no answer while the network is away.
 */
const waiting = new Promise<Outcome>(() => {});
const targets = [2, 3].map((uid) => ForwardTarget.fromPeer(uid, `${uid}`, ''));
/**
 * Newest first on purpose, so that the order test fails if the sorting by time is lost.
 */
const messages = ['2', '1'].map((at) => new ChatMessage({ msgId: at, createdAt: at, content: { text: at } }));
const post = vi.spyOn(outbox, 'post');
const tell = vi.spyOn(VemoToast, 'showSnackBar');

beforeEach(() => {
  surround();
  vi.useFakeTimers();
  post.mockReset();
  tell.mockReset();
  // Vitest runs the returned function after each test, so real timers are back before the next
  // one.
  return () => vi.useRealTimers();
});

async function send(count: number, outcomes: (Outcome | Promise<Outcome>)[], options: ForwardOptions = {}) {
  for (const outcome of outcomes)
    post.mockReturnValueOnce({ clientMsgId: '', outcome: Promise.resolve(outcome) });
  const sending = forwardToTargets(messages.slice(0, count), targets, options);
  // Just past the 8000 ms of patience. Once is enough even for two unanswered posts: after the
  // first counts as waiting, the next gets a limit of 0.
  await vi.advanceTimersByTimeAsync(8100);
  return [await sending, tell.mock.lastCall?.[0]];
}

const merged: ForwardOptions = { mode: 'merged' };

it.each<[string, number, (Outcome | Promise<Outcome>)[], ForwardOptions, boolean, string]>([
  ['one message', 1, [arrived, arrived], {}, true, '已转发给好友'],
  ['several', 2, [arrived, arrived, arrived, arrived], {}, true, '已逐条转发 2 条消息到 2 个聊天'],
  ['some refused', 2, [arrived, refused, refused, arrived], {}, true, '已转发 2 条，失败 2 条'],
  ['all refused', 1, [refused, refused], {}, false, '转发失败，请检查网络后重试'],
  ['a record', 2, [arrived, arrived], merged, true, '已合并转发到 2 个聊天'],
  ['a record refused once', 2, [arrived, refused], merged, true, '已合并转发（部分失败）'],
  ['no network yet', 1, [waiting, waiting], {}, true, '网络不佳，连接后将自动发送'],
])('%s', async (_what, count, outcomes, options, isSent, text) => {
  expect(await send(count, outcomes, options)).toEqual([isSent, text]);
});

it('goes from chat to chat, the oldest message first', async () => {
  await send(2, [arrived, arrived, arrived, arrived]);
  const order = post.mock.calls.map(([to, , content]) => [to.peerUid, content.text]);
  expect(order).toEqual([
    [2, '1'],
    [2, '2'],
    [3, '1'],
    [3, '2'],
  ]);
});

it('says nothing to the next account', async () => {
  // The account changes in a microtask, after `forwardToTargets` has synchronously noted the
  // session epoch and posted. The epochs then differ when the first outcome comes in, so it
  // returns false without a toast.
  const leaving = Promise.resolve().then(() => {
    endSession('switch');
    return { error: '' };
  });
  expect(await send(1, [leaving, leaving])).toEqual([false, undefined]);
});
