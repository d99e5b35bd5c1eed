import { type Clock, type JsonMap, requiredMap, systemClock, withTimeLimit } from '@/base';
import type { ApiClient } from './ApiClient';
import { ApiException } from './ApiException';
import { mapResult, nothing } from './results';
import { SavedAccount } from './SavedAccount';
import type { TokenStorage } from './TokenStorage';
import { UserSession } from './UserSession';

/** How this app names itself to the service, here and on the socket. */
export const clientKind = 6;

/** Signing in and out, and the user's own account. */
export class AuthService {
  constructor(
    private readonly api: ApiClient,
    private readonly tokenStorage: TokenStorage,
    private readonly clock: Clock = systemClock,
  ) {}

  loginAccount(username: string, password: string): Promise<UserSession> {
    return this.login({ scene: 'account', client: clientKind, username, password }, username);
  }

  loginMobile(mobile: string, code: string): Promise<UserSession> {
    return this.login({ scene: 'mobile', client: clientKind, mobile, code }, mobile);
  }

  /** Takes over a session that the service has already opened. */
  async loginWithToken(
    token: string,
    userId: number,
    username: string,
    nickname: string,
    avatar: string,
  ): Promise<UserSession> {
    await this.tokenStorage.saveSession(token, userId, username, { nickname, avatar });
    return new UserSession({ id: userId, token, username, nickname, avatar });
  }

  /** The stored session, without asking the service whether it still holds. */
  async restore(): Promise<UserSession | undefined> {
    const storage = this.tokenStorage;
    const token = await storage.token;
    const id = await storage.userId;
    if (!token || id === undefined) return undefined;
    const session = new UserSession({
      id,
      token,
      username: await storage.username,
      nickname: await storage.nickname,
      avatar: await storage.avatar,
    });
    const { username, nickname, avatar } = session;
    await storage.upsertAccount(new SavedAccount(id, token, username, nickname, avatar));
    return session;
  }

  /** Forgets the session at once: an app that is closed before a slow service answers must not come back signed in. */
  async logout(): Promise<void> {
    const token = await this.tokenStorage.token;
    if (token) void this.api.as(token).post('/api/login/logout', {}, nothing).catch(nothing);
    await this.tokenStorage.clear();
  }

  /** Fails when the service refuses a saved account's token. A service that is slow or out of reach refuses nothing. */
  async checkToken(token: string): Promise<void> {
    try {
      const check = this.api.as(token).get('/api/user/info', {}, nothing);
      await withTimeLimit(this.clock, 3000, check, undefined);
    } catch (error) {
      if (!(error instanceof ApiException) || error.code !== -1) throw error;
    }
  }

  fetchProfile(): Promise<JsonMap> {
    return this.api.get('/api/user/info', {}, requiredMap);
  }

  editField(field: 'nickname' | 'avatar' | 'sex' | 'sign' | 'vemo_id', value: string): Promise<void> {
    return this.api.post('/api/user/edit', { field, value }, nothing);
  }

  sendLoginSms(mobile: string): Promise<JsonMap> {
    return this.api.post('/api/sms/send', { scene: 101, mobile }, mapResult);
  }

  sendForgotPasswordSms(mobile: string): Promise<JsonMap> {
    return this.api.post('/api/sms/send', { scene: 104, mobile }, mapResult);
  }

  forgotPassword(mobile: string, code: string, password: string): Promise<void> {
    const body = { mobile: mobile.trim(), code: code.trim(), password: password.trim() };
    return this.api.post('/api/login/forgotPassword', body, nothing);
  }

  sendBindMobileSms(mobile: string, type: 'bind' | 'change'): Promise<JsonMap> {
    return this.api.post('/api/user/bindMobile/sms', { mobile, type }, mapResult);
  }

  bindMobile(mobile: string, code: string, type: 'bind' | 'change'): Promise<JsonMap> {
    return this.api.post('/api/user/bindMobile', { mobile, code, type }, mapResult);
  }

  changePassword(oldPassword: string, password: string): Promise<void> {
    return this.api.post('/api/user/changePwd', { oldPassword, password }, nothing);
  }

  /** `purpose` is what the password opens, once. Without one it opens nothing. */
  verifyPassword(password: string, purpose?: 'vemo_id' | 'pay_password'): Promise<void> {
    return this.api.post('/api/user/verifyPwd', { password, purpose }, nothing);
  }

  private async login(body: object, username: string): Promise<UserSession> {
    const read = (data: unknown) => UserSession.fromLogin(requiredMap(data), username);
    const session = await this.api.post('/api/login/check', body, read);
    await this.tokenStorage.saveSession(session.token, session.id, username);
    return session;
  }
}
