import { type Clock, debugLog, withTimeLimit } from '@/base';

const openLimitMs = 15_000;

/** The microphone and, on a video call, the camera of one call. Whatever opens after `close` goes off at once. */
export class LocalMedia {
  private opening: Promise<MediaStream> | undefined;
  private stream: MediaStream | undefined;
  private isClosed = false;
  private isMuted = false;
  private isCameraOff = false;
  private facing: 'user' | 'environment' = 'user';
  private isSwitching = false;

  constructor(
    private readonly clock: Clock,
    private readonly constraints: MediaStreamConstraints,
    private readonly onOpen: (stream: MediaStream) => void,
  ) {}

  /** Opens once, however many ask. */
  ensureLocalStream(): Promise<MediaStream> {
    this.opening ??= this.openLocalStream().catch((error) => {
      this.opening = undefined;
      throw error;
    });
    return this.opening;
  }

  setMuted(isMuted: boolean): void {
    this.isMuted = isMuted;
    this.applySwitches();
  }

  setCameraOff(isOff: boolean): void {
    this.isCameraOff = isOff;
    this.applySwitches();
  }

  /** Most phones open one camera at a time, so the old one goes off first; when the other won't come, it returns. */
  async switchCamera(replace: (track: MediaStreamTrack) => Promise<void>): Promise<void> {
    const { stream } = this;
    const [old] = stream?.getVideoTracks() ?? [];
    if (!stream || !old || this.isSwitching) return;
    this.isSwitching = true;
    try {
      old.stop();
      const other = this.facing === 'user' ? 'environment' : 'user';
      const track = await this.openCamera(other).catch((error) => {
        debugLog('[call]', 'switchCamera:', error);
        return this.openCamera(this.facing);
      });
      if (this.isClosed) return track.stop();
      stream.removeTrack(old);
      stream.addTrack(track);
      this.applySwitches();
      await replace(track);
    } catch (error) {
      debugLog('[call]', 'switchCamera:', error);
    } finally {
      this.isSwitching = false;
    }
  }

  close(): void {
    this.isClosed = true;
    if (this.stream) turnOff(this.stream);
  }

  private async openLocalStream(): Promise<MediaStream> {
    let isLate = false;
    const asked = navigator.mediaDevices.getUserMedia(this.constraints);
    asked.then(
      (stream) => {
        if (isLate || this.isClosed) turnOff(stream);
      },
      () => {},
    );
    const stream = await withTimeLimit(this.clock, openLimitMs, asked, undefined);
    isLate = !stream;
    if (!stream || this.isClosed) throw new Error(stream ? 'the call is over' : 'local stream missing');
    this.stream = stream;
    this.applySwitches();
    this.onOpen(stream);
    return stream;
  }

  private async openCamera(facing: 'user' | 'environment'): Promise<MediaStreamTrack> {
    const video = { ...(this.constraints.video as MediaTrackConstraints), facingMode: facing };
    const stream = await navigator.mediaDevices.getUserMedia({ video });
    this.facing = facing;
    return stream.getVideoTracks()[0]!;
  }

  private applySwitches(): void {
    for (const track of this.stream?.getAudioTracks() ?? []) track.enabled = !this.isMuted;
    for (const track of this.stream?.getVideoTracks() ?? []) track.enabled = !this.isCameraOff;
  }
}

function turnOff(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
