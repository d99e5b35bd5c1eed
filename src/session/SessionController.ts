import { debugLog, withTimeLimit } from '@/base';
import { nav } from '@/nav';
import {
  type ApiClient,
  type AuthService,
  SavedAccount,
  type TokenStorage,
  type UserSession,
} from '@/service';
import type { FeatureFlags } from './FeatureFlags';
import { emptyLists } from './HomeLists';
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
  private handlingUnauthorized = false;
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
      if (session) {
        this.update({ session });
        await this.hydrateHomeFromDisk();
      }
    } catch (error) {
      debugLog('[auth]', 'restore failed:', error);
    } finally {
      this.update({ bootstrapping: false });
    }
    if (this.state.session) await this.afterLogin().catch(logAfterLogin);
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
    await withTimeLimit(this.parts.clock, 2000, this.flushPersistHomeNow(), undefined);
    await this.leave('logout', () => this.signOutOnService());
  }

  /** Shows the sign-in page; the account stays saved, so that one can switch back to it. */
  async addAnotherAccount(): Promise<void> {
    await this.flushPersistHomeNow();
    await this.leave('logout', () => this.parts.tokenStorage.clearSession());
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
    if (epoch !== sessionEpoch()) return;
    await this.flushPersistHomeNow();
    this.closeSession('switch');
    const session = await this.adopt(account);
    await this.parts.snapshots.ensureLoaded(session.id).catch(() => {});
    this.update({ session, ...emptyLists, activeConversationId: null, homeError: null });
    await this.hydrateHomeFromDisk();
    await this.afterLogin();
  }

  /** Ends the session because the service says so. Many refusals at once end it once. */
  handleUnauthorized(reason = ''): void {
    if (this.handlingUnauthorized || this.state.bootstrapping || !this.state.session) return;
    this.handlingUnauthorized = true;
    const text = reason || '登录已过期，请重新登录';
    debugLog('[auth]', 'unauthorized:', text);
    void this.logout();
    sessionSlots.toast(text, 2000);
  }

  private async startWith(signIn: () => Promise<UserSession>): Promise<void> {
    await this.ending;
    const session = await signIn();
    this.update({ session });
    await this.hydrateHomeFromDisk();
    await this.afterLogin().catch(logAfterLogin);
  }

  private adopt(account: SavedAccount): Promise<UserSession> {
    const { token, userId, username, nickname, avatar } = account;
    return this.parts.auth.loginWithToken(token, userId, username, nickname, avatar);
  }

  /** Brings up everything that a session needs. It stops quietly when the session ends meanwhile. */
  private async afterLogin(): Promise<void> {
    const { im, push, features, blockedDomains, pcSession } = this.parts;
    const epoch = sessionEpoch();
    const isOver = () => epoch !== sessionEpoch();
    const steps = signInSteps();
    const uid = this.myUid;
    try {
      await this.fetchProfile();
      if (isOver()) return;
      for (const step of steps) step.profileLoaded?.(uid);
    } catch (error) {
      debugLog('[auth]', 'profile failed:', error);
    }
    for (const reload of [
      ...steps.map((step) => () => step.reload?.()),
      () => blockedDomains.reload(),
      () => features.reload(),
      () => push.init(),
    ]) {
      if (isOver()) return;
      await reload();
    }
    const { session } = this.state;
    if (isOver() || !session) return;
    for (const step of steps) step.reloaded?.(uid);
    // Listening first: the first packets may follow the connection at once.
    this.stopListening();
    this.linkWasUp = false;
    this.unsubscribe = [im.subscribe(this.onImLinkState), im.onPacket(this.onPacket)];
    // The lists don't wait for the socket, which may take long where REST still works.
    void this.connect(session.token).catch(logAfterLogin);
    await this.refreshHome();
    if (isOver()) return;
    void this.seedFileHelper();
    void pcSession.refresh();
  }

  private async connect(token: string): Promise<void> {
    const { im, push, keepAlive } = this.parts;
    const epoch = sessionEpoch();
    await im.connect(token);
    if (epoch !== sessionEpoch()) return;
    await push.syncToServer();
    if (epoch === sessionEpoch() && (await keepAlive.isBatteryOptimized()))
      void keepAlive.requestBatteryUnrestricted();
  }

  private async fetchProfile(): Promise<void> {
    const epoch = sessionEpoch();
    const profile = await this.parts.auth.fetchProfile();
    const session = this.state.session?.copyWithProfile(profile);
    if (epoch !== sessionEpoch() || !session) return;
    this.update({ session });
    const { id, token, username, nickname, avatar } = session;
    await this.parts.tokenStorage.upsertAccount(new SavedAccount(id, token, username, nickname, avatar));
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
  private async leave(end: SessionEnd, clearStored: () => Promise<void>): Promise<void> {
    this.closeSession(end);
    this.update({ session: null, ...emptyLists, activeConversationId: null, homeError: null });
    this.handlingUnauthorized = false;
    nav.popToRoot();
    this.ending = (async () => {
      const { clock, push } = this.parts;
      await withTimeLimit(clock, 2000, push.unregisterFromServer(), undefined).catch(() => {});
      await clearStored();
    })();
    await this.ending.catch((error) => debugLog('[session]', 'sign-out failed:', error));
    this.ending = Promise.resolve();
  }

  private closeSession(end: SessionEnd): void {
    this.leaveHome();
    this.stopListening();
    if (sessionSlots.isCallRunning()) sessionSlots.hangUp();
    this.parts.im.disconnect();
    endSession(end);
    this.parts.pcSession.clear();
    sessionSlots.cancelAllAlerts();
  }

  private async signOutOnService(): Promise<void> {
    try {
      await this.parts.auth.logout();
    } catch (error) {
      debugLog('[session]', 'auth logout failed:', error);
      await this.parts.tokenStorage.clear();
    }
  }

  private stopListening(): void {
    for (const stop of this.unsubscribe) stop();
    this.unsubscribe = [];
  }
}

function logAfterLogin(error: unknown): void {
  debugLog('[auth]', 'after login:', error);
}
