/*
 * Checks that a signed-in user can neither read nor change what belongs to others by naming its
 * id. User 1 first creates or looks up one thing of each kind, and user 3 then sends requests with
 * those ids. All tests share one service and its data, so a request that wrongly succeeds can also
 * upset the tests after it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { countMoney } from './money/testing';
import { signedIn, startTestService, type TestService } from './testing';

let service: TestService;
/** What belongs to users 1 and 2, by the names that the requests below use. */
const theirs: Record<string, string> = {};
/**
 * Assigned last in the setup, and used by all tests.
 */
let stranger: Awaited<ReturnType<typeof signedIn>>;

beforeAll(async () => {
  service = await startTestService();
  const owner = await signedIn(service, 1);
  const pin = { pay_password: '123456' };
  // Amounts are in fen, so 100 is one yuan. The packet and the transfer both go to user 2, which
  // leaves user 3 outside of them.
  const money = { peer_uid: 2, amount_fen: 100, note: '', ...pin };
  const [card] = await owner.api('bank_card/list');
  const withdrawal = await owner.api('wallet/withdraw', { amount_fen: 100, card_id: card.id, ...pin });
  const recharge = await owner.api('wallet/recharge', { amount_fen: 100, pay_channel: 'alipay', ...pin });
  const packet = (await owner.api('wallet/red_packet/send', { ...money, count: 1 })).message;
  const transfer = (await owner.api('wallet/transfer/send', money)).message;
  await owner.api('report', { target_type: 'user', target_id: '2', category: '其他', reason: '诈骗' });
  // Each `$name` in the table below needs its key here: a missing one would be sent as the text
  // "undefined" and be refused for the wrong reason. The favorite isn't created above, so the data
  // of the test service must hold one for user 1.
  Object.assign(theirs, {
    card: card.id,
    withdrawal: withdrawal.order_sn,
    recharge: recharge.order_sn,
    packet: packet.content.packet_id,
    transfer: transfer.content.transfer_id,
    message: packet.msg_id,
    favorite: (await owner.api('favorite/list'))[0].fav_id,
    report: (await owner.api('report/list'))[0].report_id,
  });
  stranger = await signedIn(service, 3);
});
afterAll(() => service.close());

const text = { msg_type: 'text', content: { text: '嗨' } };
/**
 * The same words as in the owner's report. With a message that user 3 has no part in, the report
 * has to be refused.
 */
const evidence = { target_type: 'user', target_id: '2', category: '其他', reason: '诈骗' };

/** `$name` stands for what is somebody else's. Paths without a body are read. */
it.each<[string, object?]>([
  ['bank_card/detail?card_id=$card'],
  ['bank_card/remark', { card_id: '$card', remark: '我的' }],
  ['bank_card/remove', { card_id: '$card' }],
  ['wallet/withdraw', { card_id: '$card', amount_fen: 100, pay_password: '123456' }],
  ['wallet/withdraw/status?order_sn=$withdrawal'],
  ['wallet/recharge/status?order_sn=$recharge'],
  ['wallet/red_packet/detail?packet_id=$packet'],
  ['wallet/red_packet/claim', { packet_id: '$packet' }],
  ['wallet/transfer/detail?transfer_id=$transfer'],
  ['wallet/transfer/receive', { transfer_id: '$transfer' }],
  ['wallet/transfer/refund', { transfer_id: '$transfer' }],
  ['favorite/update', { fav_id: '$favorite', starred: true }],
  ['favorite/delete', { fav_id: '$favorite' }],
  ['report/appeal', { report_id: '$report', text: '不是我' }],
  ['report', { ...evidence, msg_ids: ['$message'] }],
  ['message/history?conversation_id=p_1_2'],
  ['message/history?conversation_id=fh_1'],
  ['message/receipts?msg_id=$message'],
  ['chat/send', { ...text, conversation_id: 'p_1_2' }],
  ...['red_packet', 'transfer', 'call', 'system'].map((msg_type): [string, object] => [
    'chat/send',
    { to_uid: 1, msg_type, content: { amount: 100, text: '已收款', event: 'transfer_received' } },
  ]),
])('refuses a stranger %s', async (path, body) => {
  // The table is built before `beforeAll` has run, when no ids exist yet, so they are filled in
  // here. In a body the name stands within quotes, so an id arrives as a string: `"$card"` becomes
  // `"7"` for a card 7.
  const fill = (request: string) => request.replace(/\$(\w+)/g, (_, name) => theirs[name]!);
  const before = countMoney(service.service);
  const reply = await stranger.refused(fill(path), body && JSON.parse(fill(JSON.stringify(body))));
  // A refusal has to be a deliberate one: a code of 500 or more would mean that the request broke
  // something instead.
  expect(reply.code).toBeGreaterThanOrEqual(400);
  expect(reply.code).toBeLessThan(500);
  expect(reply.data).toBeUndefined();
  expect(countMoney(service.service)).toBe(before);
  // User 3 never gets or spends money in these tests, so the balance stays at its first 100,000
  // fen, whichever requests came before.
  expect((await stranger.api('wallet/balance')).balance_fen).toBe(100_000);
});

it('gives nobody else’s list to who names them in a request', async () => {
  for (const list of ['wallet/ledger', 'bank_card/list', 'favorite/list', 'report/list']) {
    const own = await stranger.api(list);
    expect(await stranger.api(`${list}?uid=1&user_id=1`)).toEqual(own);
    // Equal answers alone would also pass if both held the owner's entries. The reason of the
    // owner's report must not turn up, and user 3 has no report with that reason as long as the
    // one in the table is refused.
    expect(JSON.stringify(own)).not.toMatch(/诈骗|0128/);
  }
});
