import {
  type Clock,
  debugLog,
  isDeepEqual,
  isMap,
  type JsonMap,
  lineOf,
  Store,
  textOf,
  withTimeLimit,
} from '@/base';
import { nav } from '@/nav';
import {
  type ApiClient,
  type AuthService,
  type SavedAccount,
  type TokenStorage,
  UserSession,
} from '@/service';
import type { HomeSnapshot } from './caches/HomeSnapshotCache';
import type { ImClient, Packet } from './link/ImClient';
import type { ImKeepAlive } from './link/ImKeepAlive';
import type { PcSessionStore } from './link/PcSessionStore';
import type { PushClient } from './link/PushClient';
import type { HomeLists } from './lists/HomeLists';
import { OnceOnly } from './OnceOnly';
import { Refresher } from './Refresher';
import { endSession, type SessionEnd, sessionEpoch } from './sessionResets';
import { type SignInStep, sessionSlots, signInSteps } from './sessionSlots';
import type { DomainBlacklistStore } from './settings/DomainBlacklistStore';
import type { FeatureFlags } from './settings/FeatureFlags';

const sessionExpired = '登录已过期，请重新登录';

interface SessionState {
  session: UserSession | null;
  /** True until the stored session has been tried. */
  bootstrapping: boolean;
}

interface SessionParts {
  clock: Clock;
  im: ImClient;
  home: HomeLists;
  pcSession: PcSessionStore;
  blockedDomains: DomainBlacklistStore;
  apiClient: ApiClient;
  auth: AuthService;
  tokenStorage: TokenStorage;
  features: FeatureFlags;
  push: PushClient;
  keepAlive: ImKeepAlive;
}

/** Owns the signed-in session: restores it, starts it, switches it and ends it. */
export class SessionController extends Store<SessionState> {
  private readonly profile: Refresher;
  private readonly settings: Refresher;
  private readonly changes: OnceOnly;
  /** The steps of signing in that have to be repeated. Undefined for all. */
  private unansweredSteps: readonly SignInStep[] | undefined;
  private linkWasUp = false;
  private wasInBackground = false;
  private unsubscribe: (() => void)[] = [];
  /** The tidying up behind the last session. A new one waits for it, or it would be tidied away too. */
  private ending: Promise<void> = Promise.resolve();

  constructor(private readonly parts: SessionParts) {
    super({ session: null, bootstrapping: true });
    this.profile = new Refresher('profile', parts, (isCurrent) => this.loadProfile(isCurrent));
    this.settings = new Refresher('settings', parts, (isCurrent) => this.loadSettings(isCurrent));
    this.changes = new OnceOnly(parts.clock);
    parts.apiClient.onUnauthorized = () => this.handleUnauthorized();
  }

  get myUid(): number {
    return this.state.session?.id ?? 0;
  }

  /**
   * Refreshes all lists of the home. Who has changed only one of them refreshes that one. With `force` off, quietly
   * two seconds after the last call.
   */
  async refreshHome(force = true): Promise<void> {
    const { home, blockedDomains } = this.parts;
    if (!this.state.session) return;
    if (!force) return home.refreshSoon();
    const epoch = sessionEpoch();
    await home.refresh();
    if (epoch === sessionEpoch()) void blockedDomains.reload();
  }

  /** Restores the stored session. Whatever fails, the app goes on from here. */
  async bootstrap(): Promise<void> {
    this.update({ bootstrapping: true });
    try {
      const session = await this.parts.auth.restore();
      if (session) await this.begin(session);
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

  /** The user changes their profile by `save`. It shows `change` from then on, also while the service can't be asked. */
  async changeProfile(change: JsonMap, save: () => Promise<unknown>): Promise<void> {
    const epoch = sessionEpoch();
    await this.changes.make(save, () => this.hasProfile(change));
    const { session } = this.state;
    if (epoch !== sessionEpoch() || !session) return;
    this.update({ session: session.copyWithProfile(change) });
    await this.refreshProfile();
  }

  /** Never fails. */
  async refreshProfile(): Promise<void> {
    if (this.state.session) await this.profile.refresh();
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
   * be reached, the account opens from what the device holds. Who goes back while the service is asked keeps theirs.
   */
  async switchAccount(account: SavedAccount, isStillWanted = () => true): Promise<void> {
    if (account.userId === this.myUid) return;
    const epoch = sessionEpoch();
    await this.ending;
    await this.parts.auth.checkToken(account.token);
    const kept = await this.parts.home.kept(account.userId);
    if (epoch !== sessionEpoch() || !isStillWanted()) return;
    // In one go: who first hears of the new account already asks with its token, and the old one never does.
    const storing = this.adopt(account);
    this.replaceSession('switch', new UserSession({ ...account, id: account.userId }), kept);
    await storing;
    await this.afterLogin();
  }

  /** Ends the session because the service says so. Many refusals at once end it once. */
  handleUnauthorized(reason = ''): void {
    if (this.state.bootstrapping || !this.state.session) return;
    const text = reason || sessionExpired;
    debugLog('[auth]', 'unauthorized:', text);
    void this.logout();
    sessionSlots.toast(text, 2000);
  }

  private async startWith(signIn: () => Promise<UserSession>): Promise<void> {
    await this.ending;
    await this.begin(await signIn());
    await this.afterLogin();
  }

  private async begin(session: UserSession): Promise<void> {
    const kept = await this.parts.home.kept(session.id);
    // Two sign-ins at once: the later one takes the place of the other.
    if (this.state.session) return this.replaceSession('switch', session, kept);
    this.parts.home.startOver(kept);
    this.update({ session });
  }

  private adopt(account: SavedAccount): Promise<UserSession> {
    const { token, userId, username, nickname, avatar } = account;
    return this.parts.auth.loginWithToken(token, userId, username, nickname, avatar);
  }

  /** Brings up everything that a session needs, side by side: what is slow holds up nothing else. */
  private async afterLogin(): Promise<void> {
    const { session } = this.state;
    if (!session) return;
    const { im, home, pcSession } = this.parts;
    const epoch = sessionEpoch();
    // Listening first: the first packets may follow the connection at once.
    this.stopListening();
    this.linkWasUp = false;
    this.unsubscribe = [im.subscribe(this.onImLinkState), im.onPacket(this.onPacket), home.listen()];
    this.connect(session.token).catch((error) => debugLog('[auth]', 'after login:', error));
    void this.profile.refresh();
    void this.settings.refresh();
    await this.refreshHome();
    if (epoch !== sessionEpoch()) return;
    void home.seedFileHelper();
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

  private async loadSettings(isCurrent: () => boolean): Promise<void> {
    const steps: readonly SignInStep[] = this.unansweredSteps ?? [this.parts.features, ...signInSteps()];
    const answers = await Promise.all(steps.map((step) => step.reload?.()));
    if (!isCurrent()) return;
    for (const step of steps) step.reloaded?.(this.myUid);
    const hasAll = !answers.includes(false);
    this.unansweredSteps = hasAll ? undefined : steps.filter((_, index) => answers[index] !== true);
    if (!hasAll) throw new Error('not all have been answered');
  }

  private async loadProfile(isCurrent: () => boolean): Promise<void> {
    const profile = await this.parts.auth.fetchProfile();
    const session = this.state.session?.copyWithProfile(profile).copyWith({ isProfileKnown: true });
    if (!isCurrent() || !session) return;
    this.update({ session });
    const { id, token, username, nickname, avatar } = session;
    await this.parts.tokenStorage
      .saveSession(token, id, username, { nickname, avatar })
      .catch((error) => debugLog('[auth]', 'keeping the profile failed:', error));
  }

  /** Asks the service. Undefined without an answer. */
  private async hasProfile(change: JsonMap): Promise<boolean | undefined> {
    await this.refreshProfile();
    const { session } = this.state;
    return this.profile.hasFailed ? undefined : isDeepEqual(session, session?.copyWithProfile(change));
  }

  private readonly onPacket = ({ type, code, msg, data }: Packet): void => {
    if (type !== 'sys' || !isMap(data)) return;
    const { pcSession } = this.parts;
    const event = textOf(data.event);
    if (event === 'auth_failed' || code === 401) {
      const reason = textOf(msg ?? data.msg, sessionExpired);
      this.endRefusedSession(reason.includes('token') ? sessionExpired : reason);
    } else if (event === 'force_logout') {
      this.endRefusedSession(textOf(data.reason, '账号已在其它设备退出').trim() || '账号已退出登录');
    } else if (event === 'pc_online') {
      pcSession.applyOnline(lineOf(data.device_name));
    } else if (event === 'pc_offline' || event === 'pc_force_logout') {
      pcSession.applyOffline();
    }
  };

  private endRefusedSession(reason: string): void {
    this.parts.im.invalidateAuth();
    this.handleUnauthorized(reason);
  }

  private readonly onImLinkState = (): void => {
    const { connected: isUp, inBackground } = this.parts.im.state;
    // What was read meanwhile on another device or in another tab, nobody tells this one.
    if (this.wasInBackground && !inBackground) this.parts.home.refreshSoon();
    this.wasInBackground = inBackground;
    if (isUp && !this.linkWasUp) {
      this.parts.im.pullOffline();
      void this.parts.home.deletions.catchUp();
      void this.refreshHome(false);
      for (const missing of [this.profile, this.settings]) if (missing.hasFailed) void missing.refresh();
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
  private replaceSession(end: SessionEnd, session: UserSession | null, kept?: HomeSnapshot): void {
    this.parts.home.keep();
    this.stopListening();
    if (sessionSlots.isCallRunning()) sessionSlots.hangUp();
    this.parts.im.disconnect();
    endSession(end);
    this.profile.startOver();
    this.settings.startOver();
    this.unansweredSteps = undefined;
    this.parts.pcSession.clear();
    sessionSlots.cancelAllAlerts();
    this.parts.home.startOver(kept);
    this.update({ session });
  }

  private stopListening(): void {
    for (const stop of this.unsubscribe) stop();
    this.unsubscribe = [];
  }
}
