import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ConversationItem } from '@/service';
import { endSession } from '@/session/testing';
import { ChatHistories } from './ChatHistories';

const toast = vi.fn();
beforeEach(() => toast.mockClear());

describe('clearing all chats', () => {
  const rows = ['p_1_2', 'g_8', 'p_1_3'].map((conversationId) => new ConversationItem({ conversationId }));
  const start = (update: (id: string) => Promise<void>) => {
    const updateConversationPref = vi.fn(update);
    const refreshHome = vi.fn(async () => {});
    const histories = new ChatHistories({ conversations: { updateConversationPref }, refreshHome, toast });
    return {
      done: histories.clearAll(rows),
      histories,
      refreshHome,
      calls: updateConversationPref.mock.calls,
    };
  };

  it('goes through them in order and refreshes once, at the end', async () => {
    const { done, histories, refreshHome, calls } = start(async () => {});
    void histories.clear(rows[0]!);
    await done;
    const clear = { clearHistory: true };
    expect(calls).toEqual([
      ['p_1_2', clear, { refresh: false }],
      ['g_8', clear, { refresh: false }],
      ['p_1_3', clear, { refresh: true }],
    ]);
    expect(refreshHome).not.toHaveBeenCalled();
    expect(toast.mock.calls).toEqual([['已全部清空', 4000]]);
  });

  it('stops at the first failure, and says it', async () => {
    const { done, histories, refreshHome, calls } = start(async (id) => {
      if (id === 'g_8') throw new Error('网络异常');
    });
    await done;
    expect([calls.length, refreshHome.mock.calls.length, histories.state.isBusy]).toEqual([2, 1, false]);
    expect(toast.mock.calls).toEqual([['网络异常', 4000]]);
  });

  it('touches nothing of the next user', async () => {
    const { done, refreshHome, calls } = start(async () => endSession('switch'));
    await done;
    expect([calls.length, refreshHome.mock.calls.length, toast.mock.calls.length]).toEqual([1, 0, 0]);
  });
});
