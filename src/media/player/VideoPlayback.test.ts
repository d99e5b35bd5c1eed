/*
 * Drives VideoPlayback with a fake video element and a fake clock, so that events and the hiding
 * of the controls come exactly when a test says. Each playback test begins with a video that has
 * loaded and is playing.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import { SoundFocus } from '@/platform';
import { timeText, type VideoElement, VideoPlayback } from './VideoPlayback';

/** A `<video>` whose file is 100 s long. */
class FakeVideo extends EventTarget {
  src = '';
  currentTime = 0;
  duration = 100;
  paused = true;
  videoWidth = 0;
  videoHeight = 0;
  loads: string[] = [];
  /**
   * Keeps the src at the time of each load, which shows in what order addresses were set and
   * cleared.
   */
  load() {
    this.loads.push(this.src);
  }
  removeAttribute() {
    this.src = '';
  }
  async play() {
    this.paused = false;
    this.tell('play');
  }
  pause() {
    this.paused = true;
    this.tell('pause');
  }
  tell(event: string) {
    this.dispatchEvent(new Event(event));
  }
  /**
   * With isEnd the video stops without a pause event, so timeupdate alone has to reveal it.
   */
  goTo(second: number, isEnd = false) {
    this.currentTime = second;
    this.paused ||= isEnd;
    this.tell('timeupdate');
  }
}

let clock: FakeClock;
let video: FakeVideo;
let playback: VideoPlayback;
let focus: SoundFocus;

beforeEach(async () => {
  clock = new FakeClock();
  video = new FakeVideo();
  focus = new SoundFocus();
  playback = new VideoPlayback('https://service.test/a.mp4', clock, focus);
  playback.start(video as unknown as VideoElement);
  video.tell('loadedmetadata');
  // Lets the promise of play settle, after which the timer for hiding the controls is set.
  await clock.advance(0);
});

test('the controls go 3 s after the last touch, and come back at the end', async () => {
  expect(playback.state).toMatchObject({ ready: true, isPlaying: true, aspectRatio: 16 / 9 });
  await clock.advance(2900);
  // Sets the timer anew at 2900 ms: half of 100 s is 50, and the controls now last until 5900 ms.
  playback.seek(0.5);
  expect(video.currentTime).toBe(50);
  await clock.advance(2900);
  expect(playback.state.controlsVisible).toBe(true);
  await clock.advance(100);
  expect(playback.state.controlsVisible).toBe(false);

  // 0.3 s before the end, which is within the 0.4 s that count as the end; playing again therefore
  // starts from 0.
  video.goTo(99.7, true);
  expect(playback.state.controlsVisible).toBe(true);
  playback.togglePlay();
  expect(video.currentTime).toBe(0);
  playback.togglePlay();
  await clock.advance(10_000);
  expect(playback.state).toMatchObject({ isPlaying: false, controlsVisible: true });
});

test('a call silences the video, and one that has loaded meanwhile waits', () => {
  const end = focus.holdForCall();
  expect(playback.state).toMatchObject({ isPlaying: false, controlsVisible: true });
  // Loading goes on during the call, but play doesn't get the sound and leaves the video paused.
  playback.retry();
  video.tell('loadedmetadata');
  expect(video.paused).toBe(true);
  end();
  playback.togglePlay();
  expect(playback.state.isPlaying).toBe(true);
});

test('a video that does not load can be tried again', async () => {
  video.tell('error');
  expect(playback.state).toMatchObject({ ready: false, errorText: '视频加载失败，请检查网络后重试' });
  playback.retry();
  expect(playback.state.errorText).toBe('');
  // The failed one is let go first.
  expect(video.loads.slice(-2)).toEqual(['', 'https://service.test/a.mp4']);
  video.tell('loadedmetadata');
  expect(playback.state.ready).toBe(true);
});

// Fractions are cut off, not rounded: 3599.9 stays below the hour. 3723 is 3600 + 2 * 60 + 3.
test.each([
  [0, '00:00'],
  [65, '01:05'],
  [3599.9, '59:59'],
  [3723, '1:02:03'],
])('%d s read %s', (seconds, text) => {
  expect(timeText(seconds)).toBe(text);
});
