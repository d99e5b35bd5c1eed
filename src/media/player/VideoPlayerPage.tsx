/*
 * Shows one video, with its cover or a spinner until it is ready and a message with a retry button
 * when it fails. Player owns a VideoPlayback, starts it on the mounted element and closes it on
 * leaving; what is drawn follows its state, while buttons, slider and touches call back into it. A
 * tap on the picture toggles the controls, and a quick swipe down goes back.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { systemClock, useStore } from '@/base';
import { usePage } from '@/nav';
import { soundFocus } from '@/platform';
import {
  addressOf,
  blackenSystemBars,
  CloseIcon,
  InfoIcon,
  PauseIcon,
  PlayIcon,
  Spinner,
  VemoCachedNetImage,
} from '@/ui';
import { playedShare, timeText, VideoPlayback } from './VideoPlayback';
import css from './VideoPlayerPage.module.css';

interface VideoPlayerPageProps {
  url: string;
  cover: string;
  title?: string;
  /** Played in place of the address. */
  file?: Blob;
}

/**
 * With 16 ms between moves, 12 px make 0.75 and are fast enough, 8 px make 0.5 and are not.
 */
const flingPxPerMs = 0.6;

/** Plays one video, on black in both themes. */
export default function VideoPlayerPage({ url, cover, title = '', file }: VideoPlayerPageProps) {
  // The address is also Player's key, so another video gets a new Player and with it a new
  // playback.
  const address = file ? addressOf(file) : url;
  useEffect(blackenSystemBars, []);
  return (
    <div className={css.page} data-testid="video-player">
      {address && <Player key={address} url={address} cover={cover} title={title} />}
    </div>
  );
}

function Player({ url, cover, title }: { url: string; cover: string; title: string }) {
  const page = usePage();
  // The element stays in the page while loading and after an error, merely hidden, because the
  // playback needs it to load and to retry.
  const video = useRef<HTMLVideoElement>(null);
  const [playback] = useState(() => new VideoPlayback(url, systemClock, soundFocus));
  const { ready, errorText, controlsVisible, aspectRatio } = useStore(playback, (state) => state);

  useEffect(() => {
    playback.start(video.current!);
    return () => playback.close();
  }, [playback]);

  return (
    <>
      <div className={css.area} {...useFlingDown(page.back, () => playback.toggleControls())}>
        {/* biome-ignore lint/a11y/useMediaCaption: people send videos without captions. */}
        <video
          ref={video}
          className={css.video}
          style={{ aspectRatio, visibility: ready ? 'visible' : 'hidden' }}
          playsInline
          preload="auto"
        />
        {!ready && !errorText && (
          <>
            {cover && <VemoCachedNetImage url={cover} fit="contain" className={css.cover} />}
            {!cover && <Spinner size={36} color="#ffffffb3" />}
          </>
        )}
      </div>
      {errorText && (
        <div className={css.error} role="alert">
          <InfoIcon size={48} />
          <p>{errorText}</p>
          <button type="button" onClick={() => playback.retry()}>
            重试
          </button>
        </div>
      )}
      {ready && controlsVisible && <Controls playback={playback} />}
      <button type="button" aria-label="关闭" className={css.close} onClick={page.back}>
        <CloseIcon size={22} />
      </button>
      {title && (controlsVisible || errorText) && <h1 className={css.title}>{title}</h1>}
    </>
  );
}

function Controls({ playback }: { playback: VideoPlayback }) {
  const state = useStore(playback, (state) => state);
  const { isPlaying, positionSec, durationSec } = state;
  // The slider runs from 0 to 1 whatever the length, which is the share that seek expects: 25 of
  // 100 s give 0.25.
  const played = playedShare(state);
  return (
    <>
      <button
        type="button"
        aria-label={isPlaying ? '暂停' : '播放'}
        className={css.play}
        onClick={() => playback.togglePlay()}
      >
        {isPlaying ? <PauseIcon size={40} /> : <PlayIcon size={40} />}
      </button>
      <div className={css.panel}>
        <input
          type="range"
          aria-label="进度"
          aria-valuetext={timeText(positionSec)}
          min={0}
          max={1}
          step="any"
          value={played}
          style={{ '--played': `${played * 100}%` } as React.CSSProperties}
          onChange={({ currentTarget }) => playback.seek(Number(currentTarget.value))}
        />
        <div className={css.times}>
          <span>{timeText(positionSec)}</span>
          <span>{timeText(durationSec)}</span>
        </div>
      </div>
    </>
  );
}

/** A quick swipe downwards, or a tap. */
function useFlingDown(onFling: () => void, onTap: () => void) {
  // In a ref, since the values have to survive renders without causing any.
  const touch = useRef({ startX: 0, startY: 0, y: 0, atMs: 0, speed: 0 }).current;
  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (!event.isPrimary) return;
      // Moves and the release then arrive here even when the finger leaves the area.
      event.currentTarget.setPointerCapture(event.pointerId);
      const { clientX, clientY, timeStamp: atMs } = event;
      Object.assign(touch, { startX: clientX, startY: clientY, y: clientY, atMs, speed: 0 });
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const elapsed = event.timeStamp - touch.atMs;
      // buttons is 0 for a mouse that merely hovers. A move less than 8 ms after the last one
      // noted is skipped, and its distance goes into the next speed.
      if (!event.isPrimary || event.buttons === 0 || elapsed < 8) return;
      touch.speed = (event.clientY - touch.y) / elapsed;
      touch.y = event.clientY;
      touch.atMs = event.timeStamp;
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      if (!event.isPrimary) return;
      const across = Math.abs(event.clientX - touch.startX);
      const down = event.clientY - touch.startY;
      // Measured from start to release: 6 px across and 7 down are about 9.2 and still a tap.
      if (Math.hypot(across, down) < 10) return onTap();
      // A finger that rested for 80 ms or more before lifting is no fling, however fast it was
      // before.
      const isFlung = event.timeStamp - touch.atMs < 80 && touch.speed > flingPxPerMs;
      // An upward swipe has a negative down and a mostly sideways one a larger across, so neither
      // goes back.
      if (isFlung && down > across) onFling();
    },
  };
}
