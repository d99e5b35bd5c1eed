/*
 * Wires the real session classes to fakes for network, sockets, storage, tabs and time, so that a
 * test can play a whole session. HTTP requests that the transport has no other answer for end in
 * `answer`, which consults `isOffline`, `held`, `revoked` and `replies`; a test steers the service
 * by changing these. Messages from the server come in through `push`. Time moves as the test
 * advances `clock`, which the parts share.
 */
import { FakeClock } from '@/base/testing';
import { HttpFailure, type HttpReply, type HttpRequest } from '@/platform';
import {
  FakeHostBridge,
  FakeImageCodec,
  FakeLifecycle,
  FakeSockets,
  FakeTabs,
  FakeTransport,
  jsonReply,
  MemoryDatabases,
  MemoryFileStore,
  MemoryPreferences,
} from '@/platform/testing';
import { ApiClient, AuthService, createImApi, TokenStorage } from '@/service';
import { ChatImagePrepare } from '@/service/testing';
import { ChatMemberCache } from './caches/ChatMemberCache';
import { ChatMessageCache } from './caches/ChatMessageCache';
import { GroupInfoCache } from './caches/GroupInfoCache';
import { HomeSnapshotCache } from './caches/HomeSnapshotCache';
import { PendingRecalls } from './caches/PendingRecalls';
import { ImClient } from './link/ImClient';
import { ImKeepAlive } from './link/ImKeepAlive';
import { PcSessionStore } from './link/PcSessionStore';
import { PushClient } from './link/PushClient';
import { HomeLists } from './lists/HomeLists';
import * as httpQueues from './outbox/http/HttpQueues';
import { Outbox } from './outbox/Outbox';
import { obstacleFor } from './outbox/obstacleFor';
import { SessionController } from './SessionController';
import { ChatHiddenStore } from './settings/ChatHiddenStore';
import { DomainBlacklistStore } from './settings/DomainBlacklistStore';
import { FeatureFlags } from './settings/FeatureFlags';
import { HotPatchStore } from './settings/HotPatchStore';

export { endSession } from './sessionResets';

export type Data = Record<string, unknown>;

/** Minute 5 of the hour in which the tests play; a session starts in minute 30. */
export const time = (minute: number) => new Date(Date.UTC(2026, 4, 6, 12, minute)).toISOString();

/**
 * Drops the host and the query, so replies and held requests are keyed by the bare path.
 */
export const pathOf = (request: HttpRequest) => new URL(request.url).pathname;

/** What the tabs of a browser have in common. */
class TestBrowser {
  /**
   * Two sessions built with the same tabs and files behave like two tabs of one browser. Left out,
   * each session gets its own.
   */
  constructor(
    readonly tabs = new FakeTabs(),
    readonly files = new MemoryFileStore(),
  ) {}
}

/** The whole session over a service, sockets, a device and a clock that a test has in its hand. */
export class TestSession extends TestBrowser {
  /**
   * Starts at 12:30 UTC, the same hour that `time` counts its minutes in, so `time(5)` lies 25
   * minutes before the start.
   */
  readonly clock = new FakeClock(Date.parse(time(30)));
  readonly sockets = new FakeSockets();
  readonly transport = new FakeTransport();
  readonly lifecycle = new FakeLifecycle();
  readonly preferences = new MemoryPreferences();
  readonly databases = new MemoryDatabases();

  /**
   * While true, requests that reach `answer` fail with a connection error.
   */
  isOffline = false;
  /** What the service answers by path. Other paths give an empty list or object. */
  readonly replies: Record<string, (request: HttpRequest) => unknown> = {
    '/api/login/check': () => ({ id: 1, token: 'token-1' }),
    '/api/user/info': (request) => {
      // The name follows the token of the request, so "token-2" gives user2. A test sees in this
      // way which account a request was made for.
      const uid = uidOf(request);
      return { nickname: `用户${uid}`, username: `user${uid}` };
    },
  };
  /** Tokens that the service no longer takes. */
  readonly revoked = new Set<string>();
  /** Replies of these paths wait until they are let go. */
  readonly held = new Map<string, (() => void)[]>();

  /**
   * The fields from here on are set in the order they are written. A part that is handed over
   * directly must therefore stand above the part that takes it.
   */
  readonly tokenStorage = new TokenStorage(this.preferences);
  readonly apiClient = new ApiClient(this.transport, this.tokenStorage);
  readonly codec = new FakeImageCodec();
  readonly images = new ChatImagePrepare(this.codec);
  readonly api = createImApi(this.apiClient, this.images);
  private readonly keepAlive = new ImKeepAlive(new FakeHostBridge());
  readonly im = new ImClient({
    clock: this.clock,
    openSocket: this.sockets.open,
    lifecycle: this.lifecycle,
    // No connection is made to this address, since `openSocket` hands out fake sockets.
    base: () => 'ws://service',
    keepAlive: this.keepAlive,
    onReturn() {},
  });
  /**
   * The outbox needs the controller, the friend list and the groups, which are created further
   * down. It reaches them only inside functions, which must not be called while the fields are
   * still being set. The written type is needed because the compiler cannot infer types that
   * depend on each other in a circle.
   */
  readonly outbox: Outbox = new Outbox({
    clock: this.clock,
    preferences: this.preferences,
    files: this.files,
    tabs: this.tabs,
    im: this.im,
    api: (signal) => createImApi(this.apiClient.until(signal), this.images),
    images: this.images,
    myUid: () => this.controller.myUid,
    // The friend list state is read anew at each call, so a change in friendship counts for the
    // next message without any wiring.
    obstacle: (target) =>
      obstacleFor(target, {
        ...this.friendList.state,
        myUid: this.controller.myUid,
        groupInfo: (groupId) => this.groups.loadSync(groupId),
      }),
    tell: (text) => this.told.push(text),
    // The queues are already imported above, so this just wraps them in a promise of the shape
    // that a lazy import has.
    loadHttpQueues: async () => httpQueues,
  });
  /**
   * Collects, in order, what the outbox wanted to tell the user.
   */
  readonly told: string[] = [];
  readonly recalls = new PendingRecalls(this.preferences, () => this.controller.myUid);
  readonly messages: ChatMessageCache = new ChatMessageCache(
    this.databases,
    this.preferences,
    this.recalls,
    () => this.controller.myUid,
  );
  readonly members = new ChatMemberCache(this.databases, this.preferences);
  readonly groups: GroupInfoCache = new GroupInfoCache(
    this.databases,
    this.preferences,
    () => this.controller.myUid,
  );
  readonly hidden = new ChatHiddenStore(this.preferences, () => this.controller.myUid);
  /**
   * Gets the same caches and the same outbox as the fields above, not copies. A test can change
   * one of them directly and look at the lists for the effect.
   */
  readonly home = new HomeLists({
    clock: this.clock,
    preferences: this.preferences,
    api: this.api,
    viewerUid: () => this.controller.myUid,
    im: this.im,
    snapshots: new HomeSnapshotCache(this.databases, this.clock),
    messages: this.messages,
    recalls: this.recalls,
    hidden: this.hidden,
    outbox: this.outbox,
  });
  /**
   * These three are the lists that `home` created itself, under shorter names.
   */
  readonly conversationList = this.home.conversations;
  readonly friendList = this.home.friends;
  readonly groupList = this.home.groups;
  readonly features = new FeatureFlags(this.preferences, this.api, new HotPatchStore(this.preferences));
  /**
   * Comes last because it takes finished parts directly. The functions above that ask for `myUid`
   * work from here on.
   */
  readonly controller: SessionController = new SessionController({
    clock: this.clock,
    apiClient: this.apiClient,
    auth: new AuthService(this.apiClient, this.tokenStorage, this.clock),
    tokenStorage: this.tokenStorage,
    im: this.im,
    home: this.home,
    blockedDomains: new DomainBlacklistStore(this.api),
    features: this.features,
    push: new PushClient(this.preferences, this.api),
    keepAlive: this.keepAlive,
    pcSession: new PcSessionStore(this.apiClient),
  });

  /**
   * Takes the optional tabs and files of another session and passes them to `TestBrowser`. They
   * must be set before the fields of this class, as the outbox uses both.
   */
  constructor(...browser: ConstructorParameters<typeof TestBrowser>) {
    super(...browser);
    this.transport.otherwise = (request) => this.answer(request);
  }

  /** As user 1, with the link up. */
  async signIn(): Promise<void> {
    await this.controller.bootstrap();
    // Not awaited, because the login runs on while the lines below move the clock and open the
    // socket. The first 100 ms give it time to create the socket that `last` then refers to.
    void this.controller.login('user1', 'secret');
    await this.clock.advance(100);
    this.sockets.last.open();
    await this.clock.advance(5000);
  }

  /**
   * Needs a socket that was opened before, as after `signIn`. Fields in `more` are spread last and
   * so replace a `type` or `data` of the same name. The 20 ms let the session handle the message.
   */
  async push(type: string, data: unknown, more: Data = {}): Promise<void> {
    this.sockets.last.receive({ type, data, ...more });
    await this.clock.advance(20);
  }

  /**
   * Counts requests whatever their query, in the order in which they were made.
   */
  calls(path: string): HttpRequest[] {
    return this.transport.requests.filter((request) => pathOf(request) === path);
  }

  private answer(request: HttpRequest): HttpReply | Promise<HttpReply> {
    // Comes before everything else, so a held path fails at once as well while the session is
    // offline.
    if (this.isOffline) throw new HttpFailure('connection');
    const path = pathOf(request);
    // A function, so that a held request is answered by the state at its release. A token revoked
    // while the request waits is refused, although it was good when the request was made.
    const reply = () => {
      if (this.revoked.has(request.headers.token ?? '')) return jsonReply({ code: 332, msg: 'token 已失效' });
      // The fallback also applies when a reply function returns null or undefined. A path that
      // ends in "/list" then gives an empty list, any other an empty object.
      const data = this.replies[path]?.(request) ?? (path.endsWith('/list') ? [] : {});
      return jsonReply({ code: 200, data });
    };
    // A test holds a path by putting an empty array under it. Each request adds one function
    // there, and calling that function answers just that request.
    const waiting = this.held.get(path);
    return waiting ? new Promise((resolve) => waiting.push(() => resolve(reply()))) : reply();
  }
}

/** The user whose token, "token-<id>", a request carries. */
export const uidOf = (request: HttpRequest) => Number(request.headers.token?.split('-')[1] ?? 0);
