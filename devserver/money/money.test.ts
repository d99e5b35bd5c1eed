/*
 * Tests red packets, transfers, code payments and the pay password against one running service,
 * reset before each test. The requests are often sent at the same moment, because the rules at
 * stake are about races: one payment for each request id, one winner for the last share, a fixed
 * number of wrong guesses. After them, wallet balances and the total from countMoney are compared
 * with what they should be. Moving the clock brings locks and unanswered payments to their end.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';
import { splitRedPacket } from './splitRedPacket';
import { countMoney } from './testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

const pin = { pay_password: '123456' };
const dayMs = 24 * 3600_000;
const client = (uid: number) => signedIn(service, uid);
/**
 * Taken from what signedIn returns, so it follows any change there.
 */
type Client = Awaited<ReturnType<typeof client>>;
const balance = async ({ api }: Client): Promise<number> => (await api('wallet/balance')).balance_fen;
const passTime = (offset_ms: number) => service.call('/__control/clock', { offset_ms });
/**
 * A packet for one person: an empty group_id, one share, and a peer_uid that the test adds. Group
 * tests override group_id and count and set peer_uid to 0.
 */
const toPeer = { group_id: '', count: 1, greeting: '', cover: '', ...pin };
/**
 * The owner and the five invited make six members, the same six people who take part in the storm.
 */
const hikers = async (owner: Client): Promise<string> =>
  (await owner.api('group/create', { name: '试试手气', member_ids: [2, 3, 4, 5, 6] })).group_id;

/**
 * Includes money that has been sent but not yet taken, so sending or claiming must leave this
 * total unchanged.
 */
const moneyInside = () => countMoney(service.service);

it('splits to the fen, and leaves one for everybody', () => {
  // Pairs of an amount and a number of shares. With 5 fen for 5, each share must be exactly 1;
  // with 6 for 5 or 101 for 100 there is a single fen to spare.
  for (const [fen, count] of [
    [1, 1],
    [5, 5],
    [6, 5],
    [101, 100],
    [200_000, 100],
  ] as const) {
    // Fifty rounds for each pair make 250 splits, since one lucky split would prove little.
    for (let time = 0; time < 50; time++) {
      const shares = splitRedPacket(fen, count);
      expect(shares).toHaveLength(count);
      expect(Math.min(...shares)).toBeGreaterThan(0);
      expect(shares.reduce((sum, share) => sum + share)).toBe(fen);
    }
  }
});

it('keeps every fen in a storm of payments, claims, answers and expiries', async () => {
  const people = await Promise.all([1, 2, 3, 4, 5, 6].map(client));
  const owner = people[0]!;
  const group_id = await hikers(owner);
  const before = moneyInside();
  const packets: string[] = [];
  const handed: string[] = [];
  for (let round = 0; round < 2; round++) {
    await Promise.all(
      people.map(async ({ api }, at) => {
        // The amounts run from 37 to 42 fen for four shares, and most of them don't divide evenly,
        // so a lost remainder would show in the total.
        const packet = { ...toPeer, amount_fen: 37 + at, peer_uid: 0, group_id, count: 4 };
        packets.push((await api('wallet/red_packet/send', packet)).message.content.packet_id);
        // Everybody pays the next one, and the sixth pays the first: at = 5 gives (6 % 6) + 1 = 1.
        const transfer = { peer_uid: ((at + 1) % 6) + 1, amount_fen: 1000 + at, note: '', ...pin };
        handed.push((await api('wallet/transfer/send', transfer)).message.content.transfer_id);
      }),
    );
    // What was just sent has left the wallets, but it waits in packets and transfers and still
    // counts.
    expect(moneyInside()).toBe(before);
    // The second half arrives when the time of the first packets is up.
    const storm = people.flatMap(({ refused }) => [
      ...packets.flatMap((packet_id) => [1, 2].map(() => refused('wallet/red_packet/claim', { packet_id }))),
      ...handed.flatMap((transfer_id) =>
        ['receive', 'refund', 'receive'].map((verb) => refused(`wallet/transfer/${verb}`, { transfer_id })),
      ),
    ]);
    // The lists keep growing, so the second round also plays the first round's payments, 360
    // requests after 180. Here the clock jumps two days in the midst of them, so claims compete
    // with expiry.
    const late = round % 2 === 1 ? [passTime((round + 1) * dayMs)] : [];
    const answers = await Promise.all([...late, ...storm]);
    // Many of these requests must lose, and being refused is fine. A 500 would mean that a race
    // broke something and wasn't answered properly.
    expect(answers.filter(({ code }) => code === 500)).toEqual([]);
    expect(moneyInside()).toBe(before);
  }
  // Far beyond the one day that payments stay open, so whatever is left must go back to its
  // senders.
  await passTime(9 * dayMs);
  await owner.api(`wallet/red_packet/detail?packet_id=${packets[0]}`);
  // The list is filled as answers arrive, so its first transfer may be between two others. The
  // helper used here accepts a refusal as well as a success.
  await owner.refused(`wallet/transfer/detail?transfer_id=${handed[0]}`);
  const balances = await Promise.all(people.map(balance));
  // Six people began with 100000 fen each. Summing wallets alone shows that nothing is still held
  // in a packet or a transfer.
  expect(balances.reduce((sum, fen) => sum + fen)).toBe(600_000);
}, 60_000);

describe('the pay password', () => {
  const payment = { ...toPeer, peer_uid: 2, amount_fen: 100 };

  it('locks after five misses, however many come at once, and whichever way they come', async () => {
    const { refused } = await client(1);
    // Eight wrong guesses at once, four by each way. If the two ways kept separate counts, or a
    // count was read before another guess was written, more than five would hear that the password
    // is wrong.
    const guesses = await Promise.all([
      ...[1, 2, 3, 4].map((n) => refused('wallet/pay_password/verify', { password: `00000${n}` })),
      ...[5, 6, 7, 8].map((n) =>
        refused('wallet/red_packet/send', { ...payment, pay_password: `00000${n}` }),
      ),
    ]);
    expect(guesses.filter(({ msg }) => msg === '支付密码错误')).toHaveLength(5);
    // This password is the right one, and the lock refuses it all the same.
    const locked = await refused('wallet/red_packet/send', payment);
    expect(locked.msg).toBe('错误次数过多，请 60 分钟后再试');
    // One millisecond past the hour.
    await passTime(3600_000 + 1);
    expect((await refused('wallet/red_packet/send', payment)).code).toBe(200);
  });

  // User 11 starts without a password, as the first answer shows, so the whole course from setting
  // to resetting can be played.
  it('is set once, and changed only by those who have just shown who they are', async () => {
    const { api, refused } = await client(11);
    expect(await api('wallet/pay_password/status')).toEqual({
      has_password: false,
      fingerprint_enabled: false,
    });
    expect((await refused('wallet/pay_password/set', { password: '12345' })).code).not.toBe(200);
    expect((await api('wallet/pay_password/set', { password: '111111' })).has_password).toBe(true);
    // Setting works while there is no password. Afterwards a change needs reset, and reset needs a
    // fresh confirmation.
    expect((await refused('wallet/pay_password/set', { password: '222222' })).code).not.toBe(200);
    expect((await refused('wallet/pay_password/reset', { password: '222222' })).msg).toBe('请先验证身份');
    await api('wallet/pay_password/verify', { password: '111111', purpose: 'pay_password' });
    await api('wallet/pay_password/reset', { password: '222222' });
    // The confirmation was spent on the reset before, so a second one is refused.
    expect((await refused('wallet/pay_password/reset', { password: '333333' })).msg).toBe('请先验证身份');
    const token = await service.signIn(11);
    // The login password is the other way to confirm, for those who no longer know the pay
    // password.
    await service.call('/api/user/verifyPwd', { password: 'demo1234', purpose: 'pay_password' }, token);
    // A malformed password is refused with 400 but doesn't spend the confirmation, since the next
    // reset succeeds without a new one.
    expect((await service.call('/api/im/wallet/pay_password/reset', { password: '4' }, token)).code).toBe(
      400,
    );
    const reset = await service.call('/api/im/wallet/pay_password/reset', { password: '444444' }, token);
    expect(reset.code).toBe(200);
  });

  it('given for one thing opens nothing else, and the login password opens no card', async () => {
    const token = await service.signIn(1);
    const call = (path: string, body?: object) => service.call(`/api/${path}`, body, token);
    const [{ id }] = (await call('im/bank_card/list')).data;
    // Tries all three doors in turn and tells which opened. The reset sets the same password
    // again, so the later rows can still confirm with it.
    const opened = async () => ({
      password: (await call('im/wallet/pay_password/reset', { password: '123456' })).code === 200,
      card: 'card_no' in (await call(`im/bank_card/detail?card_id=${id}`)).data,
      account: (await call('user/edit', { field: 'vemo_id', value: 'xiaoman-9' })).code === 200,
    });
    const [pay, login] = ['im/wallet/pay_password/verify', 'user/verifyPwd'] as const;
    const nothing = { password: false, card: false, account: false };
    // Each row gives the way of confirming, the purpose named and what may open. A purpose that
    // doesn't suit the way is accepted with 200 and still opens nothing.
    for (const [path, purpose, what] of [
      [pay, undefined, nothing],
      [pay, 'pay_password', { ...nothing, password: true }],
      [pay, 'card_number', { ...nothing, card: true }],
      [pay, 'vemo_id', nothing],
      [login, undefined, nothing],
      [login, 'pay_password', { ...nothing, password: true }],
      [login, 'card_number', nothing],
      [login, 'vemo_id', { ...nothing, account: true }],
    ] as const) {
      const password = path === pay ? '123456' : 'demo1234';
      expect((await call(path, { password, purpose })).code).toBe(200);
      // The path and purpose are compared too, so that a failure names its row.
      expect([path, purpose, await opened()]).toEqual([path, purpose, what]);
    }
    // The last row's confirmation was spent when its door opened, so nothing is left over.
    expect(await opened()).toEqual(nothing);
  });

  // The limit itself, 20000 fen, still passes, and one fen more needs the password. User 1 hasn't
  // chosen this and is refused even for 1 fen.
  it.each([
    ['up to 200 yuan for who chose so', 6, 20_000, 200],
    ['but no fen more', 6, 20_001, 400],
    ['for nobody else', 1, 1, 400],
  ])('may be left out %s', async (_what, uid, amount_fen, code) => {
    const { refused } = await client(uid);
    const reply = await refused('wallet/red_packet/send', { ...payment, amount_fen, pay_password: '' });
    expect(reply.code).toBe(code);
  });
});

describe('a payment', () => {
  // Each body is complete and valid. The refusals further down change one thing in it, so the
  // reason for a refusal is clear.
  const ways: [string, string, object][] = [
    ['red packet', 'wallet/red_packet/send', { ...toPeer, peer_uid: 2, amount_fen: 500 }],
    ['transfer', 'wallet/transfer/send', { peer_uid: 2, amount_fen: 500, note: '', ...pin }],
    ['code', 'wallet/qr_pay', { to_uid: 2, amount_fen: 500, note: '', ...pin }],
  ];
  it.each(ways)('by %s that is asked for again under its id is made once', async (_way, path, body) => {
    const payer = await client(1);
    // Three requests with one id run together, as when a client loses patience and sends again.
    const answers = await Promise.all([1, 2, 3].map(() => payer.api(path, { ...body, request_id: 'r1' })));
    // One distinct msg_id means that all three answers speak of the same message. Answers without
    // a message count as undefined, so they must agree in that as well.
    expect(new Set(answers.map(({ message }) => message?.msg_id)).size).toBe(1);
    expect(await balance(payer)).toBe(99_500);
    // The id is bound to its payment: with 501 fen in place of 500 it is refused, neither paid nor
    // answered as a repetition.
    const other = await payer.refused(path, { ...body, amount_fen: 501, request_id: 'r1' });
    expect(other.code).not.toBe(200);
    // A new id makes the same body a new payment, and another 500 fen leave the wallet.
    await payer.api(path, { ...body, request_id: 'r2' });
    expect(await balance(payer)).toBe(99_000);
  });

  // Turns each row into one object, with the path beside the fields, so that the table below can
  // spread it and override single fields.
  const [packet, transfer, code] = ways.map(([, path, body]) => ({ path, ...body })) as [
    { path: string },
    { path: string },
    { path: string },
  ];
  // The third entry is a part of the expected message, enough to show that the request failed for
  // this reason and not for another.
  it.each([
    ['a wrong password', { ...packet, pay_password: '654321' }, '支付密码错误'],
    ['more than there is', { ...transfer, amount_fen: 100_001 }, '零钱余额不足'],
    ['less than nothing', { ...transfer, amount_fen: -5 }, '金额'],
    ['half a fen', { ...code, amount_fen: 0.5 }, '金额'],
    ['a packet to oneself', { ...packet, peer_uid: 1 }, '不能给自己发红包'],
    ['a packet to both sides', { ...packet, group_id: 'g' }, '参数错误'],
    ['a packet to a foreign group', { ...packet, peer_uid: 0, group_id: 'nowhere' }, '不在该群聊'],
    ['a part of a share', { ...packet, count: 1.5 }, '红包个数'],
    ['more shares than people', { ...packet, count: 2 }, '红包个数'],
    ['a transfer to a stranger', { ...transfer, peer_uid: 11 }, '朋友验证'],
    ['a code of nobody', { ...code, to_uid: 999 }, '用户不存在'],
    ["one's own code", { ...code, to_uid: 1 }, '不能向自己付款'],
  ])('is refused for %s, and nothing moves', async (_what, { path, ...body }, reason) => {
    const payer = await client(1);
    expect((await payer.refused(path, body)).msg).toContain(reason);
    expect(await balance(payer)).toBe(100_000);
    // The payer's balance alone would miss money that appeared elsewhere, so the total of all is
    // checked as well.
    expect(moneyInside()).toBe(1_200_000);
  });
});

it('gives the last share to one of two, and tells the chat and each of them their own', async () => {
  const [owner, second, third, stranger] = await Promise.all([client(1), client(2), client(3), client(12)]);
  const group_id = await hikers(owner);
  const packet = { ...toPeer, amount_fen: 300, peer_uid: 0, group_id, count: 2 };
  const { message } = await owner.api('wallet/red_packet/send', packet);
  const { packet_id } = message.content;
  expect(message).toMatchObject({ msg_type: 'red_packet', content: { amount: 300, total: 2, claimed: 0 } });
  // They connect after the packet was sent, so the next update to reach them is the one for the
  // owner's claim.
  const [owners, seconds] = await Promise.all([owner.connect(), second.connect()]);
  const own = await owner.api('wallet/red_packet/claim', { packet_id });
  expect((await owners.next('chat.message_update')).data.content).toMatchObject({
    status: 'pending',
    claimed: 1,
    my_claim_fen: own.amount_fen,
  });
  // The same update goes to the second person without the owner's share, as they have claimed
  // nothing themselves.
  expect((await seconds.next('chat.message_update')).data.content).not.toHaveProperty('my_claim_fen');

  // One share is left for two people. One must get exactly the rest of the 300 fen, and the other
  // must hear that the packet is empty.
  const race = await Promise.all(
    [second, third].map(({ refused }) => refused('wallet/red_packet/claim', { packet_id })),
  );
  const won = race.filter(({ code }) => code === 200);
  expect(won.map(({ data }) => data)).toEqual([{ amount_fen: 300 - own.amount_fen, status: 'claimed' }]);
  expect(race.find(({ code }) => code !== 200)?.msg).toContain('领完');
  // Claiming again gives the first result once more and pays nothing new. Only the status differs,
  // as the packet is empty by now.
  expect(await owner.api('wallet/red_packet/claim', { packet_id })).toEqual({ ...own, status: 'claimed' });
  // To somebody outside the group the packet doesn't exist. A member who names the wrong group
  // gets the same answer.
  expect((await stranger.refused('wallet/red_packet/claim', { packet_id })).msg).toBe('红包不存在');
  const wrongGroup = { packet_id, group_id: 'other' };
  expect((await second.refused('wallet/red_packet/claim', wrongGroup)).msg).toBe('红包不存在');
  // The third person may have lost the race and still sees all claims, with the owner's first.
  const detail = await third.api(`wallet/red_packet/detail?packet_id=${packet_id}`);
  expect(detail).toMatchObject({ is_group: true, claimed: 2, claimed_fen_sum: 300, status: 'claimed' });
  expect(detail.claims[0]).toMatchObject({ uid: 1, nickname: '林小满', fen: own.amount_fen });
});

it("lets the receiver answer a transfer, nobody else, and sends back what wasn't taken in a day", async () => {
  const [payer, payee, other] = await Promise.all([client(1), client(2), client(3)]);
  const send = async (): Promise<string> => {
    const body = { peer_uid: 2, amount_fen: 1000, note: '饭钱', ...pin };
    return (await payer.api('wallet/transfer/send', body)).message.content.transfer_id;
  };
  // Sent one after another, 3000 fen in all: one to be received, one to be refunded and one to be
  // left alone.
  const [taken, returned, forgotten] = [await send(), await send(), await send()];
  const answer = ({ refused }: Client, verb: string, transfer_id: string) =>
    refused(`wallet/transfer/${verb}`, { transfer_id });
  // The payer takes part in the transfer and is told why they can't answer it. An outsider isn't
  // even told that it exists.
  expect((await answer(payer, 'receive', taken)).msg).toBe('仅收款方可操作');
  expect((await answer(other, 'receive', taken)).msg).toBe('转账不存在');
  expect((await answer(payee, 'receive', taken)).code).toBe(200);
  expect((await answer(payee, 'refund', taken)).msg).toBe('转账已处理');
  expect((await answer(payee, 'refund', returned)).code).toBe(200);
  await passTime(dayMs);
  expect((await answer(payee, 'receive', forgotten)).msg).toBe('转账已过期');
  // Of the three, just the received 1000 fen changed hands. The other two came back, one by refund
  // and one by expiry.
  expect([await balance(payer), await balance(payee)]).toEqual([99_000, 101_000]);
  const shown = (await payer.api('message/history?peer_uid=2&limit=10')).list.filter(
    ({ msg_type }: { msg_type: string }) => msg_type === 'transfer',
  );
  // Sorted by name, so the order of the messages in the history doesn't matter.
  expect(shown.map(({ content }: { content: { status: string } }) => content.status).sort()).toEqual([
    'expired',
    'received',
    'refunded',
  ]);
  const [entry] = await payee.api('wallet/ledger?limit=1');
  expect(entry).toMatchObject({ biz_type: 'transfer_receive', delta_fen: 1000, peer_name: '林小满' });
  expect(entry.created_at).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+\+08:00$/);
  // The newest entries come first: the expiry, then the refund that was made before the clock
  // moved.
  const [expired, refund] = await payer.api('wallet/ledger?limit=5');
  expect(entry.receive_time).toBe(entry.created_at);
  // The money came back no earlier than a day after it was sent.
  expect(Date.parse(expired.receive_time) - Date.parse(expired.transfer_time)).toBeGreaterThanOrEqual(dayMs);
  // Comparing the texts compares the times, as both have one format and one time zone.
  expect(refund.transfer_time < refund.receive_time).toBe(true);
});
