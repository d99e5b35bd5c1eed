import { type Clock, debugLog, type JsonMap, textOf, withTimeLimit } from '@/base';

const freshMs = 240_000;
const fetchLimitMs = 2_000;

/** An address that browsers take; any other makes them refuse the whole call. */
const iceAddress = /^(stuns?|turns?):(\[[\da-f:.]+\]|[^\s:?/@]+)(:\d{1,5})?(\?transport=(udp|tcp))?$/i;

export interface WebrtcSettings {
  stunHosts: readonly string[];
  turn: { url: string; user: string; password: string };
}

/** The servers by which two devices find a way to each other, and what a call wants of microphone and camera. */
export class WebrtcConfig {
  private remoteServers: readonly JsonMap[] = [];
  private remoteFetchedAtMs = 0;

  constructor(
    private readonly clock: Clock,
    private readonly fetchServers: () => Promise<readonly JsonMap[]>,
    private readonly settings: WebrtcSettings,
  ) {}

  mediaConstraints(isVideo: boolean): MediaStreamConstraints {
    return {
      audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
      video: isVideo && {
        facingMode: 'user',
        width: { ideal: 640, max: 1280 },
        height: { ideal: 360, max: 720 },
        frameRate: { ideal: 24, max: 30 },
      },
    };
  }

  defaultStunServers(): JsonMap[] {
    return this.settings.stunHosts.map((host) => ({ urls: `stun:${host}:19302` }));
  }

  /** The last known servers serve on, however old: any are better than none. */
  peerConnection(): RTCConfiguration {
    const { url, user, password } = this.settings.turn;
    const known = this.remoteServers.length > 0 ? this.remoteServers : this.defaultStunServers();
    const servers = new Map<string, RTCIceServer>();
    for (const entry of [...known, { urls: url.trim(), username: user, credential: password }]) {
      const server = readServer(entry);
      const key = server && [server.urls].flat().join('|');
      if (key && !servers.has(key)) servers.set(key, server);
    }
    // Candidates gathered ahead serve the first connection. Chromium would take any left over for a restart, which
    // then offers the path that has just broken, so there is one set and no more.
    return { iceServers: [...servers.values()], iceCandidatePoolSize: 1, iceTransportPolicy: 'all' };
  }

  get remoteIceFresh(): boolean {
    return this.remoteServers.length > 0 && this.clock.now() - this.remoteFetchedAtMs < freshMs;
  }

  /** Never fails, and holds a call up for two seconds at most. */
  async ensureIceServers(): Promise<void> {
    if (this.remoteIceFresh) return;
    try {
      this.applyRemoteIceServers(await withTimeLimit(this.clock, fetchLimitMs, this.fetchServers(), []));
    } catch (error) {
      debugLog('[call]', 'ice_servers fetch:', error);
    }
  }

  private applyRemoteIceServers(servers: readonly JsonMap[]): void {
    if (servers.length === 0) return;
    this.remoteServers = servers;
    this.remoteFetchedAtMs = this.clock.now();
  }
}

/** None for a server that browsers would not take: a relay needs its user's name and password. */
function readServer({ urls, username, credential, password }: JsonMap): RTCIceServer | undefined {
  const addresses = [urls].flat().map((url) => textOf(url));
  if (addresses.length === 0 || !addresses.every((url) => iceAddress.test(url))) return undefined;
  const user = textOf(username);
  const secret = textOf(credential ?? password);
  if (addresses.some((url) => /^turn/i.test(url)) && !(user && secret)) return undefined;
  return {
    urls: Array.isArray(urls) ? addresses : addresses[0]!,
    ...(user && { username: user }),
    ...(secret && { credential: secret }),
  };
}
