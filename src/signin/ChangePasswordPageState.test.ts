/*
 * Submits the form with one set of passwords per row and checks that exactly one toast appears,
 * for 4000 ms, and that the page closes with true just for the successful change.
 */
import { expect, it, vi } from 'vitest';
import { ChangePasswordPageState } from './ChangePasswordPageState';
import { shown } from './testing';

it.each([
  ['请填写原密码', '', 'abc123', 'abc123'],
  ['不能为纯数字或纯字母', 'old123', '12345678', '12345678'],
  ['两次输入的新密码不一致', 'old123', 'abc123', 'abc124'],
  ['新密码不能与原密码相同', 'abc123', 'abc123', 'abc123'],
  ['原密码错误', 'wrong1', 'abc123', 'abc123'],
  ['密码已修改，其他设备需重新登录', 'old123', 'abc123', 'abc123'],
])('says "%s"', async (message, oldPassword, password, repeated) => {
  // The fake accepts old123 alone, so wrong1 passes the form's own checks and fails here, as a
  // refusal by the service would.
  const changePassword = vi.fn(async (given: string) => {
    if (given !== 'old123') throw new Error('原密码错误');
  });
  const [toast, close] = [vi.fn(), vi.fn()];
  const page = shown(new ChangePasswordPageState({ changePassword, toast, close }));
  page.setOldPassword(oldPassword);
  page.setNewPassword(password);
  page.setConfirmPassword(repeated);
  await page.submit();
  expect(toast.mock.calls).toEqual([[message, 4000]]);
  expect(close.mock.calls).toEqual(message.startsWith('密码已修改') ? [[true]] : []);
});
