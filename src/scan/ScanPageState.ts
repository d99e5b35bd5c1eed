import { type Clock, debugLog, errorText, PageState, sleep } from '@/base';
import { deviceRefusal, type Lifecycle, type LocalFile, type Vibration } from '@/platform';
import type { CodeCamera } from './CodeCamera';
import type { QrAddFriendService } from './QrAddFriendService';

interface Parts {
  clock: Clock;
  camera: CodeCamera;
  lifecycle: Lifecycle;
  vibration: Vibration;
  codes: Pick<QrAddFriendService, 'openFromScan'>;
  /** Lets the user choose a picture; none when they leave without. */
  pickPicture(): Promise<LocalFile | undefined>;
  readPicture(picture: Blob): Promise<string[]>;
  toast(message: string): void;
  close(result?: 'my_qr'): void;
}

interface ScanState {
  /** A picture is being chosen or read. */
  isBusy: boolean;
  isTorchOn: boolean;
}

const pauseMs = 100;

/** Hands what the camera or a picture shows to whoever knows what it means. */
export class ScanPageState extends PageState<ScanState> {
  /** What a code from the camera stands for is being opened, or is open. */
  private isHandling = false;
  private stopWatching = (): void => {};

  constructor(private readonly parts: Parts) {
    super({ isBusy: false, isTorchOn: false });
  }

  override enter(): void {
    super.enter();
    // The camera's light is off while nobody sees the scanner.
    this.stopWatching = this.parts.lifecycle.onForegroundChange((isForeground) => {
      if (!isForeground) this.parts.camera.stop();
      else if (!this.isHandling) void this.ensureCamera();
    });
    void this.ensureCamera();
    void this.watch();
  }

  override leave(): void {
    super.leave();
    this.stopWatching();
    this.parts.camera.stop();
  }

  async pickAlbum(): Promise<void> {
    if (this.isTaken) return;
    const { pickPicture, readPicture, toast } = this.parts;
    this.update({ isBusy: true });
    try {
      const picture = await pickPicture();
      if (!picture || !this.isShown) return;
      const [text] = await readPicture(picture.blob);
      if (!this.isShown) return;
      if (!text) toast('未识别到二维码');
      else await this.handle(text);
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    } finally {
      this.update({ isBusy: false });
    }
  }

  async toggleTorch(): Promise<void> {
    if (this.isTaken) return;
    const isTorchOn = !this.state.isTorchOn;
    if (await this.parts.camera.setTorch(isTorchOn)) this.update({ isTorchOn });
    else this.parts.toast('当前相机不支持照明');
  }

  openMyQr(): void {
    if (!this.isTaken) this.parts.close('my_qr');
  }

  private get isTaken(): boolean {
    return this.isHandling || this.state.isBusy;
  }

  private async ensureCamera(): Promise<void> {
    const { camera, toast } = this.parts;
    try {
      const isAllowed = await camera.start();
      if (!this.isShown) return;
      if (!isAllowed) toast(deviceRefusal('需要相机权限才能扫一扫'));
      else if (this.state.isTorchOn) await camera.setTorch(true);
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    }
  }

  private async watch(): Promise<void> {
    const { clock, camera, toast } = this.parts;
    let hasTold = false;
    while (this.isShown) {
      if (!this.isTaken) {
        const texts = await camera.read().catch((error): string[] => {
          debugLog('[scan]', 'not read:', error);
          if (error.name === 'WorkerMissing' && !hasTold && this.isShown) {
            hasTold = true;
            toast(errorText(error));
          }
          return [];
        });
        if (texts[0]) await this.onDetect(texts[0]);
      }
      await sleep(clock, pauseMs);
    }
  }

  private async onDetect(text: string): Promise<void> {
    // An album may have been opened while the picture was read.
    if (this.isTaken || !this.isShown) return;
    this.isHandling = true;
    this.parts.vibration.vibrate(20);
    this.parts.camera.stop();
    try {
      await this.handle(text);
    } catch (error) {
      this.parts.toast(errorText(error));
    } finally {
      this.isHandling = false;
      if (this.isShown && this.parts.lifecycle.isForeground) await this.ensureCamera();
    }
  }

  private async handle(text: string): Promise<void> {
    if (!(await this.parts.codes.openFromScan(text))) return;
    // What the code has led to, such as a chat, may lie over the scanner and stays.
    this.isShown = false;
    this.parts.close();
  }
}
