import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { clamp } from '@/base';
import css from './CallPage.module.css';
import { VideoOffIcon } from './icons';

/** Binds a stream to an element that plays it. */
function usePlayer<Player extends HTMLMediaElement>(stream: MediaStream | null) {
  const player = useRef<Player>(null);
  useEffect(() => {
    if (player.current) player.current.srcObject = stream;
  }, [stream]);
  return player;
}

interface VideoViewProps {
  stream: MediaStream;
  isMirrored: boolean;
  className?: string;
}

/** The picture alone: the sound has a player of its own, so it goes on while pictures change places. */
export function VideoView({ stream, isMirrored, className }: VideoViewProps) {
  const player = usePlayer<HTMLVideoElement>(stream);
  return <video ref={player} className={className} data-mirrored={isMirrored} autoPlay playsInline muted />;
}

export function RemoteSound({ stream }: { stream: MediaStream | null }) {
  const player = usePlayer<HTMLAudioElement>(stream);
  // biome-ignore lint/a11y/useMediaCaption: people who talk have no captions.
  return <audio ref={player} autoPlay />;
}

const tapSlopPx = 6;

interface SmallViewProps {
  stream: MediaStream;
  isOwn: boolean;
  isOff: boolean;
  onTap: () => void;
}

/** The other picture, in a window that moves about above the controls. */
export function SmallView({ stream, isOwn, isOff, onTap }: SmallViewProps) {
  const [place, setPlace] = useState({ x: 0, y: 4 });
  const drag = useRef({ x: 0, y: 0, place, isMoving: false });

  const onPointerDown = (event: PointerEvent) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { x: event.clientX, y: event.clientY, place, isMoving: false };
  };
  const onPointerMove = (event: PointerEvent<HTMLElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const { x, y, place: from, isMoving } = drag.current;
    const [byX, byY] = [event.clientX - x, event.clientY - y];
    if (!isMoving && Math.hypot(byX, byY) < tapSlopPx) return;
    drag.current.isMoving = true;
    const { offsetWidth, offsetHeight, parentElement: room } = event.currentTarget;
    const within = (value: number, most: number) => clamp(value, 0, Math.max(0, most));
    setPlace({
      x: within(from.x + byX, room!.clientWidth - offsetWidth),
      y: within(from.y + byY, room!.clientHeight - offsetHeight),
    });
  };
  return (
    <div className={css.room}>
      <button
        type="button"
        className={css.small}
        aria-label="切换画面"
        style={{ transform: `translate(${place.x}px, ${place.y}px)` }}
        onPointerDown={onPointerDown}
        onPointerMove={onPointerMove}
        onClick={() => !drag.current.isMoving && onTap()}
      >
        {isOff ? <VideoOffIcon size={28} /> : <VideoView stream={stream} isMirrored={isOwn} />}
      </button>
    </div>
  );
}
