import type { Camera, CameraInfo, OpenCamera, Recording } from './Camera';

/** Two cameras, of which the second one faces back. */
export class FakeCamera implements Camera {
  cameras: readonly CameraInfo[] = [
    { id: 'front', isBack: false },
    { id: 'back', isBack: true },
  ];
  allows = { camera: true, microphone: true };
  /** The ids of those that are open now. */
  readonly inUse: string[] = [];
  /** How many clips run. */
  recording = 0;
  /** Set to make recordings wait before they run. */
  startDelay: Promise<void> | undefined;

  async requestCamera(): Promise<boolean> {
    return this.allows.camera;
  }

  async requestMicrophone(): Promise<boolean> {
    return this.allows.microphone;
  }

  async list(): Promise<readonly CameraInfo[]> {
    return this.cameras;
  }

  async open(id: string): Promise<OpenCamera> {
    this.inUse.push(id);
    return {
      stream: undefined as never,
      takePicture: async () => new Blob(['photo'], { type: 'image/jpeg' }),
      startRecording: async (): Promise<Recording> => {
        await this.startDelay;
        this.recording++;
        return {
          stop: async () => {
            this.recording--;
            return new Blob(['clip'], { type: 'video/webm' });
          },
        };
      },
      release: () => void this.inUse.splice(this.inUse.indexOf(id), 1),
    };
  }
}
