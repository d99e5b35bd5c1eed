/*
 * Checks the entry of the digits, the gate before a payment, the settings and what is kept for
 * each user, all against a stubbed service and without rendering. The classes under test are real
 * and often share one store, so a refusal by the stub travels through the store into the sheet or
 * the gate. Most refusals are queued for one call, after which the stub answers as before. Time is
 * a fake clock: a sixth digit has no effect until the clock is advanced.
 */
import { describe, expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { ApiException } from '@/service';
import { PaymentSettings } from './PaymentSettings';
import { PayPasswordGate } from './PayPasswordGate';
import { PayPasswordStore } from './PayPasswordStore';
import { type PayPasswordSheetMode, PayPinState } from './PayPinState';
import { WalletUiPrefs } from './WalletUiPrefs';

/**
 * Setting and resetting run through the same mock as the status. A lasting rejection of
 * `payPasswordStatus` therefore makes both of them fail too, while a rejection queued on one of
 * them leaves the status alone.
 */
function stubApi(status: JsonMap = { has_password: true }) {
  const answer = vi.fn(async (): Promise<JsonMap> => status);
  return {
    payPasswordStatus: answer,
    setPayPassword: vi.fn(answer),
    resetPayPassword: vi.fn(answer),
    verifyPayPassword: vi.fn(async (_pin: string): Promise<void> => {}),
  };
}

describe('the sheet', () => {
  function open(mode: PayPasswordSheetMode, forceReset = false) {
    const api = stubApi();
    const clock = new FakeClock();
    const done = vi.fn();
    const parts = { clock, passwords: new PayPasswordStore(api), vibration: { vibrate: () => {} }, done };
    const sheet = new PayPinState(parts, mode, '标题', forceReset);
    sheet.enter();
    // 80 ms is the pause between the sixth digit and its check, so each full entry is handled
    // before `type` returns.
    const type = async (pin: string) => {
      for (const key of pin) sheet.onKey(key);
      await clock.advance(80);
    };
    return { sheet, api, done, type, clock };
  }

  it('takes six digits, nothing more while they are checked, and lets a wrong password be tried again', async () => {
    const { sheet, api, done, type } = open('verify');
    // Deleting from an empty entry leaves it empty.
    sheet.onKey('del');
    api.verifyPayPassword.mockRejectedValueOnce(new ApiException(400, '支付密码错误'));
    // The 7 and the 8 arrive while the sheet is busy and are dropped, so the service gets 123456.
    await type('12345678');
    expect(api.verifyPayPassword.mock.calls).toEqual([['123456', undefined]]);
    expect(sheet.state).toMatchObject({ digits: '', error: '支付密码错误，请重试' });
    await type('654321');
    expect(done.mock.calls).toEqual([['654321']]);
    // A finished sheet stays busy: the extra digit is ignored and the six digits remain.
    await type('1');
    expect(sheet.state.digits).toBe('654321');
  });

  // None of these messages speaks of the pay password, so the store passes them on instead of
  // answering false. The sheet shows a service message of up to 40 characters; one of 41, or an
  // error of another kind, becomes the general text.
  it.each([
    [new ApiException(400, '错误次数过多'), '错误次数过多'],
    [new ApiException(400, '长'.repeat(41)), '操作失败，请重试'],
    [new Error('x'), '操作失败，请重试'],
  ])('says of %s: %s', async (error, message) => {
    const { sheet, api, type } = open('verify');
    api.verifyPayPassword.mockRejectedValueOnce(error);
    await type('123456');
    expect(sheet.state.error).toBe(message);
  });

  it.each([
    ['setup', false, 'setPayPassword', '请设置支付密码'],
    ['setup', true, 'resetPayPassword', '请设置支付密码'],
    ['change', false, 'resetPayPassword', '请输入新支付密码'],
  ] as const)('wants a new password twice (%s, reset %s)', async (mode, forceReset, call, title) => {
    const { sheet, api, done, type } = open(mode, forceReset);
    await type('111111');
    expect(sheet.state).toMatchObject({ step: 'confirm', title: '请再次填写以确认' });
    // One digit differs from the first entry, so nothing is sent and the sheet starts over with
    // the title of its mode.
    await type('111112');
    expect(sheet.state).toMatchObject({ step: 'set', title, error: '两次输入不一致，请重新设置' });
    await type('222222');
    api[call].mockRejectedValueOnce(new ApiException(400, '稍后'));
    await type('222222');
    expect(sheet.state).toMatchObject({ step: 'confirm', error: '稍后' });
    // After a refusal the first entry is still kept, so confirming once more is enough. The
    // mismatch sent nothing, which leaves two calls in all.
    await type('222222');
    expect(api[call]).toHaveBeenCalledTimes(2);
    expect(done.mock.calls).toEqual([['222222']]);
  });

  it.each([
    ['is done when the lost answer was a yes', undefined, 1],
    ['says what is wrong when it was not', new ApiException(400, '支付密码错误'), 0],
  ])('after a second try that is refused, %s', async (_what, refusal, times) => {
    const { sheet, api, done, type } = open('change');
    await type('222222');
    // This failure isn't a refusal by the service, so the sheet remembers that the password may
    // have been set after all.
    api.resetPayPassword.mockRejectedValueOnce(new ApiException(-1, '无法连接服务器', true));
    await type('222222');
    expect(done).not.toHaveBeenCalled();
    // Now the service does refuse. Because of the earlier lost answer the sheet verifies the new
    // password: if it is accepted, the first try had worked and the sheet is done; if not, the
    // refusal of the reset is shown, not that of the check.
    api.resetPayPassword.mockRejectedValueOnce(new ApiException(400, '请先验证身份'));
    if (refusal) api.verifyPayPassword.mockRejectedValueOnce(refusal);
    await type('222222');
    expect(done).toHaveBeenCalledTimes(times);
    expect(sheet.state.error).toBe(refusal ? '请先验证身份' : '');
  });

  it('sends nothing once it was closed', async () => {
    const { sheet, api, clock } = open('verify');
    for (const key of '123456') sheet.onKey(key);
    // Leaving cancels the pending completion, so the clock can pass 80 ms without a request.
    sheet.leave();
    await clock.advance(100);
    expect(api.verifyPayPassword).not.toHaveBeenCalled();
  });
});

describe('the gate', () => {
  interface Setting {
    has?: boolean;
    isOffline?: boolean;
    free?: boolean;
    finger?: boolean;
    passes?: boolean;
    hasGoneOn?: boolean;
    /**
     * What the sheets give back, in the order in which they open.
     */
    sheets?: (boolean | string | undefined)[];
    fen?: number;
  }
  const verify = '请输入支付密码';
  const setup = '请设置支付密码';
  // Each row holds a name, the situation, the expected result and the titles of the sheets that
  // open. An empty string lets the payment go on without a password, undefined ends it. The free
  // range is 1 to 20,000 fen, both included; a row without `fen` asks for an amount of 0 and so
  // falls outside it.
  it.each<[string, Setting, string | undefined, string[]]>([
    ['asks for the password', { sheets: ['123456'] }, '123456', [verify]],
    ['ends when the user leaves', { sheets: [undefined] }, undefined, [verify]],
    ['has one set first', { has: false, sheets: [true, '123456'] }, '123456', [setup, verify]],
    ['ends without a new one', { has: false, sheets: [false] }, undefined, [setup]],
    ['takes nobody for new while offline', { isOffline: true, sheets: [undefined] }, undefined, [verify]],
    ['lets 1 fen through', { free: true, fen: 1 }, '', []],
    ['lets 200 yuan through, whatever the finger', { free: true, finger: true, fen: 20_000 }, '', []],
    ['lets no more through', { free: true, fen: 20_001, sheets: ['123456'] }, '123456', [verify]],
    ['never lets through what pays nothing', { free: true, sheets: ['123456'] }, '123456', [verify]],
    ['takes a finger', { finger: true, passes: true, fen: 5 }, '', []],
    ['asks after a wrong finger', { finger: true, fen: 5, sheets: ['123456'] }, '123456', [verify]],
    ['asks nobody who has gone on', { hasGoneOn: true }, undefined, []],
    ['has nobody who has gone on set one', { hasGoneOn: true, has: false }, undefined, []],
    ['pays 1 fen for whoever has gone on', { hasGoneOn: true, free: true, fen: 1 }, '', []],
  ])('%s', async (_what, setting, result, titles) => {
    const { has = true, isOffline, free, finger, passes = false, hasGoneOn, sheets = [], fen } = setting;
    const shown: string[] = [];
    const status = { has_password: has, fingerprint_enabled: finger ?? false };
    const api = stubApi(status);
    if (isOffline) api.payPasswordStatus.mockRejectedValue(new Error('offline'));
    const gate = new PayPasswordGate({
      passwords: new PayPasswordStore(api),
      prefs: new WalletUiPrefs({ walletPrefs: async () => ({ password_free: free ?? false }) }),
      fingerprint: { check: async () => passes },
      showSheet: async (_mode, title) => {
        shown.push(title);
        return sheets.shift();
      },
      // Only the top of the screen changes here, while the page stays open. That is why 1 fen
      // still passes for whoever has gone on: the free amount is decided before this check.
      watchTop: () => () => !hasGoneOn,
      watchPage: () => () => true,
      toast: () => {},
    });
    expect(await gate.ask('红包', fen)).toBe(result);
    expect(shown).toEqual(titles);
  });
});

test('who turns out to have no password is led to set one, and never told that it is wrong', async () => {
  const api = stubApi();
  // Lasts for the whole test: the gate starts without knowing of any password, and asking the
  // service again doesn't correct what the refused entry has shown.
  api.payPasswordStatus.mockRejectedValue(new Error('offline'));
  // Only the first entry is refused. The store then notes that there is no password, the sheet
  // closes without digits, and the gate toasts and starts over with the setup.
  api.verifyPayPassword.mockRejectedValueOnce(new ApiException(400, '请先设置支付密码'));
  const passwords = new PayPasswordStore(api);
  const clock = new FakeClock();
  const toast = vi.fn();
  const shown: string[] = [];
  const gate = new PayPasswordGate({
    passwords,
    prefs: { getBool: async () => false },
    fingerprint: { check: async () => false },
    showSheet: (mode, title) =>
      new Promise((resolve) => {
        shown.push(title);
        const parts = { clock, passwords, vibration: { vibrate: () => {} }, done: resolve };
        const sheet = new PayPinState(parts, mode, title, false);
        sheet.enter();
        void (async () => {
          // A setup needs the digits twice, a check once.
          for (let entry = 0; entry < (mode === 'verify' ? 1 : 2); entry++) {
            for (const key of '123456') sheet.onKey(key);
            await clock.advance(80);
          }
          // Setting runs into the lasting rejection of the status mock, so the sheet never reports
          // that it is done. The result is given by hand, and as true, because the gate takes
          // nothing else for a completed setup.
          if (mode === 'setup') resolve(true);
        })();
      }),
    watchTop: () => () => true,
    watchPage: () => () => true,
    toast,
  });
  expect(await gate.ask('红包', 100)).toBe('123456');
  expect(shown).toEqual(['请输入支付密码', '请设置支付密码', '请输入支付密码']);
  expect(toast.mock.calls).toEqual([['请先设置支付密码']]);
});

test('the settings tell an answer that failed, and know of a first password that came by a reset', async () => {
  const api = stubApi({ has_password: false });
  // Fails only the request that `enter` makes; the next one answers that there is no password.
  api.payPasswordStatus.mockRejectedValueOnce(new Error('offline'));
  const passwords = new PayPasswordStore(api);
  const settings = new PaymentSettings({
    passwords,
    showSheet: async () => {
      // From here on the service knows of a password, as it would after a real reset.
      api.payPasswordStatus.mockResolvedValue({ has_password: true });
      return true;
    },
    confirm: async () => true,
    verifyLogin: async () => true,
    toast: () => {},
  });
  settings.enter();
  // `enter` starts the request without returning its promise.
  await settle();
  expect(settings.state).toEqual({ hasPassword: undefined, hasFailed: true });
  await settings.reload();
  expect(settings.state).toEqual({ hasPassword: false, hasFailed: false });
  // The label was false before the reset, which is what allows it to change to true.
  await settings.resetForgotten();
  expect(settings.state.hasPassword).toBe(true);
});

test('nothing of one user reaches the next, not even a late answer', async () => {
  let answer = (_: JsonMap) => {};
  // Each call leaves its own `resolve` in `answer`, so the test decides when the latest request is
  // answered.
  const late = () => new Promise<JsonMap>((resolve) => (answer = resolve));
  const passwords = new PayPasswordStore({ ...stubApi(), payPasswordStatus: late });
  const asked = passwords.init();
  // The request has already noted the old generation, so its answer no longer matches and is
  // dropped.
  passwords.reset();
  answer({ has_password: true, fingerprint_enabled: true });
  await asked;
  expect([passwords.knownHasPassword, passwords.fingerprintEnabled]).toEqual([undefined, false]);

  const walletPrefs = vi.fn(late);
  const prefs = new WalletUiPrefs({ walletPrefs });
  const first = prefs.getBool('password_free');
  prefs.reset();
  answer({ password_free: true });
  // The caller who asked before the reset still gets the answer; it just isn't kept for the next
  // one.
  expect(await first).toBe(true);
  // Strings aren't booleans: 'true' doesn't switch the free payment on, and 'false' doesn't hide
  // the ledger, which is shown unless the service says false.
  walletPrefs.mockResolvedValueOnce({ password_free: 'true', wallet_show_ledger: 'false' });
  expect(await prefs.getBool('password_free')).toBe(false);
  expect(await prefs.getBool('wallet_show_ledger')).toBe(true);
  expect(await prefs.getBool('other', true)).toBe(true);
  // One request before the reset and one after it; the last two reads use the kept switches.
  expect(walletPrefs).toHaveBeenCalledTimes(2);
});
