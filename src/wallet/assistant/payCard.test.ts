import { expect, it, test } from 'vitest';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import { PayChat } from './PayChat';
import { payCardOf } from './payCard';

test.each<[LedgerEntry, string, string, string]>([
  [
    { biz_type: 'withdraw', delta_fen: -1, status_text: '银行处理中' },
    '零钱提现',
    '提现到银行卡',
    '提现成功',
  ],
  [{ biz_type: 'red_packet_claim', title: ' ', peer_name: '江川' }, '江川', '红包已存入零钱', '支付成功'],
  [
    { biz_type: 'transfer_send', delta_fen: '-5', title: '转账' },
    '转账',
    '使用零钱支付',
    '支付成功，待对方收款',
  ],
  [{ biz_type: 'qr_receive', delta_fen: 5 }, '澜朵支付', '零钱入账', '支付成功，已存入零钱'],
])('the card of %o', (entry, title, method, status) => {
  expect(payCardOf(entry)).toEqual({ title, method, status });
});

it('shows the cached entries while the service is away, without a word, and tells a failure over nothing', async () => {
  const told: string[] = [];
  const cached: LedgerEntry[] = [
    { created_at: '2025-01-02', title: '同一秒里后来的' },
    { created_at: '2025-01-02' },
    { created_at: '2025-01-01' },
  ];
  for (const entries of [cached, []]) {
    const chat = new PayChat({
      cache: {
        loadSync: () => entries,
        ensureCurrentUserLoaded: () => Promise.reject(new Error('no disk')),
      },
      briefs: { subscribe: () => () => true, refresh: () => Promise.reject(new Error('offline')) },
      toast: (message) => told.push(message),
    });
    chat.enter();
    await new Promise((resolve) => setTimeout(resolve));
    expect(chat.state).toEqual({ entries: [...entries].reverse(), isLoading: false, isRefreshing: false });
  }
  expect(told).toEqual(['offline']);
});
