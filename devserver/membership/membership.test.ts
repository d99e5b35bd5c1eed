/*
 * Runs membership purchases and invite rewards against a started test service, and compares the
 * money counted before and after. Requests are sent several at a time on purpose, to show that a
 * repeat neither charges nor pays twice. `refused` hands back the whole reply even when the call
 * succeeds, so the tests can sort the codes afterwards.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { countMoney } from '../money/testing';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

const pin = { pay_password: '123456' };
const dayMs = 24 * 3600_000;
const codeOfFirst = 'ZR-B7E1-5A3C';

it('sells a membership once for each request, adds to what is left, and takes the money for it', async () => {
  const { api, refused } = await signedIn(service, 2);
  const before = countMoney(service.service);
  expect(await api('vip/status')).toMatchObject({ is_vip: false, plan: '', limits: { group_members: 500 } });
  const order = { plan: 'month', request_id: 'v1', ...pin };
  // Three requests share one `request_id`, so the money may fall by 1800 and not by 5400.
  const [first] = await Promise.all([1, 2, 3].map(() => api('vip/activate', order)));
  expect(first).toMatchObject({ is_vip: true, plan: 'month', limits: { group_members: 1000 } });
  expect(countMoney(service.service)).toBe(before - 1800);
  const later = await api('vip/activate', { plan: 'year', request_id: 'v2', ...pin });
  // The year is added to the first expiry, not to the time of the second purchase, which makes the
  // difference exact.
  expect(Date.parse(later.expire_at) - Date.parse(first.expire_at)).toBe(366 * dayMs);
  expect((await api('wallet/ledger?limit=1'))[0]).toMatchObject({
    title: '开通年度会员',
    delta_fen: -16_800,
  });

  expect((await refused('vip/activate', { plan: 'free', ...pin })).msg).toBe('会员套餐不存在');
  expect((await refused('vip/activate', { plan: 'month', pay_password: '000000' })).msg).toBe('支付密码错误');
  // These spend what is left, and it does not matter which of them go through. If all five did,
  // the total would be 1800 + 6 × 16,800 = 102,600 fen, more than the last check allows.
  for (let year = 0; year < 5; year++) await refused('vip/activate', { plan: 'year', ...pin });
  expect((await refused('vip/activate', { plan: 'year', ...pin })).msg).toBe('零钱余额不足');
  expect(countMoney(service.service)).toBeGreaterThanOrEqual(before - 100_000);
});

it('pays for everybody who was brought, gives a turn of the wheel, and pays out once', async () => {
  const [inviter, guest] = await Promise.all([signedIn(service, 1), signedIn(service, 5)]);
  const before = countMoney(service.service);
  // User 1 already has seeded invitees, so the checks below compare with this starting point.
  const { balance_fen, invited_count } = await inviter.api('invite/summary');
  // Of two bindings at once just one may count, which is why the balance grows by 200 and not 400.
  await Promise.all([1, 2].map(() => guest.refused('invite/bind', { invite_code: codeOfFirst })));
  const earned = await inviter.api('invite/summary');
  expect(earned).toMatchObject({ balance_fen: balance_fen + 200, invited_count: invited_count + 1 });
  expect((await inviter.api('invite/list'))[0]).toMatchObject({
    uid: 5,
    nickname: '顾南枝',
    reward_fen: 200,
  });

  const { turns, prizes } = await inviter.api('invite/wheel/status');
  expect(turns).toBe(invited_count + 1);
  // Two more spins than there are turns: the surplus has to be refused even when all arrive
  // together.
  const spins = await Promise.all(
    Array.from({ length: turns + 2 }, () => inviter.refused('invite/wheel/spin', {})),
  );
  const won = spins.filter(({ code }) => code === 200).map(({ data }) => data);
  expect(won).toHaveLength(turns);
  for (const { prize_index, title } of won) expect(prizes[prize_index].title).toBe(title);

  const sum = won.reduce((fen, { amount_fen }) => fen + amount_fen, earned.balance_fen);
  const payouts = await Promise.all([1, 2].map(() => inviter.refused('invite/withdraw', { amount_fen: 0 })));
  expect(payouts.map(({ code }) => code).sort()).toEqual([200, 400]);
  // Neither the binding nor the spins touch the wallets; the single payout accounts for the whole
  // difference.
  expect(countMoney(service.service)).toBe(before + sum);
  expect(await inviter.api('invite/summary')).toMatchObject({ balance_fen: 0, total_fen: sum });
});
