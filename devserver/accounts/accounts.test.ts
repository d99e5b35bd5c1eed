import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(() => service.call('/__control/reset', {}));

const sendLoginCode = async (mobile: string): Promise<string> =>
  (await service.call('/api/sms/send', { scene: 101, mobile })).data.dev_code;
const signInByCode = (mobile: string, code: string) =>
  service.call('/api/login/check', { scene: 'mobile', client: 6, mobile, code });

describe('signing in', () => {
  it.each(['demo3', 'Demo3', '13800000003', 'wanqing_su'])('takes %s as the account', async (username) => {
    const login = { scene: 'account', client: 6, username, password: 'demo1234' };
    const { data } = await service.call('/api/login/check', login);
    expect(data.id).toBe(3);
    const profile = await service.call('/api/user/info', undefined, data.token);
    expect(profile.data).toMatchObject({ id: 3, username: 'demo3', mobile: '13800000003' });
    expect(profile.data).not.toHaveProperty('password_hash');
  });

  it('refuses a wrong password and a token that was signed out', async () => {
    const login = { scene: 'account', client: 6, username: 'demo1', password: 'demo12345' };
    expect(await service.call('/api/login/check', login)).toMatchObject({ msg: '账号或密码错误' });
    const token = await service.signIn(1);
    await service.call('/api/login/logout', {}, token);
    expect(await service.call('/api/user/info', undefined, token)).toMatchObject({ code: 332 });
  });

  it('lets nobody guess on, wherever they try, and has mercy after a while', async () => {
    const token = await service.signIn(1);
    const login = { scene: 'account', client: 1, username: 'demo1', password: 'demo1234' };
    const guesses = await Promise.all(
      [1, 2, 3, 4, 5, 6].flatMap((n) => [
        service.call('/api/user/verifyPwd', { password: `guess${n}` }, token),
        service.call('/api/login/check', { ...login, password: `guess${n}` }),
      ]),
    );
    expect(guesses.filter(({ msg }) => msg.includes('密码错误'))).toHaveLength(10);
    expect((await service.call('/api/login/check', login)).msg).toContain('尝试次数过多');
    expect((await service.call('/api/login/check', { ...login, username: 'demo2' })).code).toBe(200);
    await service.call('/__control/clock', { offset_ms: 10 * 60_000 });
    expect((await service.call('/api/login/check', login)).code).toBe(200);
  });

  it('ends the same user’s earlier sign-in and leaves other users alone', async () => {
    const [first, other] = [await service.signIn(1), await service.signIn(2)];
    const socket = await service.connect(first);
    const second = await service.signIn(1);
    expect((await socket.next('sys')).data).toEqual({
      event: 'force_logout',
      reason: '账号已在其它设备登录',
    });
    await socket.closed;
    const codeOf = async (token: string) => (await service.call('/api/user/info', undefined, token)).code;
    expect([await codeOf(first), await codeOf(second), await codeOf(other)]).toEqual([332, 200, 200]);
  });
});

describe('SMS codes', () => {
  it('work once, and only for their number and purpose', async () => {
    const code = await sendLoginCode('13800000001');
    expect((await signInByCode('13800000002', code)).code).not.toBe(200);
    const reset = { mobile: '13800000001', code, password: 'changed1' };
    expect((await service.call('/api/login/forgotPassword', reset)).code).not.toBe(200);
    expect((await signInByCode('13800000001', code)).data.id).toBe(1);
    expect((await signInByCode('13800000001', code)).code).not.toBe(200);
  });

  it('wear out by wrong attempts and by time', async () => {
    const code = await sendLoginCode('13800000001');
    const wrong = code === '000000' ? '111111' : '000000';
    for (let i = 0; i < 5; i++) await signInByCode('13800000001', wrong);
    expect((await signInByCode('13800000001', code)).msg).toBe('验证码已失效，请重新获取');

    const old = await sendLoginCode('13800000001');
    await service.call('/__control/clock', { offset_ms: 6 * 60_000 });
    expect((await signInByCode('13800000001', old)).msg).toBe('验证码已失效，请重新获取');
  });

  it('are not sent without end', async () => {
    for (let i = 0; i < 5; i++) expect(await sendLoginCode('13800000001')).toMatch(/^\d{6}$/);
    expect((await service.call('/api/sms/send', { scene: 101, mobile: '13800000001' })).code).not.toBe(200);
  });
});

describe('registration', () => {
  const who = { country_code: '+86', mobile: '13912345678' };
  const verify = async (code: string) =>
    service.call('/api/register/verify-code', { ...who, code, password: 'fresh-pass1', client: 6 });

  it('makes one account, however often its steps are repeated', async () => {
    expect((await service.call('/api/register/check-phone', who)).data).toEqual({});
    const { data } = await service.call('/api/register/sms-code', { ...who, voice: false });
    await verify(data.dev_code);
    const { register_ticket } = (await verify(data.dev_code)).data;
    const profile = {
      register_ticket,
      nickname: '新朋友',
      avatar: '',
      sign: '',
      region: '浙江省 杭州市',
      invite_code: 'ZR-B7E1-5A3C',
    };

    expect((await service.call('/api/register/submit', { ...profile, nickname: ' ' })).code).not.toBe(200);
    const first = (await service.call('/api/register/submit', profile)).data;
    const again = (await service.call('/api/register/submit', profile)).data;
    expect(again.id).toBe(first.id);
    expect(first.vemo_id).toMatch(/^zr\d{8}$/);
    expect((await service.call('/api/im/address/last_region', undefined, again.token)).data.region).toBe(
      '浙江省 杭州市',
    );
    const other = await service.call('/api/im/invite/bind', { invite_code: 'zrB7E15A3F' }, again.token);
    expect(other.msg).toMatch(/已绑定.*不可更改/);
    expect((await verify(data.dev_code)).code).not.toBe(200);
    expect((await service.call('/api/register/check-phone', who)).code).not.toBe(200);
  });
});

describe('the own account', () => {
  it('takes a number over from the account that had it', async () => {
    const token = await service.signIn(1);
    const change = { mobile: '13800000002', type: 'change' };
    const { data } = await service.call('/api/user/bindMobile/sms', change, token);
    await service.call('/api/user/bindMobile', { ...change, code: data.dev_code }, token);
    expect((await service.call('/api/user/info', undefined, token)).data.mobile).toBe('13800000002');
    const other = await service.signIn(2);
    expect((await service.call('/api/user/info', undefined, other)).data.mobile).toBe('');
  });

  it.each([
    ['nickname', '小满', 200],
    ['nickname', '  ', 400],
    ['sex', '3', 400],
    ['avatar', 'javascript:alert(1)', 400],
    ['vemo_id', 'demo2', 400],
    ['vemo_id', 'CHENYU_island', 400],
    ['vemo_id', 'xiaoman-2024', 200],
    ['password_hash', 'x', 400],
    ['constructor', 'x', 400],
  ])('edits %s to "%s": %i', async (field, value, code) => {
    const token = await service.signIn(1);
    await service.call('/api/user/verifyPwd', { password: 'demo1234', purpose: 'vemo_id' }, token);
    expect(await service.call('/api/user/edit', { field, value }, token)).toMatchObject({ code });
  });

  it('gives members another account ID, three times a year, each time after the password', async () => {
    const change = async (uid: number, value: string, password = 'demo1234') => {
      const token = await service.signIn(uid);
      await service.call('/api/user/verifyPwd', { password, purpose: 'vemo_id' }, token);
      return (await service.call('/api/user/edit', { field: 'vemo_id', value }, token)).msg;
    };
    expect(await change(2, 'chenyu-2026')).toBe('自定义澜朵号为 VIP 专属权益');
    expect(await change(1, 'xiaoman-1', 'wrong')).toBe('请先验证登录密码');
    for (const id of ['xiaoman-1', 'xiaoman-2', 'xiaoman-3']) expect(await change(1, id)).toBe('ok');
    expect(await change(1, 'xiaoman-4')).toBe('本年度澜朵号修改次数已用完');
  });

  it('keeps a signature of 64 emoji whole', async () => {
    const token = await service.signIn(1);
    const sign = async (value: string) =>
      (await service.call('/api/user/edit', { field: 'sign', value }, token)).code;
    const family = '👨‍👩‍👧‍👦';
    expect([await sign(family.repeat(64)), await sign(family.repeat(65))]).toEqual([200, 400]);
    expect((await service.call('/api/user/info', undefined, token)).data.sign).toBe(family.repeat(64));
  });

  it('changes the password only with the old one, and keeps this device signed in', async () => {
    const token = await service.signIn(1);
    const elsewhere = await service.signIn(1, 1);
    const change = (oldPassword: string) =>
      service.call('/api/user/changePwd', { oldPassword, password: 'changed1' }, token);
    expect((await change('wrong')).msg).toBe('原密码错误');
    expect((await change('demo1234')).code).toBe(200);
    expect((await service.call('/api/user/verifyPwd', { password: 'changed1' }, token)).code).toBe(200);
    expect((await service.call('/api/user/info', undefined, elsewhere)).code).toBe(332);
  });
});
