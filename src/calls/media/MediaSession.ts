import { type Clock, debugLog, Timer } from '@/base';
import type { CallMedia, CallMediaEvents, Signal } from '../CallMedia';
import { LocalMedia } from './LocalMedia';
import type { NetworkPaths } from './NetworkPaths';
import { adapt, initialVideoBitrate, readQuality } from './quality';
import type { WebrtcConfig } from './WebrtcConfig';

interface MediaSessionParts {
  clock: Clock;
  config: WebrtcConfig;
  paths: NetworkPaths;
}

type Description = Extract<Signal, { sdp: string }>;

const offerWaitMs = 18_000;
const offerRetryMs = 4_000;
const unstableMs = 800;
const restartLimitMs = 18_000;
const sampleMs = 4_000;
const audioBitrate = 40_000;

/**
 * Sound and picture of one call. The device that answered the call offers, the caller's device answers. A path that
 * breaks is found anew by a restart: an offer that either side may make.
 */
export class MediaSession implements CallMedia {
  private readonly local: LocalMedia;
  private setup: Promise<RTCPeerConnection> | undefined;
  private peer: RTCPeerConnection | undefined;
  private isClosed = false;
  private hasOffered = false;
  private hasConnected = false;
  /** Offers and answers are made and taken one after another: a connection is in one round at a time. */
  private signalChain: Promise<unknown>;
  /** Candidates that came before the description they belong to. */
  private pendingIce: RTCIceCandidateInit[] = [];
  private isRestartOffer = false;
  private localSdpSet = false;
  private remoteSdpSet = false;
  /** Offer and answer of the present round are exchanged. */
  private answerDone = false;
  private iceRestarting = false;
  /** Restarts since the path last held. */
  private iceRestartCount = 0;
  private videoBitrate = initialVideoBitrate;
  private stopWatching = () => {};
  private readonly offerWaitTimer: Timer;
  private readonly offerRetryTimer: Timer;
  private readonly iceDisconnectTimer: Timer;
  private readonly iceRestartGuard: Timer;
  private readonly statsTimer: Timer;

  constructor(
    private readonly call: { isVideo: boolean; isOfferer: boolean },
    private readonly events: CallMediaEvents,
    private readonly parts: MediaSessionParts,
  ) {
    const { clock, config } = parts;
    this.offerWaitTimer = new Timer(clock);
    this.offerRetryTimer = new Timer(clock);
    this.iceDisconnectTimer = new Timer(clock);
    this.iceRestartGuard = new Timer(clock);
    this.statsTimer = new Timer(clock);
    this.local = new LocalMedia(clock, config.mediaConstraints(call.isVideo), (local) =>
      events.streamsChanged({ local }),
    );
    this.signalChain = config.ensureIceServers();
  }

  preview(): void {
    this.local.ensureLocalStream().catch((error) => debugLog('[call]', 'ensureLocalCameraPreview:', error));
  }

  startOffer(): void {
    if (this.hasOffered) return;
    this.hasOffered = true;
    this.startOfferWaitTimeout();
    this.enqueue(() => this.offer(), '无法打开摄像头/麦克风');
  }

  awaitOffer(): void {
    if (!this.remoteSdpSet) this.startOfferWaitTimeout();
  }

  resendOffer(): void {
    const sdp = this.peer?.signalingState === 'have-local-offer' && this.peer.localDescription?.sdp;
    if (!sdp) return;
    debugLog('[call]', 'resend offer');
    this.events.send({ type: 'offer', sdp, isRestart: this.isRestartOffer });
    this.startOfferRetryTimer();
  }

  receive(signal: Signal): void {
    this.enqueue(() => this.onSignal(signal), '信令交换失败');
  }

  setMuted(isMuted: boolean): void {
    this.local.setMuted(isMuted);
  }

  setCameraOff(isOff: boolean): void {
    this.local.setCameraOff(isOff);
  }

  switchCamera(): Promise<void> {
    return this.local.switchCamera(async (track) => {
      const sender = this.peer?.getSenders().find((candidate) => candidate.track?.kind === 'video');
      await sender?.replaceTrack(track);
    });
  }

  close(): void {
    this.isClosed = true;
    for (const timer of [
      this.offerWaitTimer,
      this.offerRetryTimer,
      this.iceDisconnectTimer,
      this.iceRestartGuard,
      this.statsTimer,
    ])
      timer.cancel();
    this.stopWatching();
    this.local.close();
    this.peer?.close();
  }

  // Finding each other

  /** `failure` ends a call that doesn't stand yet. */
  private enqueue(task: () => Promise<void>, failure: string): void {
    this.signalChain = this.signalChain
      .then(() => (this.isClosed ? undefined : task()))
      .catch((error) => {
        if (this.isClosed) return;
        debugLog('[call]', 'signal chain:', error);
        if (!this.hasConnected) this.fail(failure);
      });
  }

  /** One connection for the whole call. Who waits for it when it can't be had need not tell the user again. */
  private setupPeer(): Promise<RTCPeerConnection> {
    this.setup ??= this.openPeer().catch((error) => {
      debugLog('[call]', 'setupPeer failed:', error);
      this.fail('无法打开摄像头/麦克风');
      throw error;
    });
    return this.setup;
  }

  private async openPeer(): Promise<RTCPeerConnection> {
    const stream = await this.local.ensureLocalStream();
    if (this.isClosed) throw new Error('the call is over');
    const peer = new RTCPeerConnection(this.parts.config.peerConnection());
    this.peer = peer;
    this.listenTo(peer);
    for (const track of stream.getTracks()) peer.addTrack(track, stream);
    await this.applySenderBitrates();
    return peer;
  }

  private async offer(): Promise<void> {
    await this.sendOffer(await this.setupPeer(), false);
  }

  private async sendOffer(peer: RTCPeerConnection, isRestart: boolean): Promise<void> {
    const { sdp = '' } = await peer.createOffer({ iceRestart: isRestart });
    await peer.setLocalDescription({ type: 'offer', sdp });
    if (this.isClosed) return;
    this.localSdpSet = true;
    this.answerDone = false;
    this.remoteSdpSet = false;
    this.isRestartOffer = isRestart;
    this.events.send({ type: 'offer', sdp, isRestart });
    this.startOfferRetryTimer();
  }

  private async onSignal(signal: Signal): Promise<void> {
    if ('sdp' in signal) {
      return signal.type === 'offer' ? this.handleRemoteOffer(signal) : this.applyAnswer(signal);
    }
    const { candidate, sdpMid, sdpMLineIndex } = signal;
    this.pendingIce.push({ candidate, sdpMid, sdpMLineIndex });
    if (this.remoteSdpSet) await this.flushIce();
  }

  private async handleRemoteOffer({ sdp, isRestart }: Description): Promise<void> {
    if (!isRestart && this.remoteSdpSet && this.answerDone && !this.iceRestarting) {
      debugLog('[call]', 'ignore late offer');
      const answered = this.peer?.localDescription;
      // It is repeated because the answer was lost.
      if (!this.hasConnected && answered?.type === 'answer') {
        this.events.send({ type: 'answer', sdp: answered.sdp, isRestart: false });
      }
      return;
    }
    this.offerWaitTimer.cancel();
    const peer = await this.setupPeer().catch(() => undefined);
    if (!peer || this.isClosed) return;
    // Both sides have begun a restart: the offer of the side that answered the call holds. Taking it drops the own one.
    if (peer.signalingState === 'have-local-offer' && this.call.isOfferer) return;
    debugLog('[call]', `handle offer iceRestart=${isRestart}`);
    try {
      await peer.setRemoteDescription({ type: 'offer', sdp });
    } catch (error) {
      if (!isRestart) throw error;
      debugLog('[call]', 'setRemoteDescription offer:', error);
      this.iceRestarting = false;
      return;
    }
    this.remoteSdpSet = true;
    await this.flushIce();
    const answer = await peer.createAnswer();
    await peer.setLocalDescription(answer);
    if (this.isClosed) return;
    this.localSdpSet = true;
    this.answerDone = true;
    this.events.send({ type: 'answer', sdp: answer.sdp ?? '', isRestart });
    if (!isRestart) return;
    this.events.linkChanged('正在重连…', true);
    this.finishRestart(peer);
  }

  private async applyAnswer(answer: Description): Promise<void> {
    const { peer } = this;
    if (!peer) return;
    if (this.answerDone && !answer.isRestart && !this.iceRestarting) return;
    try {
      await peer.setRemoteDescription({ type: 'answer', sdp: answer.sdp });
    } catch (error) {
      debugLog('[call]', 'setRemoteDescription answer:', error);
      return;
    }
    this.remoteSdpSet = true;
    this.answerDone = true;
    this.offerRetryTimer.cancel();
    await this.flushIce();
    if (this.iceRestarting) this.finishRestart(peer);
  }

  /** A candidate that fails is one way less, and no more. */
  private async flushIce(): Promise<void> {
    for (let next = this.pendingIce.shift(); next; next = this.pendingIce.shift()) {
      await this.peer?.addIceCandidate(next).catch((error) => debugLog('[call]', 'ice candidate:', error));
    }
  }

  private startOfferWaitTimeout(): void {
    this.offerWaitTimer.start(offerWaitMs, () => {
      if (this.hasConnected || this.remoteSdpSet) return;
      if (!this.call.isOfferer) this.fail('未收到对方媒体连接，请重试');
      else this.fail(this.localSdpSet ? '对方未能应答，请重试' : '无法启动通话，请检查麦克风权限');
    });
  }

  /** The link to the service may take an offer or its answer along when it breaks, most of all in a restart. */
  private startOfferRetryTimer(): void {
    this.offerRetryTimer.start(offerRetryMs, () => this.resendOffer());
  }

  // While it lasts

  private listenTo(peer: RTCPeerConnection): void {
    const whileOpen =
      <E>(handle: (event: E) => void) =>
      (event: E) => {
        if (!this.isClosed) handle(event);
      };
    peer.onicecandidate = whileOpen(({ candidate }) => {
      if (!candidate?.candidate) return;
      const { sdpMid, sdpMLineIndex } = candidate;
      this.events.send({ type: 'ice', candidate: candidate.candidate, sdpMid, sdpMLineIndex });
    });
    peer.ontrack = whileOpen(({ streams, track }) =>
      this.events.streamsChanged({ remote: streams[0] ?? new MediaStream([track]) }),
    );
    peer.onconnectionstatechange = whileOpen(() => {
      const { connectionState: state } = peer;
      debugLog('[call]', `pc state=${state}`);
      if (state === 'connected') this.onConnected();
      if (state === 'failed') this.tryIceRestart('连接失败');
    });
    peer.oniceconnectionstatechange = whileOpen(() => this.onIceState(peer.iceConnectionState));
  }

  private onIceState(state: RTCIceConnectionState): void {
    debugLog('[call]', `ice state=${state}`);
    if (state === 'completed' || state === 'connected') this.onConnected();
    if (state === 'failed') this.tryIceRestart('ICE失败');
    if (state === 'checking' && (this.iceRestarting || !this.hasConnected)) {
      this.events.linkChanged(this.iceRestarting ? '正在重连…' : '正在连接…', this.iceRestarting);
    }
    if (state === 'disconnected') {
      this.events.linkChanged('网络不稳定…', this.iceRestarting);
      this.iceDisconnectTimer.start(unstableMs, () => this.tryIceRestart('ICE断开'));
    }
  }

  private onConnected(): void {
    // The old path may hold again while a restart is still unanswered: its offer goes on until both sides agree.
    for (const timer of [this.offerWaitTimer, this.iceDisconnectTimer, this.iceRestartGuard]) timer.cancel();
    this.iceRestarting = false;
    this.iceRestartCount = 0;
    const isFirst = !this.hasConnected;
    this.hasConnected = true;
    this.events.connected();
    if (!isFirst) return;
    if (this.call.isVideo) this.statsTimer.repeat(sampleMs, () => void this.sampleStatsAndAdapt());
    this.stopWatching = this.parts.paths.watch(() => {
      debugLog('[call]', 'network path changed → ice restart');
      this.tryIceRestart('网络切换');
    });
  }

  private tryIceRestart(reason: string): void {
    const { peer } = this;
    if (!peer || this.isClosed || this.iceRestarting) return;
    if (this.iceRestartCount === 2) return this.fail('网络中断');
    this.iceRestarting = true;
    this.iceRestartCount++;
    this.events.linkChanged('正在重连…', true);
    this.iceDisconnectTimer.cancel();
    this.iceRestartGuard.start(restartLimitMs, () => {
      if (this.iceRestarting && this.hasConnected) this.fail('网络中断');
    });
    this.enqueue(async () => {
      // The other side's restart may have been quicker.
      if (!this.iceRestarting) return;
      try {
        await this.sendOffer(peer, true);
        debugLog('[call]', `ice restart offer (${reason}) attempt=${this.iceRestartCount}`);
      } catch (error) {
        debugLog('[call]', 'ice restart failed:', error);
        this.iceRestarting = false;
        if (this.iceRestartCount > 1) this.fail('无法恢复通话连接');
      }
    }, '无法恢复通话连接');
  }

  /** A restart over a path that still works changes no state, so no event tells that it is done. */
  private finishRestart(peer: RTCPeerConnection): void {
    if (!this.isClosed && peer.connectionState === 'connected') this.onConnected();
  }

  private async sampleStatsAndAdapt(): Promise<void> {
    const { peer } = this;
    if (!peer || this.iceRestarting) return;
    try {
      const reports = await peer.getStats();
      if (this.isClosed || this.iceRestarting) return;
      const { bitrate, hint } = adapt(this.videoBitrate, readQuality(reports.values()));
      this.events.linkChanged(hint, false);
      if (bitrate === this.videoBitrate) return;
      this.videoBitrate = bitrate;
      await this.applySenderBitrates();
    } catch (error) {
      debugLog('[call]', 'stats:', error);
    }
  }

  private async applySenderBitrates(): Promise<void> {
    try {
      for (const sender of this.peer?.getSenders() ?? []) {
        if (!sender.track) continue;
        const parameters = sender.getParameters();
        const maxBitrate = sender.track.kind === 'audio' ? audioBitrate : this.videoBitrate;
        for (const encoding of parameters.encodings) encoding.maxBitrate = maxBitrate;
        await sender.setParameters(parameters);
      }
    } catch (error) {
      debugLog('[call]', 'set bitrate:', error);
    }
  }

  private fail(reason: string): void {
    if (!this.isClosed) this.events.failed(reason);
  }
}
