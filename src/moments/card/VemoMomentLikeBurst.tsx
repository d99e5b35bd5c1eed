import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { vibration } from '@/platform';
import { HeartIcon } from '@/ui';
import { FullHeartIcon } from './icons';
import css from './VemoMomentLikeBurst.module.css';

const likeMs = 680;
const unlikeMs = 420;
const palette = ['#fa5151', '#ff8a80', '#ffab91', '#ffd54f', '#ff80ab'];

interface VemoMomentLikeBurstProps {
  liked: boolean;
  /** False when it wasn't taken. */
  onTap: () => boolean;
  label: string;
}

/** The heart under a moment. It answers the tap at once: a like bursts, and taking it back only bounces. */
export function VemoMomentLikeBurst({ liked, onTap, label }: VemoMomentLikeBurstProps) {
  const [shown, setShown] = useState({ liked, given: liked });
  if (shown.given !== liked) setShown({ liked, given: liked });
  const [play, setPlay] = useState<{ dots: readonly CSSProperties[] } | null>(null);
  const end = useRef(0);
  useEffect(() => () => clearTimeout(end.current), []);

  const tap = () => {
    if (play) return;
    vibration.vibrate(8);
    if (!onTap()) return;
    const isLike = !liked;
    setShown({ liked: isLike, given: liked });
    setPlay({ dots: isLike ? spawnDots() : [] });
    end.current = window.setTimeout(() => setPlay(null), isLike ? likeMs : unlikeMs);
  };

  return (
    <button
      type="button"
      className={`${css.button} ${shown.liked ? css.liked : ''}`}
      aria-pressed={shown.liked}
      onClick={tap}
    >
      <span className={`${css.heart} ${play ? css.bounce : ''}`}>
        {shown.liked ? <FullHeartIcon size={18} /> : <HeartIcon size={18} />}
      </span>
      {label}
      {play && play.dots.length > 0 && (
        <span className={css.burst} aria-hidden="true">
          {play.dots.map((style) => (
            <i key={String(style.backgroundColor) + style.width} style={style} />
          ))}
          <b>+1</b>
        </span>
      )}
    </button>
  );
}

function spawnDots(): CSSProperties[] {
  return Array.from({ length: 10 }, (_, at) => {
    const angle = (at / 10) * 2 * Math.PI + 0.35 * Math.random();
    const distance = 16 + 18 * Math.random();
    const side = 2 * (2.2 + 2.4 * Math.random());
    return {
      width: side,
      height: side,
      margin: -side / 2,
      backgroundColor: palette[at % palette.length],
      '--to': `${Math.cos(angle) * distance}px ${Math.sin(angle) * distance}px`,
    } as CSSProperties;
  });
}
