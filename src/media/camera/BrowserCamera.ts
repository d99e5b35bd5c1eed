/*
 * Gives access to the cameras through `getUserMedia` and records clips with `MediaRecorder`. The
 * permission request leaves its stream in `granted`; `open` takes it over when the same camera is
 * wanted and stops it otherwise. From then on the opened camera owns the stream until `release`,
 * while each recording opens and stops a microphone stream of its own.
 */
import type { Camera, CameraInfo, OpenCamera, Recording } from './Camera';

/** In the order of preference: phones of every make play the first one. */
const clipTypes = [
  'video/mp4;codecs="avc1.42E01E,mp4a.40.2"',
  'video/mp4',
  'video/webm;codecs="vp8,opus"',
  'video/webm',
];
/**
 * Only wishes: a camera without this size gives the nearest it has instead of failing.
 */
const size = { width: { ideal: 1280 }, height: { ideal: 720 } };

export class BrowserCamera implements Camera {
  /** The stream that came with the permission. Opening the same camera again would take another second. */
  private granted: MediaStream | undefined;

  async requestCamera(): Promise<boolean> {
    // A repeated request would otherwise lose track of the former stream and leave its camera
    // running.
    this.dropGranted();
    // A bare `facingMode` is a preference too, so a device with only a front camera still gets a
    // stream.
    const video = { ...size, facingMode: 'environment' };
    this.granted = await allowed(() => navigator.mediaDevices.getUserMedia({ video }));
    return this.granted !== undefined;
  }

  async requestMicrophone(): Promise<boolean> {
    try {
      const sound = await allowed(() => navigator.mediaDevices.getUserMedia({ audio: true }));
      // The stream served only to ask for permission. After a refusal the camera is let go as
      // well.
      stop(sound);
      if (!sound) this.dropGranted();
      return sound !== undefined;
    } catch {
      // A device without a microphone takes silent videos.
      return true;
    }
  }

  async list(): Promise<readonly CameraInfo[]> {
    const devices = await navigator.mediaDevices.enumerateDevices();
    // The granted stream can tell which device faces away even when its label doesn't.
    const back = this.granted?.getVideoTracks()[0]?.getSettings();
    return devices
      .filter(({ kind }) => kind === 'videoinput')
      .map(({ deviceId: id, label }) => ({
        id,
        isBack:
          /back|rear|environment|后置/i.test(label) ||
          (back?.deviceId === id && back.facingMode === 'environment'),
      }));
  }

  async open(id: string): Promise<OpenCamera> {
    const { granted } = this;
    // Cleared first, so the stream has a single owner and a later request can't stop a camera in
    // use.
    this.granted = undefined;
    if (granted?.getVideoTracks()[0]?.getSettings().deviceId === id) return new BrowserOpenCamera(granted);
    // Stopped before the other camera is asked for, so the two are never open together.
    stop(granted);
    const video = { ...size, deviceId: { exact: id } };
    return new BrowserOpenCamera(await navigator.mediaDevices.getUserMedia({ video }));
  }

  private dropGranted(): void {
    stop(this.granted);
    this.granted = undefined;
  }
}

class BrowserOpenCamera implements OpenCamera {
  constructor(readonly stream: MediaStream) {}

  async takePicture(): Promise<Blob> {
    const video = document.createElement('video');
    // Muted and inline, since browsers may refuse to play a video otherwise.
    Object.assign(video, { muted: true, playsInline: true, srcObject: this.stream });
    try {
      await video.play();
      const canvas = document.createElement('canvas');
      // The real size of the frames is known only once the video plays, and may differ from the
      // one wished for.
      canvas.width = video.videoWidth;
      canvas.height = video.videoHeight;
      canvas.getContext('2d')!.drawImage(video, 0, 0);
      return await new Promise((resolve) =>
        canvas.toBlob((blob) => resolve(blob ?? new Blob()), 'image/jpeg', 0.92),
      );
    } finally {
      // Detaches the element but leaves the tracks running, as the stream is still needed.
      video.srcObject = null;
    }
  }

  async startRecording(): Promise<Recording> {
    // The microphone is open only while it is needed, so that music goes on playing and no light shows.
    const sound = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => undefined);
    // Without a microphone the clip has only the picture track.
    const tracks = [...this.stream.getVideoTracks(), ...(sound?.getAudioTracks() ?? [])];
    // When none is supported this is undefined, and the browser picks its own format.
    const mimeType = clipTypes.find((type) => MediaRecorder.isTypeSupported(type));
    try {
      const recorder = new MediaRecorder(new MediaStream(tracks), {
        mimeType,
        videoBitsPerSecond: 2_500_000,
      });
      const pieces: Blob[] = [];
      recorder.ondataavailable = ({ data }) => pieces.push(data);
      // Listens before the start, so an end that comes without a call of `stop` is noticed as
      // well.
      const ended = new Promise<void>((resolve) => {
        recorder.onstop = () => resolve();
      });
      await new Promise((resolve, reject) => {
        recorder.onstart = resolve;
        recorder.onerror = reject;
        recorder.start();
      });
      return {
        async stop() {
          // A recorder that has already ended would throw on a second stop.
          if (recorder.state !== 'inactive') recorder.stop();
          // The last piece of data arrives before the stop event, so the clip is complete only
          // after this.
          await ended;
          stop(sound);
          // Keeps the bare type: `video/webm;codecs="vp8,opus"` becomes `video/webm`.
          return new Blob(pieces, { type: (recorder.mimeType || mimeType || '').split(';')[0] });
        },
      };
    } catch (error) {
      // Nobody gets a recording to stop in this case, so the microphone has to be closed here.
      stop(sound);
      throw error;
    }
  }

  release(): void {
    stop(this.stream);
  }
}

function stop(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/** The stream, or nothing when the user or the browser refuses it. */
async function allowed(ask: () => Promise<MediaStream>): Promise<MediaStream | undefined> {
  try {
    // The `await` is needed for a rejection to end up in the `catch` below.
    return await ask();
  } catch (error) {
    const name = error instanceof DOMException ? error.name : '';
    // Pages served without encryption have no cameras at all, which is a refusal, too.
    if (name === 'NotAllowedError' || name === 'SecurityError' || !navigator.mediaDevices) return undefined;
    // Anything but a refusal, such as a device that doesn't exist, is left to the caller.
    throw error;
  }
}
