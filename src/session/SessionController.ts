import { debugLog, withTimeLimit } from '@/base';
import { nav } from '@/nav';
import {
  type ApiClient,
  type AuthService,
  type SavedAccount,
  type TokenStorage,
  UserSession,
} from '@/service';
import type { FeatureFlags } from './FeatureFlags';
import { emptyHome, type SessionState } from './HomeLists';
import { HomePackets, type HomePacketsParts } from './HomePackets';
import type { ImKeepAlive } from './ImKeepAlive';
import type { PushClient } from './PushClient';
import { endSession, type SessionEnd, sessionEpoch } from './sessionResets';
import { sessionSlots, signInSteps } from './sessionSlots';

export interface SessionParts extends HomePacketsParts {
  apiClient: ApiClient;
  auth: AuthService;
  tokenStorage: TokenStorage;
  features: FeatureFlags;
  push: PushClient;
  keepAlive: ImKeepAlive;
}

/** Owns the signed-in session: restores it, starts it, switches it and ends it. */
export class SessionController extends HomePackets {
  private linkWasUp = false;
  private unsubscribe: (() => void)[] = [];
  /** The tidying up behind the last session. A new one waits for it, or it would be tidied away too. */
  private ending: Promise<void> = Promise.resolve();

  constructor(protected override readonly parts: SessionParts) {
    super(parts);
    parts.apiClient.onUnauthorized = () => this.handleUnauthorized();
  }

  /** Restores the stored session. Whatever fails, the app goes on from here. */
  async bootstrap(): Promise<void> {
    this.update({ bootstrapping: true });
    try {
      const session = await this.parts.auth.restore();
      if (session) this.update({ session, ...(await this.keptHome(session.id)) });
    } catch (error) {
      debugLog('[auth]', 'restore failed:', error);
    }
    this.update({ bootstrapping: false });
    await this.afterLogin();
  }

  async login(account: string, password: string): Promise<void> {
    await this.startWith(() => this.parts.auth.loginAccount(account, password));
  }

  async loginMobile(mobile: string, code: string): Promise<void> {
    await this.startWith(() => this.parts.auth.loginMobile(mobile, code));
  }

  /** Adopts a session that registration has just opened. */
  async loginWithToken(account: SavedAccount): Promise<void> {
    await this.startWith(() => this.adopt(account));
  }

  async refreshProfile(): Promise<void> {
    if (!this.state.session) return;
    await this.fetchProfile().catch((error) => debugLog('[auth]', 'refreshProfile failed:', error));
  }

  async logout(): Promise<void> {
    await this.leave(() => this.parts.auth.logout());
  }

  /** Shows the sign-in page; the account stays saved, so that one can switch back to it. */
  async addAnotherAccount(): Promise<void> {
    await this.leave(() => this.parts.tokenStorage.clearSession());
  }

  /**
   * Changes to another saved account. When the service refuses its token, nothing changes; when the service can't
   * be reached, the account opens from what the device holds.
   */
  async switchAccount(account: SavedAccount): Promise<void> {
    if (account.userId === this.myUid) return;
    const epoch = sessionEpoch();
    await this.ending;
    await this.parts.auth.checkToken(account.token);
    const home = await this.keptHome(account.userId);
    if (epoch !== sessionEpoch()) return;
    this.replaceSession('switch', new UserSession({ ...account, id: account.userId }), home);
    // A device that refuses the write knows the session in memory all the same.
    await this.adopt(account).catch((error) => debugLog('[auth]', 'not stored:', error));
    await this.afterLogin();
  }

  /** Ends the session because the service says so. Many refusals at once end it once. */
  handleUnauthorized(reason = ''): void {
    if (this.state.bootstrapping || !this.state.session) return;
    const text = reason || '登录已过期，请重新登录';
    debugLog('[auth]', 'unauthorized:', text);
    void this.logout();
    sessionSlots.toast(text, 2000);
  }

  private async startWith(signIn: () => Promise<UserSession>): Promise<void> {
    await this.ending;
    const session = await signIn();
    this.update({ session, ...(await this.keptHome(session.id)) });
    await this.afterLogin();
  }

  private adopt(account: SavedAccount): Promise<UserSession> {
    const { token, userId, username, nickname, avatar } = account;
    return this.parts.auth.loginWithToken(token, userId, username, nickname, avatar);
  }

  /** Brings up everything that a session needs, side by side: what is slow holds up nothing else. */
  private async afterLogin(): Promise<void> {
    const { session } = this.state;
    if (!session) return;
    const { im, pcSession } = this.parts;
    const epoch = sessionEpoch();
    // Listening first: the first packets may follow the connection at once.
    this.stopListening();
    this.linkWasUp = false;
    this.unsubscribe = [im.subscribe(this.onImLinkState), im.onPacket(this.onPacket)];
    for (const work of [this.connect(session.token), this.loadProfile(), this.loadSettings()])
      work.catch((error) => debugLog('[auth]', 'after login:', error));
    await this.refreshHome();
    if (epoch !== sessionEpoch()) return;
    void this.seedFileHelper();
    void pcSession.refresh();
  }

  private async connect(token: string): Promise<void> {
    const { im, push, keepAlive } = this.parts;
    const epoch = sessionEpoch();
    await push.init();
    if (epoch !== sessionEpoch()) return;
    await im.connect(token);
    if (epoch !== sessionEpoch()) return;
    await push.syncToServer();
    if (epoch === sessionEpoch() && (await keepAlive.isBatteryOptimized()))
      void keepAlive.requestBatteryUnrestricted();
  }

  private async loadProfile(): Promise<void> {
    const epoch = sessionEpoch();
    await this.fetchProfile();
    if (epoch !== sessionEpoch()) return;
    for (const step of signInSteps()) step.profileLoaded?.(this.myUid);
  }

  private async loadSettings(): Promise<void> {
    const epoch = sessionEpoch();
    await Promise.all([this.parts.features.reload(), ...signInSteps().map((step) => step.reload?.())]);
    if (epoch !== sessionEpoch()) return;
    for (const step of signInSteps()) step.reloaded?.(this.myUid);
  }

  private async fetchProfile(): Promise<void> {
    const epoch = sessionEpoch();
    const profile = await this.parts.auth.fetchProfile();
    const session = this.state.session?.copyWithProfile(profile);
    if (epoch !== sessionEpoch() || !session) return;
    this.update({ session });
    const { id, token, username, nickname, avatar } = session;
    await this.parts.tokenStorage.saveSession(token, id, username, { nickname, avatar });
  }

  private readonly onImLinkState = (): void => {
    const isUp = this.parts.im.state.connected;
    if (isUp && !this.linkWasUp) {
      this.parts.im.pullOffline();
      void this.refreshHome(false);
      void this.parts.pcSession.refresh();
    }
    this.linkWasUp = isUp;
  };

  /** Shows the sign-in page at once and tidies up behind it. */
  private async leave(clearStored: () => Promise<void>): Promise<void> {
    if (this.state.session) {
      this.replaceSession('logout', null);
      nav.popToRoot();
      this.ending = this.tidyUp(clearStored).catch((error) =>
        debugLog('[session]', 'sign-out failed:', error),
      );
    }
    await this.ending;
  }

  private async tidyUp(clearStored: () => Promise<void>): Promise<void> {
    const { clock, push } = this.parts;
    await withTimeLimit(clock, 2000, push.unregisterFromServer(), undefined).catch(() => {});
    await clearStored();
  }

  /** Happens in one go, so that nobody finds one half of each session. */
  private replaceSession(
    end: SessionEnd,
    session: UserSession | null,
    home: Partial<SessionState> = {},
  ): void {
    this.leaveHome();
    this.stopListening();
    if (sessionSlots.isCallRunning()) sessionSlots.hangUp();
    this.parts.im.disconnect();
    endSession(end);
    this.parts.pcSession.clear();
    sessionSlots.cancelAllAlerts();
    this.update({ session, ...emptyHome, ...home });
  }

  private stopListening(): void {
    for (const stop of this.unsubscribe) stop();
    this.unsubscribe = [];
  }
}
