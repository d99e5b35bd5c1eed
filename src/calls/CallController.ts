import {
  type Clock,
  debugLog,
  intOf,
  isMap,
  type JsonMap,
  lineOf,
  Store,
  sleep,
  Timer,
  textOf,
} from '@/base';
import { type ImClient, type Packet, sessionEpoch } from '@/session';
import { type CallMedia, type CallMediaEvents, readSignal, signalData } from './CallMedia';
import type { CallNotifier } from './CallNotifier';
import type { CallRinger } from './CallRinger';
import { cancelTexts, endingText, newCallId, ringingMs, ringingText, ringLimitMs } from './callRules';

/** `ended` lasts while the call's page leaves. A call is live in all phases but `idle` and `ended`. */
type CallPhase = 'idle' | 'outgoing' | 'incoming' | 'connecting' | 'connected' | 'ended';

export interface CallPeer {
  uid: number;
  name: string;
  avatar: string;
}

interface CallState {
  phase: CallPhase;
  callId: string;
  peerUid: number;
  peerName: string;
  /** As the service gives it. */
  peerAvatar: string;
  isVideo: boolean;
  isCaller: boolean;
  muted: boolean;
  speakerOn: boolean;
  cameraOff: boolean;
  durationSec: number;
  /** How the call stands, or how the last one ended. */
  statusText: string;
  /** Why the last call could not be placed or go on; empty when nothing went wrong. */
  errorText: string;
  /** How the way to the other side is doing. */
  linkHint: string;
  isRestarting: boolean;
  localStream: MediaStream | null;
  remoteStream: MediaStream | null;
}

const noCall = {
  phase: 'idle',
  callId: '',
  peerUid: 0,
  peerName: '',
  peerAvatar: '',
  isVideo: false,
  isCaller: false,
  muted: false,
  speakerOn: false,
  cameraOff: false,
  durationSec: 0,
  linkHint: '',
  isRestarting: false,
  localStream: null,
  remoteStream: null,
} satisfies Partial<CallState>;

interface CallControllerParts {
  clock: Clock;
  im: Pick<ImClient, 'isUp' | 'state' | 'send' | 'reconnectNow' | 'subscribe'>;
  /** The signed-in user. */
  me: () => { name: string; avatar: string };
  /** What others may read of a person's name. */
  publicName: (uid: number) => string;
  /** Asks for the microphone, and for the camera too. Gives why not, or nothing when the call may use them. */
  ensurePerms(isVideo: boolean): Promise<string>;
  openMedia(call: { isVideo: boolean; isOfferer: boolean }, events: CallMediaEvents): CallMedia;
  ringer: Pick<CallRinger, 'ringIncoming' | 'ringBack' | 'stop' | 'routeAudio'>;
  notifier: Pick<CallNotifier, 'showIncoming' | 'cancel'>;
  /** Shows the call. `left` is done when the page has closed, for whatever reason. */
  openPage(): { left: Promise<unknown>; close(): void };
  /** Tells later whether the user still waits where they are now. */
  watchTop(): () => boolean;
  tell(text: string): void;
}

const connectingLimitMs = 28_000;
const linkLimitMs = 6_000;
/** As long as the page takes to leave. */
const endedMs = 400;

/** The one call that the user can have at a time, from the first ring to the end. */
export class CallController extends Store<CallState> {
  private media: CallMedia | undefined;
  private page: ReturnType<CallControllerParts['openPage']> | undefined;
  private starting: { isWanted: () => boolean; placed: Promise<void> } | undefined;
  /** A repeated invitation to a call that is over doesn't ring again. */
  private lastCallId = '';
  private readonly ringTimer: Timer;
  private readonly connectingTimer: Timer;
  private readonly durationTimer: Timer;
  private readonly endedTimer: Timer;

  constructor(private readonly parts: CallControllerParts) {
    super({ ...noCall, speakerOn: true, statusText: '', errorText: '' });
    const { clock, im } = parts;
    this.ringTimer = new Timer(clock);
    this.connectingTimer = new Timer(clock);
    this.durationTimer = new Timer(clock);
    this.endedTimer = new Timer(clock);
    im.subscribe(() => this.onImLinkChanged());
  }

  get isLive(): boolean {
    const { phase } = this.state;
    return phase !== 'idle' && phase !== 'ended';
  }

  // What the user does

  /** Places a call. Why it could not be placed stands in `errorText`. */
  startCall(peer: CallPeer, isVideo: boolean): Promise<void> {
    // A second tap waits for what the first one began, unless that was given up.
    if (!this.starting?.isWanted()) {
      const isWanted = this.parts.watchTop();
      const placed = this.placeCall(peer, isVideo, isWanted).finally(() => {
        if (this.starting === starting) this.starting = undefined;
      });
      const starting = { isWanted, placed };
      this.starting = starting;
    }
    return this.starting.placed;
  }

  async accept(): Promise<void> {
    const { phase, callId, isVideo } = this.state;
    if (phase !== 'incoming') return;
    this.ringTimer.cancel();
    this.stopRinging();
    this.update({ speakerOn: isVideo });
    this.becomeConnecting();

    const isUp = await this.waitLinkUp();
    if (!this.matchesCallId(callId)) return;
    if (!isUp) {
      this.update({ errorText: '连接已断开，无法接听' });
      return;
    }
    const errorText = await this.parts.ensurePerms(isVideo);
    if (!this.matchesCallId(callId)) return;
    if (errorText) {
      this.update({ errorText });
      this.reject(errorText);
      return;
    }
    this.parts.im.send('call.accept', { call_id: callId });
    void this.parts.ringer.routeAudio(isVideo);
    this.openMedia();
    this.media?.startOffer();
  }

  /** `failure` says what kept the user from answering. */
  reject(failure = ''): void {
    if (!this.isLive) return;
    this.parts.im.send('call.reject', { call_id: this.state.callId });
    this.end('已拒绝', failure);
  }

  /** Whatever the phase, the call is over. The other side is told at once: the session may be ending too. */
  cancelOrHangup(failure = ''): void {
    const { phase, callId, isCaller } = this.state;
    if (!this.isLive) return;
    const isRinging = phase === 'outgoing' || phase === 'incoming';
    const type = isRinging ? (isCaller ? 'call.cancel' : 'call.reject') : 'call.hangup';
    this.parts.im.send(type, { call_id: callId });
    this.end(phase === 'connected' ? '通话结束' : '已取消', failure);
  }

  toggleMute(): void {
    const muted = !this.state.muted;
    this.media?.setMuted(muted);
    this.update({ muted });
  }

  toggleSpeaker(): void {
    const speakerOn = !this.state.speakerOn;
    void this.parts.ringer.routeAudio(speakerOn);
    this.update({ speakerOn });
  }

  toggleCamera(): void {
    if (!this.state.isVideo) return;
    const cameraOff = !this.state.cameraOff;
    this.media?.setCameraOff(cameraOff);
    this.update({ cameraOff });
  }

  switchCamera(): void {
    if (this.state.isVideo) void this.media?.switchCamera();
  }

  // What the service tells

  onPacket({ type, data }: Packet): void {
    if (!isMap(data)) return;
    const { isCaller, phase } = this.state;
    const isOurs = this.matchesCallId(data.call_id);
    const isUnnamed = !textOf(data.call_id).trim();
    switch (type) {
      case 'call.invite':
        this.onInvite(data);
        break;
      case 'call.ringing':
        if (isOurs && phase === 'outgoing') this.update({ statusText: ringingText(data) });
        break;
      case 'call.accept':
        if (isOurs) this.onAccept(data);
        break;
      case 'call.reject':
        if (isOurs) this.end('对方已拒绝');
        break;
      case 'call.cancel':
        if (isOurs) this.end(cancelTexts[textOf(data.reason)] ?? '对方已取消');
        break;
      case 'call.hangup':
        if (isOurs) this.end('通话结束');
        break;
      case 'call.timeout':
        if (isOurs) this.end(isCaller ? '对方无应答' : '未接听');
        break;
      case 'call.ended':
        if (isOurs) this.end(endingText(textOf(data.reason)));
        break;
      case 'call.busy':
        if (isOurs || isUnnamed) this.onBusy(intOf(data.peer_uid));
        break;
      case 'call.signal':
        if (isOurs) this.onSignal(data);
        break;
      case 'call.invite.result':
      case 'call.accept.result':
      case 'call.signal.result':
        if (isOurs || isUnnamed) this.onResult(textOf(type), data);
    }
  }

  private onInvite(data: JsonMap): void {
    const { clock, im, notifier, ringer } = this.parts;
    const callId = textOf(data.call_id).trim();
    if (!callId || callId === this.lastCallId) return;
    if (this.isLive) {
      if (callId !== this.state.callId) im.send('call.reject', { call_id: callId });
      return;
    }
    const expireAt = intOf(data.expire_at);
    if (expireAt > 0 && expireAt + 2 < Math.floor(clock.now() / 1000)) return;

    const isVideo = data.media === 'video';
    const peerName = lineOf(data.from_name).trim() || '好友';
    this.begin({
      callId,
      peerUid: intOf(data.from_uid),
      peerName,
      peerAvatar: textOf(data.from_avatar),
      isVideo,
      phase: 'incoming',
      statusText: isVideo ? '邀请你视频通话' : '邀请你语音通话',
    });
    void notifier.showIncoming(isVideo, peerName);
    void ringer.ringIncoming();
    this.openCallPage();
    this.startRingTimeout(ringingMs(expireAt, clock.now()));
  }

  private onAccept(data: JsonMap): void {
    const { phase, isCaller, peerUid, peerName, peerAvatar, speakerOn } = this.state;
    // Another device of the user has answered. This one's microphone stays off until its own user says so.
    if (phase === 'incoming') return this.end('他人已接听');
    if (phase !== 'outgoing' && phase !== 'connecting') return;
    this.ringTimer.cancel();
    this.stopRinging();
    this.becomeConnecting();
    if (!isCaller) return;
    this.update({
      peerUid: intOf(data.to_uid) || peerUid,
      peerName: lineOf(data.peer_name).trim() || peerName,
      peerAvatar: textOf(data.peer_avatar).trim() || peerAvatar,
    });
    this.media?.awaitOffer();
    void this.parts.ringer.routeAudio(speakerOn);
  }

  private onBusy(busyUid: number): void {
    const { peerUid } = this.state;
    if (!this.isLive || (busyUid > 0 && peerUid > 0 && busyUid !== peerUid)) return;
    this.update({ errorText: '对方忙线中' });
    this.end('对方忙线中');
  }

  private onSignal(data: JsonMap): void {
    const { phase } = this.state;
    const signal = readSignal(data);
    // Before the user has answered, nothing from outside may reach microphone and camera.
    if (!signal || phase === 'incoming') return;
    if (signal === 'broken') {
      debugLog('[call]', 'invalid offer sdp:', typeof data.sdp);
      this.fail('媒体信令异常');
      return;
    }
    // The offer may overtake the word that the other side has answered.
    if (signal.type === 'offer' && phase === 'outgoing') {
      this.ringTimer.cancel();
      this.stopRinging();
      this.becomeConnecting();
    }
    this.media?.receive(signal);
  }

  private onResult(type: string, data: JsonMap): void {
    const { phase } = this.state;
    if (data.ok === false) {
      const errorText = textOf(data.error, '通话失败');
      this.update({ errorText });
      if (this.isLive || /忙线|通话中/.test(errorText)) this.end(errorText);
    } else if (type === 'call.invite.result' && data.peer_offline === true && phase === 'outgoing') {
      this.update({ statusText: '对方可能不在线，继续呼叫中…' });
    }
  }

  private onImLinkChanged(): void {
    if (this.parts.im.isUp) this.media?.resendOffer();
  }

  // The course of a call

  private async placeCall(peer: CallPeer, isVideo: boolean, isWanted: () => boolean): Promise<void> {
    const { im, me, ensurePerms, ringer } = this.parts;
    if (peer.uid <= 0) return;
    const epoch = sessionEpoch();
    this.update({ errorText: this.isLive ? '当前正在通话中' : '' });
    if (this.isLive) return;

    // Nothing else answers the tap until the call's page opens.
    if (!im.isUp) this.parts.tell('连接中…');
    const isUp = await this.waitLinkUp();
    const refusal = isUp && isWanted() ? await ensurePerms(isVideo) : '';
    // One that was given up, or has made way for another, is silent: its words would be taken for the other's.
    if (epoch !== sessionEpoch() || !isWanted() || this.isLive) return;
    const errorText = isUp ? refusal : `${im.state.connecting ? '连接中' : '连接已断开'}，请稍后重试`;
    if (errorText) {
      this.update({ errorText });
      return;
    }

    const callId = newCallId(this.parts.clock.now());
    this.begin({
      callId,
      peerUid: peer.uid,
      peerName: peer.name,
      peerAvatar: peer.avatar,
      isVideo,
      isCaller: true,
      speakerOn: isVideo,
      phase: 'outgoing',
      statusText: '正在呼叫…',
    });
    this.openCallPage();
    this.openMedia();
    if (isVideo) this.media?.preview();
    this.startRingTimeout(ringLimitMs);
    void ringer.ringBack();
    const { name, avatar } = me();
    im.send('call.invite', {
      call_id: callId,
      peer_uid: peer.uid,
      media: isVideo ? 'video' : 'voice',
      from_name: name,
      from_avatar: avatar,
      peer_name: this.parts.publicName(peer.uid),
      peer_avatar: peer.avatar,
    });
  }

  /** The last call may still be on its way out; nothing of it touches the new one. */
  private begin(call: Partial<CallState>): void {
    this.endedTimer.cancel();
    this.update({ ...noCall, errorText: '', ...call });
  }

  private becomeConnecting(): void {
    this.update({ phase: 'connecting', statusText: '正在接通…', linkHint: '正在建立连接…' });
    this.connectingTimer.start(connectingLimitMs, () => this.fail('连接超时，请检查网络后重试'));
  }

  private openMedia(): void {
    const { isVideo, isCaller, muted, cameraOff } = this.state;
    const media = this.parts.openMedia(
      { isVideo, isOfferer: !isCaller },
      {
        send: (signal) => {
          this.parts.im.send('call.signal', { call_id: this.state.callId, ...signalData(signal) });
        },
        connected: () => this.onConnected(),
        linkChanged: (linkHint, isRestarting) => this.update({ linkHint, isRestarting }),
        streamsChanged: ({ local, remote }) =>
          this.update({
            ...(local !== undefined && { localStream: local }),
            ...(remote && { remoteStream: remote }),
          }),
        failed: (reason) => this.fail(reason),
      },
    );
    media.setMuted(muted);
    media.setCameraOff(cameraOff);
    this.media = media;
  }

  private onConnected(): void {
    const { clock, ringer } = this.parts;
    const isFirst = this.state.phase !== 'connected';
    this.connectingTimer.cancel();
    this.stopRinging();
    this.update({ phase: 'connected', statusText: '', linkHint: '', isRestarting: false });
    if (!isFirst) return;
    const startMs = clock.now();
    // Counting the ticks would lose time while the device slows them down in the background.
    this.durationTimer.repeat(1000, () =>
      this.update({ durationSec: Math.floor((clock.now() - startMs) / 1000) }),
    );
    void ringer.routeAudio(this.state.speakerOn);
  }

  private startRingTimeout(limitMs: number): void {
    this.ringTimer.start(limitMs, () => {
      this.parts.im.send('call.timeout', { call_id: this.state.callId });
      this.end(this.state.isCaller ? '对方无应答' : '未接听');
    });
  }

  private fail(errorText: string): void {
    this.update({ errorText });
    this.cancelOrHangup(errorText);
  }

  /** The local end of the call, in one go. The user is told why, unless that is empty: they wished it themselves. */
  private end(statusText: string, reason = statusText): void {
    const { phase, callId } = this.state;
    if (phase === 'ended') return;
    for (const timer of [this.ringTimer, this.connectingTimer, this.durationTimer]) timer.cancel();
    this.lastCallId = callId;
    const { media, page } = this;
    this.media = undefined;
    this.page = undefined;
    this.stopRinging();
    this.update({ phase: 'ended', statusText, localStream: null, remoteStream: null });
    media?.close();
    page?.close();
    if (reason) this.parts.tell(reason);
    this.endedTimer.start(endedMs, () => this.update(noCall));
  }

  private stopRinging(): void {
    this.parts.ringer.stop();
    void this.parts.notifier.cancel();
  }

  private openCallPage(): void {
    const page = this.parts.openPage();
    this.page = page;
    void page.left.then(() => {
      if (this.page !== page) return;
      this.page = undefined;
      this.cancelOrHangup();
    });
  }

  private async waitLinkUp(): Promise<boolean> {
    const { clock, im } = this.parts;
    const endMs = clock.now() + linkLimitMs;
    if (!im.isUp && !im.state.connecting) im.reconnectNow();
    while (!im.isUp && clock.now() < endMs) await sleep(clock, 250);
    return im.isUp;
  }

  private matchesCallId(callId: unknown): boolean {
    return this.isLive && textOf(callId).trim() === this.state.callId;
  }
}
