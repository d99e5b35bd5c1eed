import { beforeEach, describe, expect, it, test } from 'vitest';
import { MemoryDatabases } from '@/platform/testing';
import { BrentoPayBrief, PayBriefStore } from '../assistant/PayBrief';
import { type LedgerEntry, WalletLedgerCache } from './WalletLedgerCache';

let databases: MemoryDatabases;
let uid = 1;
const open = () => new WalletLedgerCache(databases, () => uid);
beforeEach(() => {
  databases = new MemoryDatabases();
  uid = 1;
});

describe('WalletLedgerCache', () => {
  it('keeps the newest 120 entries of each user over a restart', async () => {
    const cache = open();
    const entries = Array.from({ length: 150 }, (_, n) => ({
      ledger_id: n,
      created_at: new Date(Date.UTC(2024, 0, 1, 0, n)).toISOString(),
    }));
    await cache.save([{ ledger_id: 'timeless' }, ...entries]);
    uid = 2;
    await cache.save([{ ledger_id: 'theirs' }]);
    uid = 1;
    const reopened = open();
    await reopened.init();
    for (const kept of [cache.loadSync(), reopened.loadSync()]) {
      expect(kept).toHaveLength(120);
      expect(kept[0]?.ledger_id).toBe(149);
    }
  });

  it('prefers what was saved while it opened', async () => {
    await open().save([{ ledger_id: 'old' }]);
    const cache = open();
    await Promise.all([cache.init(), cache.save([{ ledger_id: 'new' }])]);
    expect(cache.latestSync()?.ledger_id).toBe('new');
  });

  it('is empty after a change of user until that user is loaded', async () => {
    const cache = open();
    await cache.save([{ ledger_id: 'mine' }]);
    cache.clearMemory();
    expect(cache.loadSync()).toEqual([]);
    await cache.ensureCurrentUserLoaded();
    expect(cache.latestSync()).toEqual({ ledger_id: 'mine' });
  });

  it.each<[LedgerEntry, string]>([
    [{ ledger_id: ' 7 ', biz_type: 'a' }, '7'],
    [{ ledger_id: ' ', biz_type: 'recharge', biz_id: 5 }, 'recharge_5'],
    [{ delta_fen: -5, transfer_time: ' 2024-01-01 ' }, '-5_2024-01-01'],
    [{}, '0_'],
  ])('keys %o by %s', (entry, id) => expect(WalletLedgerCache.entryId(entry)).toBe(id));
});

test.each<[LedgerEntry, string, string]>([
  [{ delta_fen: '-1234', created_at: ' 2024-01-01 ' }, '已支付¥12.34', '2024-01-01'],
  [{ delta_fen: 5, transfer_time: 't' }, '已到账¥0.05', 't'],
  [{ delta_fen: 0, title: ' 红包 ', remark: 'x' }, '红包', ''],
  [{ title: '', remark: 'x' }, '交易通知', ''],
])('the brief of %o is %s', (entry, text, time) => {
  expect(BrentoPayBrief.of(entry)).toEqual({ text, time });
});

describe('PayBriefStore', () => {
  it('shows the newest cached entry when the service is away, and nothing once the bill is empty', async () => {
    const cache = open();
    await cache.save([{ delta_fen: 100, created_at: '2024-01-01' }]);
    let answer = async (): Promise<LedgerEntry[]> => Promise.reject(new Error('offline'));
    const store = new PayBriefStore(cache, { walletLedger: () => answer() });
    await store.load();
    expect(store.state.brief.text).toBe('已到账¥1.00');
    answer = async () => [];
    await store.load();
    expect(store.state.brief.time).toBe('');
    expect(cache.loadSync()).toEqual([]);
  });
});
