/*
 * Follows minor mode through one long story: switched on, secret changed, switched off, then on
 * again and locked by wrong guesses. The steps build on each other's state, so their order
 * matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { countMoney } from '../money/testing';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

it('refuses every payment and publishing until the guardian ends it', async () => {
  const { api, refused } = await signedIn(service, 1);
  expect(await api('minor_mode')).toEqual({ is_on: false, salt: '' });
  expect(await api('minor_mode/on', { salt: 's', secret: 'right' })).toEqual({ is_on: true, salt: 's' });
  const money = { amount_fen: 100, pay_password: '123456' };
  // Used twice: all are refused while the mode is on, and the same bodies succeed once it is off,
  // which shows that the mode alone stopped them.
  const ways: [string, object][] = [
    ['wallet/red_packet/send', { ...money, peer_uid: 2, group_id: '' }],
    ['wallet/transfer/send', { ...money, peer_uid: 2 }],
    ['wallet/qr_pay', { ...money, to_uid: 2 }],
    ['wallet/withdraw', money],
    ['wallet/recharge', { ...money, pay_channel: 'alipay' }],
    ['vip/activate', { ...money, plan: 'month' }],
    ['moment/publish', { content: '你好' }],
  ];
  for (const [path, body] of ways)
    expect((await refused(path, body)).msg).toBe('未成年人模式下不可使用此功能');
  // Taken before the later successful payments, so it shows what the refused ones left behind.
  expect(countMoney(service.service)).toBe(1_200_000);

  expect((await refused('minor_mode/on', { salt: 't', secret: 'mine' })).msg).toContain('密码没有改变');
  const change = { salt: 't', secret: 'mine', current_secret: 'guess' };
  expect((await refused('minor_mode/on', change)).msg).toBe('监护人密码错误');
  // From here on "next" is the secret, which is why "right" fails in the following step.
  await api('minor_mode/on', { ...change, secret: 'next', current_secret: 'right' });
  expect((await refused('minor_mode/off', { secret: 'right' })).msg).toBe('监护人密码错误');
  await api('minor_mode/off', { secret: 'next' });
  // The path is compared along with the code so that a failure names the call.
  for (const [path, body] of ways) expect([path, (await refused(path, body)).code]).toEqual([path, 200]);

  await api('minor_mode/on', { salt: 's', secret: 'right' });
  // Misses in check count for off as well, where even the right secret is then refused.
  for (let miss = 0; miss < 5; miss++) await refused('minor_mode/check', { secret: `${miss}` });
  expect((await refused('minor_mode/off', { secret: 'right' })).msg).toContain('错误次数过多');
  // With its quotes the search finds the secret as a whole JSON string, not the word within a
  // longer text.
  expect(JSON.stringify(service.service.log.entries)).not.toContain('"right"');
}, 60_000);
