/*
 * Tests the account page's state without rendering, over a small storage and session kept in local
 * variables. `open` starts with ann signed in and bob saved beside her, and returns the mocks next
 * to the page so that a case can make one fail or check its calls.
 */
import { describe, expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { ApiException, SavedAccount } from '@/service';
import { AccountSwitchPageState } from './AccountSwitchPageState';
import { shown } from './testing';

describe('switching accounts', () => {
  const [ann, bob] = [new SavedAccount(1, 'a', 'ann'), new SavedAccount(2, 'b', 'bob')];

  async function open() {
    // Removal replaces this array, so the page sees the change only if it lists the accounts
    // again.
    let accounts = [ann, bob];
    let uid = ann.userId;
    const parts = {
      storage: {
        listAccounts: async () => accounts,
        removeAccount: async (uid: number) => {
          accounts = accounts.filter(({ userId }) => userId !== uid);
        },
      },
      // Reads the variable at each call; a successful `switchAccount` below changes it to the new
      // account.
      currentUid: () => uid,
      switchAccount: vi.fn(async ({ userId }: SavedAccount) => {
        uid = userId;
      }),
      addAnotherAccount: vi.fn(async () => {}),
      toast: vi.fn(),
      showHome: vi.fn(),
    };
    const page = shown(new AccountSwitchPageState(parts));
    // Lets the first listing finish, so the cases start with the accounts loaded.
    await settle();
    return { page, ...parts };
  }

  it('switches to another account and leaves the current one alone', async () => {
    const { page, switchAccount, showHome } = await open();
    await page.switchTo(ann);
    expect(switchAccount).not.toHaveBeenCalled();
    await page.switchTo(bob);
    expect(switchAccount).toHaveBeenCalledWith(bob);
    // Once for ann, where nothing had to be switched, and once for bob after the switch.
    expect(showHome).toHaveBeenCalledTimes(2);
  });

  it('stays on the pages of who went back meanwhile', async () => {
    const { page, switchAccount, showHome } = await open();
    // This one switch resolves without changing the user id, as happens when the user goes back
    // meanwhile. The page must notice that bob is not signed in and stay.
    switchAccount.mockResolvedValueOnce();
    await page.switchTo(bob);
    expect(showHome).not.toHaveBeenCalled();
  });

  // Only the refused token, code 332, takes bob off the list. A plain Error has its text replaced
  // by a general one, so "x" is never shown.
  it.each([
    ['a refused token', new ApiException(332, '登录已过期'), '登录已过期', [ann]],
    ['a service in trouble', new ApiException(500, '请稍后重试'), '请稍后重试', [ann, bob]],
    ['a network that is away', new ApiException(-1, '网络异常'), '网络异常', [ann, bob]],
    ['anything else', new Error('x'), '切换失败，请重新登录该账号', [ann, bob]],
  ])('after %s the list is right', async (_, error, message, accounts) => {
    const { page, switchAccount, showHome, toast } = await open();
    switchAccount.mockRejectedValueOnce(error);
    await page.switchTo(bob);
    // Compares the whole state, so a `switching` left on after the failure would show here.
    expect(page.state).toEqual({ accounts, loading: false, switching: false });
    expect(toast).toHaveBeenCalledWith(message, 4000);
    expect(showHome).not.toHaveBeenCalled();
  });

  it('removes any account but the current one', async () => {
    const { page, toast } = await open();
    // Ann is signed in, so this leads to the toast alone, and she is still listed at the end.
    await page.remove(ann);
    expect(toast).toHaveBeenCalledWith('不能删除当前登录账号，请先切换或退出', 4000);
    await page.remove(bob);
    expect(page.state.accounts).toEqual([ann]);
  });
});
