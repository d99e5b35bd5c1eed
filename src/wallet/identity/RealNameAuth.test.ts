import { expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { RealNameAuth } from './RealNameAuth';

it('verifies nobody whose face check fails or is left, and forgets what was typed', async () => {
  const clock = new FakeClock();
  const reply = async (): Promise<JsonMap> => ({});
  const api = {
    identityInfo: reply,
    identityVerifyId: vi.fn(reply),
    identityVerifyBank: vi.fn(async () => ({ bank_name: '农业银行' })),
    identityFaceStart: async () => ({ biz_token: 't' }),
    identityFaceResult: vi.fn(async (): Promise<JsonMap> => ({ status: 'failed' })),
    identitySubmit: vi.fn(reply),
    identityClear: reply,
  };
  const toast = vi.fn();
  const auth = new RealNameAuth({ clock, api, toast, ensurePayPassword: async () => undefined });
  auth.enter();
  await settle();
  auth.write({ name: ' 何以棠 ', idCard: '11010519900307123x', phone: '13800000009', bankCard: '6228' });
  await auth.checkPerson();
  const person = { name: '何以棠', idCard: '11010519900307123X', phone: '13800000009' };
  expect(api.identityVerifyId).toHaveBeenCalledWith(person);
  await auth.checkBank();
  await auth.checkFace();
  expect(toast).toHaveBeenCalledWith('人脸核验未通过，请重试');
  expect(auth.state).toMatchObject({ step: 'face', isBusy: false });

  api.identityFaceResult.mockResolvedValue({ status: 'pending' });
  const checking = auth.checkFace();
  await clock.advance(3000);
  expect(auth.stepBack()).toBe(false);
  auth.leave();
  await clock.advance(1000);
  await checking;
  expect(api.identitySubmit).not.toHaveBeenCalled();
  expect(auth.state.form).toEqual({ name: '', idCard: '', phone: '', bankCard: '' });
});

it('notices that it was verified although the last answer was lost', async () => {
  let info: () => Promise<JsonMap> = async () => ({});
  const started = vi.fn(async () => ({ biz_token: 't' }));
  const api = {
    identityInfo: () => info(),
    identityVerifyId: async () => ({}),
    identityVerifyBank: async () => ({}),
    identityFaceStart: started,
    identityFaceResult: async () => ({ status: 'passed' }),
    identitySubmit: async () => Promise.reject(new Error('no answer')),
    identityClear: async () => ({}),
  };
  const toast = vi.fn();
  const auth = new RealNameAuth({
    clock: new FakeClock(),
    api,
    toast,
    ensurePayPassword: async () => undefined,
  });
  auth.enter();
  await settle();
  info = () => Promise.reject(new Error('no answer'));
  await auth.checkFace();
  expect(toast.mock.calls).toEqual([['no answer']]);
  info = async () => ({ real_name_verified: true, name: '何以棠' });
  await auth.checkFace();
  expect(auth.state).toMatchObject({ step: 'verified', realName: '何以棠' });
  expect(started).toHaveBeenCalledOnce();
});
