import { describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { paymentStubs } from '@/money/testing';
import { MemoryPreferences } from '@/platform/testing';
import { ApiException } from '@/service';

const { BuyVip } = await import('@/membership/buy/BuyVip');
const { QrPayState } = await import('@/money/code/QrPayState');
const { SendRedPacketState } = await import('@/money/redPacket/SendRedPacketState');
const { SendTransferState } = await import('@/money/transfer/SendTransferState');
const { BankCardItem } = await import('@/wallet/cards/BankCardItem');
const { Withdraw } = await import('@/wallet/withdraw/Withdraw');

const hourMs = 3600_000;
const promise = '¥7.00 暂未确认是否支付成功。可重试，不会重复扣款';
const wasPaid = '¥7.00 此前已支付成功。再次支付将是一笔新的付款';
const wasNotPaid = '¥7.00 此前未支付成功，没有扣款';
const isAnother = '¥7.00 暂未确认是否支付成功。当前选择与该笔不同，继续将是一笔新的付款';

/** A device, and a service that makes each order once. */
class World {
  readonly clock = new FakeClock();
  readonly preferences = new MemoryPreferences();
  /** To whom each order was paid, by its id. */
  readonly paid = new Map<string, unknown>();
  /** What the network loses of the next payment. */
  loses: 'request' | 'answer' | undefined;
  /** Questions about orders are answered when this is done. */
  asking: () => Promise<void> = async () => {};

  async charge(requestId = '', to: unknown = ''): Promise<JsonMap> {
    const { loses, paid } = this;
    this.loses = undefined;
    const isRepeated = paid.has(requestId);
    if (isRepeated && paid.get(requestId) !== to) throw new ApiException(400, '参数错误');
    if (loses !== 'request') paid.set(requestId, to);
    if (loses) throw new ApiException(-1, '超时', true);
    return { is_repeated: isRepeated };
  }

  newTab() {
    const status = async (ids: readonly string[]) => {
      await this.asking();
      return Object.fromEntries(ids.map((id) => [id, this.paid.has(id) ? 'paid' : 'unknown']));
    };
    return {
      ...paymentStubs(this.preferences, 1, status, this.clock),
      clock: this.clock,
      ensurePayPassword: vi.fn(async () => '123456'),
      toast: vi.fn(),
      close: vi.fn(),
    };
  }
}

/** Each page pays ¥7. Where there is a choice, it begins with "usual". */
type Kind = (
  world: World,
  tab: ReturnType<World['newTab']>,
) => {
  page: { enter(): void; leave(): void; notices: string[] };
  pay(): Promise<void>;
  choose?(id: string): unknown;
};

const kinds: Record<string, Kind> = {
  'red packet': (world, tab) => {
    const page = new SendRedPacketState(
      { ...tab, sendRedPacket: ({ requestId }) => world.charge(requestId) },
      { peerUid: 7, groupId: '' },
    );
    page.setAmount('7');
    return { page, pay: () => page.submit() };
  },
  transfer: (world, tab) => {
    const page = new SendTransferState(
      { ...tab, sendTransfer: ({ requestId }) => world.charge(requestId) },
      { peerUid: 7, name: '小明' },
    );
    page.onKey('7');
    return { page, pay: () => page.submit() };
  },
  'payment by code': (world, tab) => {
    const page = new QrPayState(
      { ...tab, qrPay: (_uid, _fen, _password, requestId) => world.charge(requestId) },
      { payeeUid: 7, name: '小明', amountFen: 700 },
    );
    return { page, pay: () => page.submit() };
  },
  withdrawal: (world, tab) => {
    const cards = ['usual', 'other'].map((id) => BankCardItem.fromJson({ id, is_default: id === 'usual' }));
    const pickCard = vi.fn();
    const page = new Withdraw(
      {
        ...tab,
        api: {
          walletWithdraw: ({ requestId, cardId }) => world.charge(requestId, cardId),
          walletWithdrawStatus: vi.fn(),
        },
        store: { list: async () => cards },
        watchTop: () => () => true,
        pickCard,
        openCards: vi.fn(),
      },
      100_000,
    );
    page.onKey('7');
    const choose = (id: string) => {
      pickCard.mockResolvedValue(page.state.cards?.find((card) => card.id === id));
      return page.pickCard();
    };
    return { page, pay: () => page.submit(), choose };
  },
  membership: (world, tab) => {
    const page = new BuyVip({
      ...tab,
      api: { vipActivate: (plan, _password, requestId) => world.charge(requestId, plan) },
      membership: {
        askForStatus: async () => ({ plans: ['other', 'usual'].map((plan) => ({ plan, price_fen: 700 })) }),
        learnFrom: (answer) => answer,
        reload: vi.fn(),
      },
    });
    return { page, pay: page.buy, choose: (id) => page.choose(id) };
  },
};

describe.each(Object.entries(kinds))('a %s without an answer', (_name, kind) => {
  async function open(world: World) {
    const tab = world.newTab();
    const opened = kind(world, tab);
    opened.page.enter();
    await settle();
    return { ...opened, tab };
  }

  async function lose(what: World['loses']) {
    const world = new World();
    const first = await open(world);
    await first.choose?.('other');
    world.loses = what;
    await first.pay();
    expect(first.page.notices).toEqual([promise]);
    return { world, first };
  }

  const offline = () => Promise.reject(new ApiException(-1, '超时', true));

  it.each([
    ['answer', 72, true, wasPaid, 2],
    ['answer', 72, false, promise, 1],
    ['request', 23, true, promise, 1],
    ['request', 25, true, wasNotPaid, 1],
    ['request', 25, false, promise, 1],
  ] as const)(
    'whose %s was lost, %i hours later, the service in reach: %s',
    async (what, hours, isInReach, notice, charges) => {
      const { world } = await lose(what);
      const [key] = world.preferences.keys();
      await world.clock.advance(hours * hourMs);
      if (!isInReach) world.asking = offline;
      const later = await open(world);
      expect(later.page.notices).toEqual([notice]);
      expect((await open(world)).page.notices).toEqual(notice === promise ? [promise] : []);
      await later.pay();
      expect(world.paid.size).toBe(charges);
      const isSameId = key!.includes([...world.paid.keys()].at(-1)!);
      expect([isSameId, later.page.notices, world.preferences.keys()]).toEqual([notice === promise, [], []]);
    },
  );

  it('is charged once when two tabs repeat it, and an intended second one is charged', async () => {
    const { world, first } = await lose('request');
    const second = await open(world);
    await first.pay();
    expect(second.page.notices).toEqual([promise]);
    await second.pay();
    expect(world.paid.size).toBe(1);
    expect(second.tab.toast).toHaveBeenCalledWith('这笔款项此前已支付成功，没有重复扣款');
    await (await open(world)).pay();
    expect(world.paid.size).toBe(2);
  });

  it('keeps its promise when the news comes while the password is typed, and for a page that has gone', async () => {
    const { world } = await lose('answer');
    let answer = () => {};
    const answered = new Promise<void>((resolve) => (answer = resolve));
    world.asking = () => answered;
    (await open(world)).page.leave();
    const later = await open(world);
    later.tab.ensurePayPassword.mockImplementation(async () => {
      answer();
      await settle();
      expect([later.page.notices, world.preferences.keys().length]).toEqual([[promise], 1]);
      return '123456';
    });
    await later.pay();
    expect([world.paid.size, later.page.notices]).toEqual([1, []]);
  });

  it('has a new day with each try', async () => {
    const { world, first } = await lose('request');
    await world.clock.advance(23 * hourMs);
    world.loses = 'request';
    await first.pay();
    await world.clock.advance(23 * hourMs);
    expect((await open(world)).page.notices).toEqual([promise]);
  });

  if (kind !== kinds.withdrawal && kind !== kinds.membership) return;

  it('says that another card or plan makes a new payment', async () => {
    const { world } = await lose('answer');
    world.asking = offline;
    const later = await open(world);
    await later.choose?.('usual');
    expect(later.page.notices).toEqual([isAnother]);
    await later.pay();
    expect([...world.paid.values()]).toEqual(['other', 'usual']);
  });
});
