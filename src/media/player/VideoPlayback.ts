/*
 * Wraps a video element in a store whose state the player page draws. start attaches the listeners
 * and sets the address; once the metadata is there the video is played, and the element's events
 * copy its position, length and pause into the state. Playing goes through the sound focus, and
 * the controls hide 3 s after playing begins or after the last touch, unless the video is paused.
 * close detaches and unloads the element, and retry is close followed by start on the same one.
 */
import { type Clock, clamp, minutesAndSeconds, Store } from '@/base';
import type { SoundFocus } from '@/platform';

/** What the player needs of a `<video>`. */
export type VideoElement = Pick<
  HTMLVideoElement,
  | 'addEventListener'
  | 'currentTime'
  | 'duration'
  | 'load'
  | 'pause'
  | 'paused'
  | 'play'
  | 'removeAttribute'
  | 'removeEventListener'
  | 'src'
  | 'videoHeight'
  | 'videoWidth'
>;

interface PlaybackState {
  ready: boolean;
  /** What went wrong; empty while all is well. */
  errorText: string;
  controlsVisible: boolean;
  isPlaying: boolean;
  positionSec: number;
  /** 0 while unknown. */
  durationSec: number;
  aspectRatio: number;
}

const hideMs = 3000;
/** So close to its end a video counts as seen. */
const endSec = 0.4;
const events = ['timeupdate', 'durationchange', 'play', 'pause', 'ended', 'seeked'] as const;

/** Plays one video once, and says when its controls are to be seen. */
export class VideoPlayback extends Store<PlaybackState> {
  private video?: VideoElement;
  private stopHiding = (): void => {};

  constructor(
    private readonly url: string,
    private readonly clock: Clock,
    private readonly focus: SoundFocus,
  ) {
    super({
      ready: false,
      errorText: '',
      controlsVisible: true,
      isPlaying: false,
      positionSec: 0,
      durationSec: 0,
      aspectRatio: 16 / 9,
    });
  }

  start(video: VideoElement): void {
    // Kept even if the address is refused below, so that retry still has an element.
    this.video = video;
    if (!/^(https?|blob):/i.test(this.url)) return this.fail('视频地址无效');
    for (const event of events) video.addEventListener(event, this.follow);
    video.addEventListener('loadedmetadata', this.onLoaded);
    video.addEventListener('error', this.onError);
    video.src = this.url;
    video.load();
  }

  close(): void {
    const { video } = this;
    this.stopHiding();
    this.video = undefined;
    if (!video) return;
    // Listeners go before pause and load, whose events would otherwise reach the state.
    for (const event of events) video.removeEventListener(event, this.follow);
    video.removeEventListener('loadedmetadata', this.onLoaded);
    video.removeEventListener('error', this.onError);
    video.pause();
    // Ends the download too.
    video.removeAttribute('src');
    video.load();
  }

  retry(): void {
    const { video } = this;
    if (!video) return;
    this.close();
    this.update({ ready: false, errorText: '', controlsVisible: true, positionSec: 0, durationSec: 0 });
    this.start(video);
  }

  toggleControls(): void {
    const controlsVisible = !this.state.controlsVisible;
    this.update({ controlsVisible });
    if (controlsVisible) this.scheduleHide();
  }

  togglePlay(): void {
    const { video } = this;
    if (!video || !this.state.ready) return;
    if (!video.paused) return this.pause();
    this.update({ controlsVisible: true });
    if (this.isAtEnd()) video.currentTime = 0;
    void this.play();
  }

  private pause(): void {
    this.video?.pause();
    this.stopHiding();
    this.update({ controlsVisible: true });
  }

  /** `share` is between 0 and 1. */
  seek(share: number): void {
    const { video } = this;
    const { durationSec } = this.state;
    if (!video || durationSec <= 0) return;
    // Rounded to whole milliseconds: half of 12.3456 s is 6.1728 s and becomes 6.173.
    video.currentTime = Math.round(durationSec * 1000 * share) / 1000;
    this.update({ controlsVisible: true, positionSec: video.currentTime });
    this.scheduleHide();
  }

  private readonly onLoaded = (): void => {
    const { videoWidth, videoHeight } = this.video!;
    // Without a size, as in a file with sound alone, 16:9 stays.
    const aspectRatio = videoWidth > 0 && videoHeight > 0 ? videoWidth / videoHeight : 16 / 9;
    this.update({ ready: true, aspectRatio });
    // Brings in the length at once; while that is 0, seek does nothing.
    this.follow();
    void this.play();
  };

  private readonly onError = (): void => this.fail('视频加载失败，请检查网络后重试');

  private readonly follow = (): void => {
    const { video } = this;
    if (!video) return;
    // NaN before the metadata and Infinity for endless streams; both become 0.
    const { duration } = video;
    this.update({
      isPlaying: !video.paused,
      positionSec: video.currentTime,
      durationSec: Number.isFinite(duration) ? duration : 0,
    });
    // isAtEnd reads the state, so the update above has to come first.
    if (video.paused && this.isAtEnd()) this.update({ controlsVisible: true });
  };

  private async play(): Promise<void> {
    const { video } = this;
    // The function passed in stops this video when the sound goes elsewhere, such as to a call.
    // When take refuses, play is not called.
    if (!this.focus.take(() => this.pause())) return;
    try {
      await video?.play();
    } catch {
      // Some browsers want a tap on the page itself first: the button for it is there.
    }
    // close may have run during the wait; the video then no longer matches and no timer is set.
    if (video === this.video) this.scheduleHide();
  }

  private scheduleHide(): void {
    this.stopHiding();
    if (!this.video || this.video.paused) return;
    this.stopHiding = this.clock.after(hideMs, () => {
      // Asked again, since the video can have stopped while the timer ran.
      if (this.video && !this.video.paused) this.update({ controlsVisible: false });
    });
  }

  private isAtEnd(): boolean {
    const { positionSec, durationSec } = this.state;
    // An unknown length must not count, though 0 - 0 is within the limit. At 99.7 of 100 s the
    // rest is 0.3, so that is the end.
    return durationSec > 0 && durationSec - positionSec <= endSec;
  }

  private fail(errorText: string): void {
    this.stopHiding();
    // While ready is false togglePlay does nothing, until a retry has loaded.
    this.update({ ready: false, errorText });
  }
}

/** How much of the video was played, between 0 and 1. */
export function playedShare({ positionSec, durationSec }: PlaybackState): number {
  return durationSec > 0 ? clamp(positionSec / durationSec, 0, 1) : 0;
}

/** As in "01:05" or "1:02:03". */
export function timeText(seconds: number): string {
  const whole = Math.floor(seconds);
  const hours = Math.floor(whole / 3600);
  return hours > 0 ? `${hours}:${minutesAndSeconds(whole % 3600)}` : minutesAndSeconds(whole);
}
