import type { PixelSize } from './ImageCodec';

interface FrameOptions {
  maxWidth: number;
  /** 1 to 100, of a JPEG. */
  quality: number;
}

interface VideoFacts extends PixelSize {
  /** 0 when the video doesn't tell, as clips recorded by some browsers. */
  durationMs: number;
  /** Its beginning as a picture, when one was asked for. */
  frame?: Blob;
}

/** Learns what a video is like without playing it. */
export interface VideoReader {
  /** Takes the device's own content or an address. Fails when the browser can't read the video. */
  read(source: Blob | string, frame?: FrameOptions): Promise<VideoFacts>;
}

/** How chats tell the length of a video that isn't empty. */
export function wholeSeconds(ms: number): number {
  return Math.max(1, Math.round(ms / 1000));
}

const frameAtSec = 0.2;
const limitMs = 15_000;

export const videoReader: VideoReader = {
  async read(source, frame) {
    const video = document.createElement('video');
    const address = typeof source === 'string' ? source : URL.createObjectURL(source);
    try {
      Object.assign(video, { muted: true, playsInline: true, preload: frame ? 'auto' : 'metadata' });
      if (typeof source === 'string') video.crossOrigin = 'anonymous';
      video.src = address;
      await next(video, 'loadedmetadata');
      const { videoWidth: width, videoHeight: height, duration } = video;
      const facts = {
        width,
        height,
        durationMs: Number.isFinite(duration) ? Math.trunc(duration * 1000) : 0,
      };
      return frame ? { ...facts, frame: await beginningOf(video, frame) } : facts;
    } finally {
      // Without this a browser keeps the decoder, of which it has few.
      video.removeAttribute('src');
      video.load();
      if (typeof source !== 'string') URL.revokeObjectURL(address);
    }
  },
};

async function beginningOf(video: HTMLVideoElement, { maxWidth, quality }: FrameOptions): Promise<Blob> {
  // The very first frame is often black.
  const isShort = Number.isFinite(video.duration) && video.duration < frameAtSec * 2;
  const seeked = next(video, 'seeked');
  video.currentTime = isShort ? video.duration / 2 : frameAtSec;
  await seeked;
  const { videoWidth, videoHeight } = video;
  if (!videoWidth) throw new Error('the video has no picture');
  const scale = Math.min(1, maxWidth / videoWidth);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(videoWidth * scale);
  canvas.height = Math.max(1, Math.round(videoHeight * scale));
  canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
  return new Promise((resolve, reject) =>
    canvas.toBlob(
      (blob) => (blob ? resolve(blob) : reject(new Error('no picture could be made'))),
      'image/jpeg',
      quality / 100,
    ),
  );
}

function next(video: HTMLVideoElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('the video takes too long')), limitMs);
    const end = (finish: () => void) => () => {
      clearTimeout(timer);
      finish();
    };
    video.addEventListener(event, end(resolve), { once: true });
    video.addEventListener(
      'error',
      end(() => reject(new Error(video.error?.message || 'no readable video'))),
      {
        once: true,
      },
    );
  });
}
