import {
  type Clock,
  debugLog,
  decodeJson,
  encodeJson,
  isMap,
  type JsonMap,
  Store,
  Timer,
  textOf,
} from '@/base';
import type { Lifecycle, OpenSocket, Socket } from '@/platform';
import { clientKind } from '@/service';

const openLimitMs = 14_000;
const staleAttemptMs = 18_000;
const watchdogMs = 12_000;
const pongLimitMs = 6_000;
const bannerGraceMs = 8_000;
/** A link that ends sooner counts as one more failure, or whatever ends it would be repeated without a rest. */
const heldMs = 10_000;

interface LinkState {
  connected: boolean;
  connecting: boolean;
  inBackground: boolean;
}

/** `type`, usually `data`, and for some types `code` and `msg`. */
export type Packet = JsonMap;
type PacketListener = (packet: Packet) => void;

export interface LinkParts {
  clock: Clock;
  openSocket: OpenSocket;
  lifecycle: Lifecycle;
  /** The service's socket address without path. */
  base: () => string;
  keepAlive: { start(): void; stop(): void };
  /** Runs when the user comes back to the app while signed in. */
  onReturn: () => void;
}

/**
 * Keeps one socket open while a user is signed in. It is up while `connected` and not `connecting`. Whatever ends
 * it leads to `scheduleReconnect`, except the end of the session.
 */
export abstract class ImLink extends Store<LinkState> {
  /** Empty while nobody is signed in: then nothing opens, and nothing is sent. */
  protected token = '';
  private socket: Socket | undefined;
  /** Rises with every socket that is given up: its late events count no more. */
  private generation = 0;
  private failures = 0;
  private connectingSinceMs = 0;
  private disconnectedSinceMs: number | undefined;
  private openedAtMs = 0;
  private lastFrameMs = 0;

  private readonly openLimit: Timer;
  private readonly heartbeat: Timer;
  private readonly pongLimit: Timer;
  private readonly retry: Timer;
  private readonly watchdog: Timer;
  private readonly bannerGrace: Timer;

  private readonly packetListeners = new Set<PacketListener>();
  private stopWatching: (() => void)[] = [];

  constructor(private readonly parts: LinkParts) {
    const { clock } = parts;
    super({ connected: false, connecting: false, inBackground: false });
    this.openLimit = new Timer(clock);
    this.heartbeat = new Timer(clock);
    this.pongLimit = new Timer(clock);
    this.retry = new Timer(clock);
    this.watchdog = new Timer(clock);
    this.bannerGrace = new Timer(clock);
  }

  /** Sends what waited for the link. */
  protected abstract flush(): void;

  get inBackground(): boolean {
    return this.state.inBackground;
  }

  get isUp(): boolean {
    return this.state.connected && !this.state.connecting;
  }

  /**
   * Changes with time too; the listeners are told when it may have. It stays while the link tries again: what stands
   * below the banner would else move under the finger every few seconds.
   */
  get shouldShowDisconnectBanner(): boolean {
    if (!this.token || this.state.connected || this.disconnectedSinceMs === undefined) return false;
    return this.parts.clock.now() - this.disconnectedSinceMs > bannerGraceMs;
  }

  /** Hears every packet of the service, in order. */
  onPacket(listener: PacketListener): () => void {
    this.packetListeners.add(listener);
    return () => this.packetListeners.delete(listener);
  }

  /** Done when the attempt has ended, well or not. */
  async connect(token: string): Promise<void> {
    if (this.token && token !== this.token) this.invalidateAuth();
    this.token = token;
    this.failures = 0;
    this.parts.keepAlive.start();
    if (!token) return;
    this.watch();
    this.open();
    await this.attemptEnd();
  }

  reconnectNow(): void {
    if (!this.token) return;
    this.failures = 0;
    this.openAnew();
  }

  private openAnew(): void {
    this.giveUpSocket();
    this.open();
  }

  /** The service refuses the token. */
  invalidateAuth(): void {
    this.parts.keepAlive.stop();
    this.token = '';
    this.disconnectedSinceMs = undefined;
    this.bannerGrace.cancel();
    this.unwatch();
    this.giveUpSocket();
  }

  dispose(): void {
    this.invalidateAuth();
    this.packetListeners.clear();
  }

  /** False when the frame was not taken; the link is then being renewed. */
  protected write(text: string): boolean {
    if (this.socket?.send(text)) return true;
    this.scheduleReconnect('the socket takes no more frames');
    return false;
  }

  /** For frames that find no link: opens one now, unless that is under way. */
  protected kick(): void {
    this.dropStaleAttempt();
    if (!this.state.connecting) this.openAnew();
  }

  protected emit(packet: Packet): void {
    for (const listener of [...this.packetListeners]) {
      try {
        listener(packet);
      } catch (error) {
        debugLog('[im]', `${textOf(packet.type)} failed:`, error);
      }
    }
  }

  /** Everything that acts by itself runs only while somebody is signed in. */
  private watch(): void {
    const { lifecycle } = this.parts;
    this.unwatch();
    this.watchdog.repeat(watchdogMs, () => this.check());
    this.update({ inBackground: !lifecycle.isForeground });
    this.stopWatching = [
      lifecycle.onForegroundChange((isForeground) => this.changeForeground(isForeground)),
      lifecycle.onOnlineChange((isOnline) => {
        if (isOnline) this.verify('network restored');
      }),
    ];
  }

  private unwatch(): void {
    this.watchdog.cancel();
    for (const stop of this.stopWatching) stop();
    this.stopWatching = [];
  }

  private open(): void {
    this.dropStaleAttempt();
    if (this.state.connecting) return;
    this.dropSocket();
    const generation = this.generation;
    this.connectingSinceMs = this.parts.clock.now();
    this.tell({ connecting: true });
    // A listener may have ended the session or begun another attempt.
    if (generation !== this.generation) return;

    const query = new URLSearchParams({ token: this.token, client: String(clientKind) });
    const url = `${this.parts.base().replace(/\/+$/, '')}/ws?${query}`;
    debugLog('[im]', 'connecting', url);
    this.openLimit.start(openLimitMs, () => this.scheduleReconnect('ws ready timeout'));
    const isCurrent = () => generation === this.generation;
    this.socket = this.parts.openSocket(url, {
      opened: () => isCurrent() && this.opened(),
      received: (text) => isCurrent() && this.receive(text),
      closed: (reason) => isCurrent() && this.scheduleReconnect(reason),
    });
  }

  private opened(): void {
    const generation = this.generation;
    this.openLimit.cancel();
    this.bannerGrace.cancel();
    this.disconnectedSinceMs = undefined;
    this.openedAtMs = this.lastFrameMs = this.parts.clock.now();
    debugLog('[im]', 'connected');
    this.startHeartbeat();
    this.parts.keepAlive.start();
    this.tell({ connected: true, connecting: false });
    if (generation !== this.generation) return;
    this.ping();
    this.flush();
  }

  private receive(text: string): void {
    let packet: unknown;
    try {
      packet = decodeJson(text);
      if (!isMap(packet)) throw new Error('not an object');
    } catch (error) {
      debugLog('[im]', 'parse failed:', error);
      return;
    }
    this.lastFrameMs = this.parts.clock.now();
    if (packet.type === 'pong') this.pongLimit.cancel();
    const event = packet.type === 'sys' && isMap(packet.data) ? packet.data.event : undefined;
    // The session's owner hears of it below and ends the session; until then nothing tries again by itself.
    if (event === 'auth_failed') this.giveUpSocket();
    if (event === 'timeout') this.scheduleReconnect('server heartbeat timeout');
    this.emit(packet);
  }

  private get heartbeatMs(): number {
    return this.state.inBackground ? 25_000 : 15_000;
  }

  private startHeartbeat(): void {
    this.heartbeat.repeat(this.heartbeatMs, () => this.ping());
  }

  private ping(): void {
    if (this.isUp) this.write(encodeJson({ type: 'ping', data: { ts: this.parts.clock.now() } }));
  }

  /** The first failure tries again at once, later ones after 1, 2, 4 (and in the background 8) seconds. */
  private scheduleReconnect(reason: string): void {
    const { clock } = this.parts;
    if (this.state.connected && clock.now() - this.openedAtMs >= heldMs) this.failures = 0;
    const failure = this.failures++;
    const longestS = this.state.inBackground ? 8 : 4;
    const delayS = failure === 0 ? 0 : Math.min(2 ** Math.min(failure - 1, 3), longestS);
    debugLog('[im]', `${reason}, reconnect in ${delayS}s (attempt ${failure})`);
    if (this.disconnectedSinceMs === undefined) {
      this.disconnectedSinceMs = clock.now();
      this.bannerGrace.start(bannerGraceMs + 1, () => this.notify());
    }
    this.dropSocket();
    this.retry.start(delayS * 1000, () => this.open());
    this.tell({ connected: false, connecting: false });
  }

  /** Catches what no event reports: a link that fell silent, and timers that slept with the device. */
  private check(): void {
    this.dropStaleAttempt();
    if (this.state.connecting) return;
    if (!this.state.connected) {
      this.failures = Math.min(this.failures, 2);
      this.open();
      return;
    }
    const limitS = (this.heartbeatMs / 1000) * 4 + 15;
    const idleS = Math.floor((this.parts.clock.now() - this.lastFrameMs) / 1000);
    if (this.state.inBackground || idleS <= limitS) return;
    debugLog('[im]', `idle timeout (${limitS}s), reconnect`);
    this.reconnectNow();
  }

  private dropStaleAttempt(): void {
    if (!this.state.connecting) return;
    if (this.parts.clock.now() - this.connectingSinceMs > staleAttemptMs)
      this.scheduleReconnect('connecting stuck >18s');
  }

  private changeForeground(isForeground: boolean): void {
    this.update({ inBackground: !isForeground });
    if (this.isUp) this.startHeartbeat();
    if (!isForeground) return;
    this.failures = 0;
    this.parts.onReturn();
    this.verify('back in the foreground');
  }

  /** A link that looks up may have died unseen: it has to answer a ping. One that is down opens again. */
  private verify(reason: string): void {
    if (!this.isUp) {
      debugLog('[im]', `${reason}, reconnect`);
      this.reconnectNow();
      return;
    }
    this.pongLimit.start(pongLimitMs, () => {
      debugLog('[im]', `${reason}: no pong, reconnect`);
      this.reconnectNow();
    });
    this.ping();
  }

  /** Closes the socket, and forgets what waited for it or for its successor. */
  private dropSocket(): void {
    this.generation++;
    for (const timer of [this.openLimit, this.heartbeat, this.pongLimit, this.retry]) timer.cancel();
    this.socket?.close();
    this.socket = undefined;
  }

  private giveUpSocket(): void {
    this.dropSocket();
    this.tell({ connected: false, connecting: false });
  }

  /** The banner depends on more than the state, so the listeners are told in any case. */
  private tell(change: Partial<LinkState>): void {
    const before = this.state;
    this.update(change);
    if (this.state === before) this.notify();
  }

  private attemptEnd(): Promise<void> {
    return new Promise((resolve) => {
      const check = () => {
        if (this.state.connecting) return;
        stop();
        resolve();
      };
      const stop = this.subscribe(check);
      check();
    });
  }
}
