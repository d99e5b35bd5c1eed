import { codeReader } from '@/codes';

/** A camera that looks for codes. */
export interface CodeCamera {
  /** Asks the user when need be. False when they refuse. Fails when the device has no camera to give. */
  start(): Promise<boolean>;
  stop(): void;
  /** False when this camera has no light. */
  setTorch(isOn: boolean): Promise<boolean>;
  /** The texts of the codes that it sees now. */
  read(): Promise<string[]>;
}

/** Small enough to be read several times a second, large enough for a code across the table. */
const size = { width: { ideal: 1280 }, height: { ideal: 720 } };

type TorchConstraint = MediaTrackConstraintSet & { torch: boolean };

export class BrowserCodeCamera implements CodeCamera {
  /** Shows what the camera sees. */
  readonly view = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  private stream?: MediaStream;
  private starts = 0;

  async start(): Promise<boolean> {
    this.stop();
    const start = this.starts;
    // Pages served without encryption have no cameras at all.
    if (!navigator.mediaDevices) return false;
    let stream: MediaStream;
    try {
      const video = { ...size, facingMode: 'environment' };
      stream = await navigator.mediaDevices.getUserMedia({ video });
    } catch (error) {
      const name = error instanceof DOMException ? error.name : '';
      if (name === 'NotAllowedError' || name === 'SecurityError') return false;
      throw name === 'NotFoundError' ? new Error('未找到可用相机') : error;
    }
    if (start !== this.starts) {
      release(stream);
      return true;
    }
    this.stream = stream;
    this.view.srcObject = stream;
    // It stops waiting when the camera is stopped before its first picture.
    await this.view.play().catch(() => {});
    return true;
  }

  /** The last picture stays in the view. */
  stop(): void {
    this.starts++;
    this.view.pause();
    release(this.stream);
    this.stream = undefined;
  }

  async setTorch(isOn: boolean): Promise<boolean> {
    const torch: TorchConstraint = { torch: isOn };
    const [track] = this.stream?.getVideoTracks() ?? [];
    if (!track || !('torch' in (track.getCapabilities?.() ?? {}))) return false;
    return track.applyConstraints({ advanced: [torch] }).then(
      () => true,
      () => false,
    );
  }

  async read(): Promise<string[]> {
    if (!this.stream || this.view.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return [];
    const frame = await createImageBitmap(this.view);
    try {
      return await codeReader.read(frame);
    } finally {
      frame.close();
    }
  }
}

function release(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}
