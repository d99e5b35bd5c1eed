/*
 * Checks against a running test service that a payment happens once and that no money appears or
 * vanishes. The first test sends every kind of payment several times at once, with some
 * connections cut, and compares the sum of all money before and after. The second lets three
 * payments fight over a balance that covers one, then asks again once there is money enough. Both
 * rely on the sample wallets, which start with 100,000 fen each.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { row } from '../query';
import { signedIn, startTestService, type TestService } from '../testing';
import { countMoney } from './testing';

let service: TestService;
// Each has its own: a request that nobody waited for may arrive late.
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

/**
 * The password of the sample accounts.
 */
const pin = { pay_password: '123456' };
const monthFen = 1800;
const dayMs = 24 * 3600_000;
const ways: [string, number, object][] = [
  ['wallet/red_packet/send', 700, { peer_uid: 2, group_id: '', greeting: '', cover: '' }],
  ['wallet/transfer/send', 800, { peer_uid: 2, note: '' }],
  ['wallet/qr_pay', 900, { to_uid: 2, note: '' }],
  ['wallet/withdraw', 1000, {}],
  ['vip/activate', monthFen, { plan: 'month' }],
];

/** What is in the house and what has left it, by the withdrawals and by the time that members have bought. */
function allMoney(): number {
  const { db } = service.service;
  const out = row<{ fen: number }>(db, 'SELECT coalesce(sum(amount_fen), 0) AS fen FROM withdrawals')!.fen;
  const member = row<{ expires_at: number }>(db, 'SELECT expires_at FROM memberships WHERE uid = 1')!;
  // Bought months are read off the end of the membership, less the 365 days counted as there from
  // the start. An end 427 days ahead leaves 62 days, so 2 months and 3600 fen. Rounding absorbs
  // the time that the test itself takes.
  const months = Math.round((member.expires_at - Date.now() - 365 * dayMs) / (31 * dayMs));
  return countMoney(service.service) + out + months * monthFen;
}

it('takes each payment once, and loses no fen, however often it is asked for, cut off and raced for', async () => {
  const payer = await signedIn(service, 1);
  const token = await service.signIn(1, 1);
  const before = allMoney();
  const total = ways.reduce((sum, [, fen]) => sum + fen, 0);
  /** The request goes out, and nobody waits for its answer. */
  const cut = async (path: string, body: object) => {
    // The abort may come before or after the payment was made, and both have to be fine. The empty
    // catch keeps the aborted fetch from failing the whole round.
    const ending = new AbortController();
    const sent = fetch(`${service.url}/api/im/${path}`, {
      method: 'POST',
      headers: { token, 'content-type': 'application/json' },
      body: JSON.stringify(body),
      signal: ending.signal,
    }).catch(() => {});
    setTimeout(() => ending.abort(), 20);
    await sent;
  };
  for (const round of [1, 2, 3]) {
    await Promise.all(
      ways.flatMap(([path, amount_fen, rest]) => {
        // The four requests of one kind share their request_id, so only one of them may be paid.
        // The round in the id makes the next four a new payment.
        const body = { ...rest, ...pin, amount_fen, request_id: `${path}-${round}` };
        return [cut(path, body), payer.api(path, body), payer.api(path, body), cut(path, body)];
      }),
    );
    // What was paid stays paid for whoever asks again, even with words changed, or when nothing more may be paid.
    for (const [path, amount_fen, rest] of ways) {
      // The password is wrong here on purpose: a payment already made has to be recognised without
      // it.
      const again = { ...rest, amount_fen, greeting: '补', note: '补', pay_password: '000000' };
      const answer = await payer.api(path, { ...again, request_id: `${path}-${round}` });
      expect(answer.is_repeated).toBe(true);
    }
    expect(allMoney()).toBe(before);
    // One round costs 5200 fen, so the balance goes from 94,800 after the first to 84,400 after
    // the third.
    expect((await payer.api('wallet/balance')).balance_fen).toBe(100_000 - round * total);
  }
  // What nobody took comes back.
  await service.call('/__control/clock', { offset_ms: dayMs + 1 });
  // No packet or transfer has the id x, so both calls are refused, but each runs its expiry before
  // it looks, and that pays the refunds.
  await payer.refused('wallet/red_packet/detail?packet_id=x');
  await payer.refused('wallet/transfer/detail?transfer_id=x');
  // The packets and transfers are back, 1500 fen a round, so only 3 times 3700 stay spent and
  // 88,900 remain.
  expect((await payer.api('wallet/balance')).balance_fen).toBe(100_000 - 3 * (total - 700 - 800));
  expect(allMoney()).toBe(before);
}, 60_000);

it('lets payments compete for the last money, and keeps a refused one from being paid late', async () => {
  const { api, refused } = await signedIn(service, 2);
  const before = countMoney(service.service);
  // Of 100,000 fen only one payment of 60,000 can be made.
  const bodies = [1, 2, 3].map((n) => ({ ...pin, to_uid: 3, amount_fen: 60_000, request_id: `last-${n}` }));
  const answers = await Promise.all(bodies.map((body) => refused('wallet/qr_pay', body)));
  expect(answers.map(({ code }) => code).sort()).toEqual([200, 400, 400]);
  // User 3 pays the 60,000 back, so the refused payments could now be afforded. They still have to
  // get their first answer again.
  await (await signedIn(service, 3)).api('wallet/qr_pay', { ...pin, to_uid: 2, amount_fen: 60_000 });
  for (const [at, { code }] of answers.entries()) {
    expect((await refused('wallet/qr_pay', bodies[at])).code).toBe(code);
  }
  // An id that was never sent is unknown, and so are all of them to another user.
  const request_ids = [...bodies.map(({ request_id }) => request_id), 'never'];
  const statuses = answers.map(({ code }) => (code === 200 ? 'paid' : 'refused'));
  expect(Object.values(await api('wallet/order/status', { request_ids }))).toEqual([...statuses, 'unknown']);
  const other = await signedIn(service, 4);
  expect(Object.values(await other.api('wallet/order/status', { request_ids }))).toEqual(
    request_ids.map(() => 'unknown'),
  );
  expect((await api('wallet/balance')).balance_fen).toBe(100_000);
  expect(countMoney(service.service)).toBe(before);
});
