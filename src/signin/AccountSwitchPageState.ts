/*
 * Decides what happens on the account page: loading the saved accounts, switching, removing and
 * adding. The `switching` flag locks the three actions against each other. The list is never
 * edited in place; after a removal it is read from the storage again.
 */
import { longToastMs, PageState, type Toast } from '@/base';
import { ApiException, type SavedAccount, type TokenStorage } from '@/service';

interface AccountSwitchState {
  accounts: readonly SavedAccount[];
  loading: boolean;
  switching: boolean;
}

interface AccountSwitchParts {
  storage: Pick<TokenStorage, 'listAccounts' | 'removeAccount'>;
  currentUid: () => number;
  /** Leaves the user as they are when they go back meanwhile. */
  switchAccount: (account: SavedAccount) => Promise<void>;
  /** Ends in the sign-in pages. */
  addAnotherAccount: () => Promise<void>;
  toast: Toast;
  showHome: () => void;
}

export class AccountSwitchPageState extends PageState<AccountSwitchState> {
  constructor(private readonly parts: AccountSwitchParts) {
    super({ accounts: [], loading: true, switching: false });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  /**
   * Does not reject when the switch itself fails, but turns that error into a toast.
   */
  async switchTo(account: SavedAccount): Promise<void> {
    const { currentUid, switchAccount, showHome, toast, storage } = this.parts;
    if (this.state.switching) return;
    // The current account needs no switch, so the user goes straight home.
    if (account.userId === currentUid()) return showHome();
    this.update({ switching: true });
    try {
      await switchAccount(account);
      // The switch can also end without an error when the user went back meanwhile. Going home
      // then would pull them off the page they chose, so the id is compared again.
      if (account.userId === currentUid()) showHome();
    } catch (error) {
      // Any other failure, such as a network that is away, says nothing about the account.
      if (error instanceof ApiException && error.isTokenRefused) {
        // The account has to be gone from the storage before the reload, or it would be listed
        // again.
        await storage.removeAccount(account.userId);
        await this.load();
      }
      const message = error instanceof ApiException ? error.message : '切换失败，请重新登录该账号';
      // Someone who has left the page gets no message about it.
      if (this.isShown) toast(message, longToastMs);
    } finally {
      // Comes after the reload in the catch block, so the rows stay locked until the list is
      // right.
      this.update({ switching: false });
    }
  }

  async remove({ userId }: SavedAccount): Promise<void> {
    if (this.state.switching) return;
    if (userId === this.parts.currentUid()) {
      return this.parts.toast('不能删除当前登录账号，请先切换或退出', longToastMs);
    }
    await this.parts.storage.removeAccount(userId);
    await this.load();
  }

  /**
   * The lock is released on failure as well, but the error still goes on to the caller.
   */
  async addAccount(): Promise<void> {
    if (this.state.switching) return;
    this.update({ switching: true });
    await this.parts.addAnotherAccount().finally(() => this.update({ switching: false }));
  }

  /**
   * Also ends the first loading phase; on later calls `loading` is false already.
   */
  private async load(): Promise<void> {
    this.update({ accounts: await this.parts.storage.listAccounts(), loading: false });
  }
}
