/*
 * Plays both sides of a computer sign-in over the service's HTTP calls: the computer holds the
 * secret, the phone confirms the ticket. The tests share one service, which is reset before each
 * of them.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

const show = async () => (await service.call('/api/login/pcTicket', { device_name: '书房的电脑' })).data;

it('lets a computer in once the phone agrees, and out again from the phone', async () => {
  const phone = await service.signIn(1);
  // Connected before anything happens, so that the socket receives both the online and the offline
  // event.
  const socket = await service.connect(phone);
  const { ticket, secret, qr_code } = await show();
  expect(qr_code).toBe(`corvane://pc_login?ticket=${ticket}`);
  const result = () => service.call('/api/login/pcResult', { secret });
  // Asking early doesn't use the ticket up; the same secret is asked again after the phone has
  // agreed.
  expect((await result()).data).toEqual({ status: 'waiting' });
  // Without a phone's token the confirmation is turned away, and the ticket stays open for the
  // real one.
  expect((await service.call('/api/login/pcConfirm', { ticket })).code).toBe(332);
  expect((await service.call(`/api/login/pcTicket?ticket=${ticket}`, undefined, phone)).data).toEqual({
    device_name: '书房的电脑',
  });
  await service.call('/api/login/pcConfirm', { ticket }, phone);
  // A ticket takes one confirmation, so user 2 comes too late and the computer gets user 1 below.
  const taken = await service.call('/api/login/pcConfirm', { ticket }, await service.signIn(2));
  expect(taken.msg).toContain('已被使用');
  // The ticket can be read off the screen by anybody.
  expect((await service.call('/api/login/pcResult', { secret: ticket })).code).not.toBe(200);
  const { id, token } = (await result()).data;
  expect(id).toBe(1);
  expect((await socket.next('sys')).data).toEqual({ event: 'pc_online', device_name: '书房的电脑' });
  const session = async () => (await service.call('/api/login/pcSession', undefined, phone)).data;
  expect(await session()).toEqual({ online: true, device_name: '书房的电脑' });
  expect((await service.call('/api/login/devices', undefined, phone)).data).toMatchObject([
    { is_desktop: true, is_current: false },
    { is_desktop: false, is_current: true },
  ]);

  await service.call('/api/login/pcLogout', {}, phone);
  expect((await socket.next('sys')).data).toEqual({ event: 'pc_offline' });
  expect((await service.call('/api/user/info', undefined, token)).msg).toBe('已在手机上退出电脑登录');
  // The first successful answer deleted the ticket, so the old secret can't sign the computer in
  // again after the logout.
  expect((await result()).code).not.toBe(200);
  expect(await session()).toEqual({ online: false, device_name: '' });
});

it('forgets a ticket that nobody confirmed in time', async () => {
  const { ticket } = await show();
  // A ticket lives for three minutes, and this is one millisecond more.
  await service.call('/__control/clock', { offset_ms: 3 * 60_000 + 1 });
  const late = await service.call('/api/login/pcConfirm', { ticket }, await service.signIn(1));
  expect(late.msg).toContain('已失效');
});

it('lets no computer in for a phone that was signed out meanwhile', async () => {
  const { ticket, secret } = await show();
  await service.call('/api/login/pcConfirm', { ticket }, await service.signIn(1));
  const change = { oldPassword: 'demo1234', password: 'demo12345' };
  // Changing the password from a second sign-in ends the one that confirmed. The ticket itself is
  // still in time, but pcResult looks up the confirming sign-in and finds it ended.
  const changed = await service.call('/api/user/changePwd', change, await service.signIn(1, 5));
  expect(changed.code).toBe(200);
  expect((await service.call('/api/login/pcResult', { secret })).msg).toContain('已失效');
});
