/*
 * Runs a camera as a state that a page can watch: boot asks for permissions, lists the cameras and
 * opens one, and a finished shot waits in pending until retake clears it. A photo or recording
 * starts only while a camera is open and no other shot is under way or pending. Opening takes time
 * and can be overtaken, so release moves the counter openings on, and an opening that comes back
 * with an old number gives its camera up. The camera is also let go while the app is in the
 * background or the page is covered.
 */
import { type Clock, errorText, Store } from '@/base';
import { deviceRefusal, type Lifecycle, localFile } from '@/platform';
import type { Camera, CameraInfo, OpenCamera, Recording } from './Camera';
import type { ChatCameraCapture } from './openCamera';

interface CameraState {
  readonly cameras: readonly CameraInfo[];
  /**
   * Kept while no camera is open, so that retake and a return to the page open the same one again.
   */
  readonly index: number;
  /** The open camera, once it shows something. */
  readonly camera: OpenCamera | null;
  /** Stands in place of the picture. */
  readonly error: string;
  /** A photo is being taken, or a recording starts or ends. */
  readonly isBusy: boolean;
  readonly isRecording: boolean;
  /** The shutter is held for a video. */
  readonly isHolding: boolean;
  /** Waits for the user to send it or to try again. */
  readonly pending: ChatCameraCapture | null;
}

interface CameraParts {
  clock: Clock;
  camera: Camera;
  lifecycle: Pick<Lifecycle, 'isForeground' | 'onForegroundChange'>;
  /** In whole seconds; 0 when it can't be told. */
  lengthOf(clip: Blob): Promise<number>;
  toast(text: string): void;
}

const clipLimitMs = 15_000;
/**
 * Measured by the clock and not by the clip: 799 ms is dropped as too short, 800 ms is kept.
 */
const shortestMs = 800;

/** Takes photos and short videos with one camera at a time. */
export class CameraStore extends Store<CameraState> {
  private recording: Recording | null = null;
  private startedAt = 0;
  private cancelAutoStop = (): void => {};
  private readonly stopWatching: () => void;
  private isClosed = false;
  /**
   * The camera was given up on leaving and has to be opened on return.
   */
  private wasLeft = false;
  private isCovered = false;
  private openings = 0;

  constructor(private readonly parts: CameraParts) {
    super({
      cameras: [],
      index: 0,
      camera: null,
      error: '',
      isBusy: false,
      isRecording: false,
      isHolding: false,
      pending: null,
    });
    this.stopWatching = parts.lifecycle.onForegroundChange(() => this.followUser());
  }

  async boot(): Promise<void> {
    const { camera } = this.parts;
    try {
      // Without either permission no camera is opened, so that a refused microphone rules out
      // photos too.
      if (!(await camera.requestCamera())) return this.fail(deviceRefusal('需要相机权限才能拍摄'));
      if (!(await camera.requestMicrophone())) return this.fail('拍视频需要麦克风权限');
      const cameras = await camera.list();
      if (cameras.length === 0) return this.fail('未找到可用相机');
      this.update({ cameras });
      // findIndex gives -1 when none faces back, which Math.max turns into 0, the first camera.
      await this.open(
        Math.max(
          0,
          cameras.findIndex(({ isBack }) => isBack),
        ),
      );
    } catch (error) {
      const isMissing = error instanceof DOMException && error.name === 'NotFoundError';
      this.fail(isMissing ? '未找到可用相机' : `相机初始化失败：${errorText(error)}`);
    }
  }

  close(): void {
    this.isClosed = true;
    this.stopWatching();
    this.cancelAutoStop();
    void this.recording?.stop().catch(() => {});
    this.release();
  }

  /** What lies over the page, such as a call, may want the camera for itself. */
  setCovered(isCovered: boolean): void {
    this.isCovered = isCovered;
    this.followUser();
  }

  async switchCamera(): Promise<void> {
    const { cameras, index, isBusy, isRecording, pending } = this.state;
    if (!isBusy && !isRecording && !pending && cameras.length > 1)
      await this.open((index + 1) % cameras.length);
  }

  async takePhoto(): Promise<void> {
    const { camera } = this.state;
    if (!camera || !this.isIdle) return;
    this.update({ isBusy: true });
    try {
      const photo = await camera.takePicture();
      if (photo.size === 0) this.tell('保存照片失败，请重试');
      else this.confirm(photo, false, 0);
    } catch (error) {
      this.tell(`拍照失败：${errorText(error)}`);
    }
    this.update({ isBusy: false });
  }

  async startVideo(): Promise<void> {
    const { camera } = this.state;
    if (!camera || !this.isIdle) return;
    // isBusy keeps isIdle false while the recording starts, and isHolding is what stopVideo clears
    // when the finger leaves meanwhile.
    this.update({ isHolding: true, isBusy: true });
    let recording: Recording;
    try {
      recording = await camera.startRecording();
    } catch (error) {
      this.update({ isHolding: false, isBusy: false });
      return this.tell(`无法开始录像：${errorText(error)}`);
    }
    // The finger, or the user, may have left before the recording ran.
    if (!this.state.isHolding || this.isClosed || this.state.camera !== camera) {
      await recording.stop().catch(() => {});
      this.update({ isHolding: false, isBusy: false });
      if (this.state.camera === camera) this.tell('录制时间太短');
      return;
    }
    this.recording = recording;
    this.startedAt = this.parts.clock.now();
    this.cancelAutoStop = this.parts.clock.after(clipLimitMs, () => void this.stopVideo());
    this.update({ isRecording: true, isBusy: false });
  }

  async stopVideo({ isDiscarded = false } = {}): Promise<void> {
    this.update({ isHolding: false });
    const { recording } = this;
    if (!recording) return;
    // Cleared before the wait, so that a second call, such as the finger leaving after the
    // automatic stop, returns above.
    this.recording = null;
    this.cancelAutoStop();
    this.update({ isRecording: false, isBusy: true });
    // Taken before the wait for stop, which would otherwise count as recorded time.
    const elapsedMs = this.parts.clock.now() - this.startedAt;
    try {
      const clip = await recording.stop();
      if (isDiscarded) {
        // Nobody waits for it.
      } else if (elapsedMs < shortestMs) this.tell('录制时间太短');
      else if (clip.size === 0) this.tell('保存视频失败，请重试');
      else {
        const seconds = await this.parts.lengthOf(clip).catch(() => 0);
        // A length of 0 or a failed reading falls back to the clock: 2600 ms count as 3 seconds,
        // and the result is at least 1.
        this.confirm(clip, true, seconds || Math.max(1, Math.round(elapsedMs / 1000)));
      }
    } catch (error) {
      this.tell(`结束录像失败：${errorText(error)}`);
    }
    this.update({ isBusy: false });
  }

  async retake(): Promise<void> {
    this.update({ pending: null });
    // A camera that stayed open is used again; one that was released while the shot was looked at
    // is opened anew.
    if (!this.state.camera) await this.open(this.state.index);
  }

  private get isIdle(): boolean {
    const { isBusy, isRecording, pending } = this.state;
    return !isBusy && !isRecording && !pending;
  }

  private async open(index: number): Promise<void> {
    const info = this.state.cameras[index];
    if (!info) return;
    this.release();
    // Read after release has moved it on. Say it is 4: a later opening makes it 5, and this one
    // then releases its camera, or keeps quiet about its failure.
    const opening = this.openings;
    this.update({ index, error: '' });
    try {
      const camera = await this.parts.camera.open(info.id);
      // Another camera was wanted meanwhile, or none.
      if (opening !== this.openings) camera.release();
      else this.update({ camera });
    } catch (error) {
      if (opening === this.openings) this.fail(`无法打开相机：${errorText(error)}`);
    }
  }

  private release(): void {
    // Counts even with no camera open, so that an opening under way becomes outdated.
    this.openings++;
    const { camera } = this.state;
    this.update({ camera: null });
    camera?.release();
  }

  private confirm(content: Blob, isVideo: boolean, seconds: number): void {
    const extension = isVideo ? (/^video\/(\w+)/.exec(content.type)?.[1] ?? 'mp4') : 'jpg';
    const file = localFile(content, `capture_${this.parts.clock.now()}.${extension}`);
    this.update({ pending: { file, isVideo, seconds }, isRecording: false, isHolding: false });
  }

  private followUser(): void {
    if (this.parts.lifecycle.isForeground && !this.isCovered) this.onReturn();
    else this.onLeave();
  }

  private onLeave(): void {
    const { camera, pending } = this.state;
    // A second reason to leave, such as going to the background while covered, finds no camera and
    // must not touch wasLeft.
    if (!camera) return;
    // Whoever looks at a picture needs no camera until they take another.
    this.wasLeft = !pending;
    // Runs up to the call of recording.stop before it yields, so that the recording is told to
    // stop before its camera is released.
    void this.stopVideo({ isDiscarded: true });
    this.release();
  }

  private onReturn(): void {
    if (!this.wasLeft) return;
    this.wasLeft = false;
    void this.open(this.state.index);
  }

  private fail(error: string): void {
    this.update({ error });
  }

  private tell(text: string): void {
    if (!this.isClosed) this.parts.toast(text);
  }
}
