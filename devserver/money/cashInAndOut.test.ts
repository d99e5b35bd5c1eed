/*
 * Drives recharges, withdrawals, bank cards and name checks through the running service, as
 * clients would. One service is shared by the tests and reset before each, so balances and row
 * counts start from the same samples. Two controls stand in for the outside world: one reports a
 * recharge as paid, the other moves the clock. Totals from countMoney show whether money entered
 * or left just where it should.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';
import { countMoney } from './testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

const pin = { pay_password: '123456' };
/**
 * Begins with 622848, a debit prefix of abc, and its check sum is 80, so it passes debitCardIn.
 */
const cardNo = '6228480123456789015';
const person = { name: '何以棠', id_card: '110105199003071239', phone: '13800000009' };
const passTime = (offset_ms: number) => service.call('/__control/clock', { offset_ms });

it('lets money in once for each paid order, and out to a card with its fee, to the fen', async () => {
  const [owner, other] = await Promise.all([signedIn(service, 1), signedIn(service, 2)]);
  const before = countMoney(service.service);
  const { order_sn } = await owner.api('wallet/recharge', {
    amount_fen: 1234,
    pay_channel: 'alipay',
    ...pin,
  });
  const status = `wallet/recharge/status?order_sn=${order_sn}`;
  expect(await owner.api(status)).toEqual({ pay_status: 'pending', balance_fen: 100_000 });
  // The order exists, but it is looked up together with the caller's uid, so somebody else's
  // number is as good as unknown.
  expect((await other.refused(status)).msg).toBe('订单不存在');
  // Three notices at once must credit 1234 fen a single time: 100000 becomes 101234, not 103702.
  await Promise.all([1, 2, 3].map(() => service.call('/__control/paid', { order_sn })));
  expect(await owner.api(status)).toEqual({ pay_status: 'paid', balance_fen: 101_234 });
  expect(countMoney(service.service)).toBe(before + 1234);

  // The answer got lost, and the same withdrawal is asked for again.
  const order = { amount_fen: 50, request_id: 'w1', ...pin };
  // The second request starts after the first has been answered. Both carry the request_id w1, so
  // the second must find the first order and not make another.
  const [first, again] = [
    await owner.api('wallet/withdraw', order),
    await owner.api('wallet/withdraw', order),
  ];
  expect(again).toEqual({ ...first, is_repeated: true });
  // The fee on 50 fen is 1.5, rounded to 2. The wallet loses the full 50, from 101234 to 101184,
  // and the fee comes out of what arrives.
  expect(first).toMatchObject({
    withdraw_status: 'processing',
    amount_fen: 50,
    fee_fen: 2,
    arrival_fen: 48,
    balance_fen: 101_184,
  });
  expect(countMoney(service.service)).toBe(before + 1184);
  // The newest entry comes first, so the withdrawal precedes the recharge.
  const [out, into] = await owner.api('wallet/ledger?limit=2');
  expect([out.delta_fen, out.status_text, into.delta_fen]).toEqual([-50, '银行处理中', 1234]);
});

// The fields of a row are spread after pin, so the empty pay_password in the last one replaces the
// good one. User 9 has no sample name, and 100001 is one fen above the starting balance.
it.each([
  ['without a verified name', 9, { amount_fen: 100 }, '请先完成实名认证'],
  ['without a card', 2, { amount_fen: 100 }, '请先添加银行卡'],
  ["to somebody else's card", 2, { amount_fen: 100, card_id: '1' }, '银行卡不存在'],
  ['of more than there is', 1, { amount_fen: 100_001 }, '零钱余额不足'],
  ['without the password', 1, { amount_fen: 100, pay_password: '' }, '请输入支付密码'],
])('refuses a withdrawal %s', async (_what, uid, order, reason) => {
  const { refused } = await signedIn(service, uid);
  expect((await refused('wallet/withdraw', { ...pin, ...order })).msg).toBe(reason);
  expect(countMoney(service.service)).toBe(1_200_000);
});

it('shows a whole card number to its owner only, once after the password, and keeps it sealed', async () => {
  const [owner, other] = await Promise.all([signedIn(service, 2), signedIn(service, 3)]);
  // The client claims icbc, but the answer follows the digits and says abc.
  const card = await owner.api('bank_card/add', { card_no: cardNo, bank_code: 'icbc' });
  expect(card).toMatchObject({ bank_code: 'abc', last4: '9015', is_default: true });
  expect((await owner.refused('bank_card/add', { card_no: cardNo })).msg).toBe('该银行卡已绑定');
  const detail = `bank_card/detail?card_id=${card.id}`;
  expect(await owner.api(detail)).not.toHaveProperty('card_no');
  const confirmation = { password: '123456', purpose: 'card_number' };
  // Both confirm their password for card numbers, so the 404 below comes from not owning the card
  // and not from a missing confirmation.
  await Promise.all([owner, other].map(({ api }) => api('wallet/pay_password/verify', confirmation)));
  expect((await other.refused(detail)).code).toBe(404);
  expect((await owner.api(detail)).card_no).toBe(cardNo);
  // The reading before this one used up the confirmation, so the number is hidden again.
  expect(await owner.api(detail)).not.toHaveProperty('card_no');
  expect(JSON.stringify(service.service.db.all('SELECT * FROM bank_cards'))).not.toContain(cardNo);
  expect(JSON.stringify(service.service.log.entries)).not.toContain(cardNo);
  expect((await other.refused('bank_card/remove', { card_id: card.id })).code).toBe(404);
});

it('verifies a name after the face check, which belongs to that name', async () => {
  const { api, refused } = await signedIn(service, 9);
  expect((await refused('bank_card/add', { card_no: cardNo })).msg).toBe('请先完成实名认证');
  // The check digit is 0 here where the other sixteen weights and digits call for 9.
  const typo = { ...person, id_card: '110105199003071230' };
  expect((await refused('identity/verify_id', typo)).msg).toBe('身份证号不正确');
  await api('identity/verify_id', person);
  expect((await api('identity/verify_bank', { ...person, bank_card: cardNo })).bank_name).toBe('农业银行');
  const { biz_token } = await api('identity/face_start', person);
  const form = { ...person, bank_card: cardNo, biz_token };
  expect((await refused('identity/submit', form)).msg).toBe('请先完成人脸核验');
  // Goes past the two seconds that a face check stays pending.
  await passTime(3000);
  expect(await api('identity/face_result', { biz_token })).toEqual({ status: 'passed' });
  // This name is well formed too, but the face check was started under another, and that alone
  // refuses it.
  expect((await refused('identity/submit', { ...form, name: '何大棠' })).msg).toBe('请先完成人脸核验');
  const verified = { name: '何以棠', real_name_verified: true, auth_status: 2 };
  expect(await api('identity/submit', form)).toEqual(verified);
  expect(await api('identity/info')).toEqual(verified);
  await api('bank_card/add', { card_no: cardNo });
  expect((await refused('identity/clear', pin)).msg).toBe('请先解除绑定的银行卡');
});
