import { debugLog } from '@/base';
import { type VideoReader, wholeSeconds } from '@/platform';

/** An address on the network, or the device's own content. */
type VideoSource = string | Blob;

const kept = 80;

/** What chats show of a video before it is played. Nothing here ever fails. */
export class VideoCover {
  private readonly covers = new Map<VideoSource, Blob>();
  private readonly seconds = new Map<VideoSource, number>();

  constructor(private readonly reader: VideoReader) {}

  /** A picture from the video's beginning, for a bubble. */
  async bytesFromVideo(source: VideoSource): Promise<Blob | undefined> {
    const video = trimmed(source);
    const known = this.covers.get(video);
    if (known || !video) return known;
    const frame = await this.frame(video, 360, 70);
    if (frame) remember(this.covers, video, frame);
    return frame;
  }

  /** The length in whole seconds, at least 1; 0 when it can't be told. */
  async durationSec(source: VideoSource): Promise<number> {
    const video = trimmed(source);
    const known = this.seconds.get(video);
    if (known || !video) return known ?? 0;
    try {
      const { durationMs } = await this.reader.read(video);
      if (durationMs <= 0) return 0;
      const seconds = wholeSeconds(durationMs);
      remember(this.seconds, video, seconds);
      return seconds;
    } catch (error) {
      debugLog('[video_cover]', 'durationSec failed:', error);
      return 0;
    }
  }

  private async frame(video: VideoSource, maxWidth: number, quality: number): Promise<Blob | undefined> {
    try {
      const { frame } = await this.reader.read(video, { maxWidth, quality });
      return frame?.size ? frame : undefined;
    } catch (error) {
      debugLog('[video_cover]', 'no frame:', error);
      return undefined;
    }
  }
}

const trimmed = (source: VideoSource) => (typeof source === 'string' ? source.trim() : source);

/** The first one in is the first one out. */
function remember<T>(memory: Map<VideoSource, T>, video: VideoSource, value: T): void {
  const [oldest] = memory.keys();
  if (memory.size > kept && oldest !== undefined) memory.delete(oldest);
  memory.set(video, value);
}
