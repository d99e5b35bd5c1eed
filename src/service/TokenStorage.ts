import { debugLog, decodeJson, encodeJson, isMap, listOf } from '@/base';
import type { Preferences } from '@/platform';
import { SavedAccount } from './SavedAccount';

const tokenKey = 'im_token';
const userIdKey = 'im_user_id';
const usernameKey = 'im_username';
const nicknameKey = 'im_nickname';
const avatarKey = 'im_avatar';
const accountsKey = 'im_accounts';

const noSession = {
  [tokenKey]: null,
  [userIdKey]: null,
  [usernameKey]: null,
  [nicknameKey]: null,
  [avatarKey]: null,
};

/**
 * The signed-in session and the saved accounts, as kept on the device. Every change of the account list is read,
 * made and handed to the store without a pause, so that changes never overwrite each other. On a device that refuses
 * to write, signing in works from memory.
 */
export class TokenStorage {
  constructor(private readonly preferences: Preferences) {}

  init(): Promise<void> {
    return this.preferences.load();
  }

  get token(): Promise<string | undefined> {
    return this.text(tokenKey);
  }

  get userId(): Promise<number | undefined> {
    return this.init().then(() => this.preferences.getNumber(userIdKey));
  }

  get username(): Promise<string | undefined> {
    return this.text(usernameKey);
  }

  get nickname(): Promise<string | undefined> {
    return this.text(nicknameKey);
  }

  get avatar(): Promise<string | undefined> {
    return this.text(avatarKey);
  }

  async saveSession(
    token: string,
    userId: number,
    username: string,
    { nickname = '', avatar = '' } = {},
  ): Promise<void> {
    await this.init();
    const account = new SavedAccount(userId, token, username, nickname, avatar);
    await this.keep({
      [tokenKey]: token,
      [userIdKey]: userId,
      [usernameKey]: username,
      [nicknameKey]: nickname || null,
      [avatarKey]: avatar || null,
      [accountsKey]: encodeJson(withAccount(this.readAccounts(), account)),
    });
  }

  /** Forgets the session; the user's saved account stays, to switch back to. */
  async clearSession(): Promise<void> {
    await this.init();
    await this.preferences.write(noSession);
  }

  /** Forgets the session, and the user's saved account with it. */
  async clear(): Promise<void> {
    await this.init();
    const userId = this.preferences.getNumber(userIdKey);
    await this.preferences.write({
      ...noSession,
      ...(userId !== undefined && { [accountsKey]: encodeJson(this.accountsWithout(userId)) }),
    });
  }

  /** The saved accounts, the newest first. Damaged data reads as none. */
  async listAccounts(): Promise<SavedAccount[]> {
    await this.init();
    return this.readAccounts();
  }

  /** Adds the account, or updates the saved one of the same user; empty texts keep the saved ones. */
  async upsertAccount(account: SavedAccount): Promise<void> {
    await this.init();
    await this.keep({ [accountsKey]: encodeJson(withAccount(this.readAccounts(), account)) });
  }

  async removeAccount(userId: number): Promise<void> {
    await this.init();
    await this.preferences.set(accountsKey, encodeJson(this.accountsWithout(userId)));
  }

  private async text(key: string): Promise<string | undefined> {
    await this.init();
    return this.preferences.getString(key);
  }

  private async keep(changes: Parameters<Preferences['write']>[0]): Promise<void> {
    await this.preferences.write(changes).catch((error) => debugLog('[auth]', 'session not stored:', error));
  }

  private accountsWithout(userId: number): SavedAccount[] {
    return this.readAccounts().filter((account) => account.userId !== userId);
  }

  private readAccounts(): SavedAccount[] {
    const text = this.preferences.getString(accountsKey);
    if (!text) return [];
    try {
      return listOf(decodeJson(text))
        .filter(isMap)
        .map((map) => SavedAccount.fromJson(map))
        .filter((account) => account.userId > 0 && account.token !== '');
    } catch {
      return [];
    }
  }
}

function withAccount(accounts: SavedAccount[], account: SavedAccount): SavedAccount[] {
  const index = accounts.findIndex((saved) => saved.userId === account.userId);
  const saved = accounts[index];
  if (!saved) return [account, ...accounts];
  const updated = saved.copyWith({
    token: account.token,
    username: account.username || undefined,
    nickname: account.nickname || undefined,
    avatar: account.avatar || undefined,
  });
  return accounts.with(index, updated);
}
