import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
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
  async function follow(first: LedgerEntry[]) {
    const cache = open();
    await cache.save(first);
    const clock = new FakeClock();
    const im = { isUp: true };
    const walletLedger = vi.fn(async (): Promise<LedgerEntry[]> => Promise.reject(new Error('offline')));
    const store = new PayBriefStore(cache, { walletLedger }, () => uid, { clock, im });
    return { cache, clock, im, walletLedger, store };
  }

  it('shows the newest cached entry when the service is away, and nothing once the bill is empty', async () => {
    const { cache, walletLedger, store } = await follow([{ delta_fen: 100, created_at: '2024-01-01' }]);
    await store.load();
    expect(store.state.brief.text).toBe('已到账¥1.00');
    walletLedger.mockResolvedValue([]);
    await store.load();
    expect(store.state.brief.time).toBe('');
    expect(cache.loadSync()).toEqual([]);
  });

  it('asks again once for a burst of news of money, and without a link at the next look', async () => {
    const { clock, im, walletLedger, store } = await follow([]);
    im.isUp = false;
    const tell = (type: string, msg_type: string, from_uid: number, content = {}) =>
      store.onPacket({ type, data: { msg_type, from_uid, content } });
    // Nothing has moved yet, or nothing of this account's.
    tell('chat.message', 'text', 1);
    tell('chat.message', 'transfer', 2);
    tell('chat.message_update', 'red_packet', 2, { claimer_uids: [3] });
    store.hearBalance(0);
    await clock.advance(5000);
    store.catchUp();
    expect(walletLedger).not.toHaveBeenCalled();

    tell('chat.message', 'red_packet', 1);
    tell('chat.message_update', 'transfer', 2);
    tell('chat.message_update', 'red_packet', 2, { claimer_uids: [3, 1] });
    store.hearBalance(500);
    await clock.advance(5000);
    expect(walletLedger).toHaveBeenCalledTimes(1);
    walletLedger.mockResolvedValue([{ delta_fen: 500, balance_after: 500 }]);
    store.catchUp();
    await settle();
    expect(store.state.brief.text).toBe('已到账¥5.00');
    store.catchUp();
    store.hearBalance(500);
    await clock.advance(5000);
    expect(walletLedger).toHaveBeenCalledTimes(2);
  });

  it('repeats by itself what fails while there is a link', async () => {
    const { clock, walletLedger, store } = await follow([]);
    store.refreshSoon();
    await clock.advance(3000);
    expect(walletLedger).toHaveBeenCalledTimes(1);
    walletLedger.mockResolvedValue([{ delta_fen: -700 }]);
    await clock.advance(60_000);
    expect(store.state.brief.text).toBe('已支付¥7.00');
    expect(walletLedger).toHaveBeenCalledTimes(2);
  });

  it('asks once for each own movement in a red packet, however many others open it', async () => {
    const { clock, walletLedger, store } = await follow([]);
    const asks = async (from_uid: number, claimer_uids: number[], status = 'pending') => {
      const before = walletLedger.mock.calls.length;
      const content = { packet_id: 'p', status, claimer_uids };
      store.onPacket({ type: 'chat.message_update', data: { msg_type: 'red_packet', from_uid, content } });
      await clock.advance(5000);
      return walletLedger.mock.calls.length - before;
    };
    walletLedger.mockResolvedValue([{ biz_type: 'red_packet_send', biz_id: 'p', delta_fen: -900 }]);
    expect([await asks(1, [2]), await asks(1, [2, 3])]).toEqual([0, 0]);
    walletLedger.mockResolvedValue([{ biz_type: 'red_packet_claim', biz_id: 'p', delta_fen: 5 }]);
    expect([await asks(2, [3, 1]), await asks(2, [3, 1, 4]), await asks(1, [2, 3, 1])]).toEqual([1, 0, 0]);
    expect(await asks(1, [2, 3, 1], 'expired')).toBe(1);
  });

  it('takes no older answer for a newer one', async () => {
    const { walletLedger, store } = await follow([]);
    const answers: ((entries: LedgerEntry[]) => void)[] = [];
    walletLedger.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
    const asked = [store.refresh(), store.refresh()];
    answers[1]!([{ delta_fen: -2 }]);
    answers[0]!([{ delta_fen: -1 }]);
    await Promise.all(asked);
    expect(store.state.brief.text).toBe('已支付¥0.02');
  });
});
