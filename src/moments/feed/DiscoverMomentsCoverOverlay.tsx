import { useLayoutEffect, useRef } from 'react';
import { useStore } from '@/base';
import { sessionController } from '@/session';
import { CameraIcon, CommentIcon, FeatureUpdateDot, Spinner, VemoAvatar } from '@/ui';
import { barHeight, coverLook } from './coverMotion';
import css from './DiscoverMomentsCoverOverlay.module.css';
import type { DiscoverPull } from './DiscoverPull';
import { MomentCoverPicture } from './MomentCoverPicture';

interface CoverOverlayProps {
  pull: DiscoverPull;
  /** Without the status bar. */
  bodyHeight: number;
  range: number;
  url: string;
  isBusy: boolean;
  unreadCount: number;
  onCover: () => void;
  onCamera: () => void;
  onAvatar: () => void;
  onMessages: () => void;
}

/**
 * The cover with the user's name and picture. It gives way to a title bar as the list scrolls, whose first child it is.
 */
export function DiscoverMomentsCoverOverlay(props: CoverOverlayProps) {
  const { pull, bodyHeight, range, url, isBusy, unreadCount } = props;
  const session = useStore(sessionController, (state) => state.session);
  const name = session?.nickname || session?.username || '我';
  const overlay = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLDivElement>(null);
  const veil = useRef<HTMLDivElement>(null);
  const head = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const title = useRef<HTMLHeadingElement>(null);
  const camera = useRef<HTMLButtonElement>(null);

  // Painted by hand: React would be too slow for every step of a finger.
  useLayoutEffect(() => {
    const list = overlay.current!.parentElement!;
    let painted = '';
    const paint = () => {
      const { pull: pulled, settleMs } = pull.state;
      const look = coverLook(list.scrollTop, pulled, range);
      // Most of the time the cover has long gone.
      const wanted = `${look.away} ${pulled} ${settleMs}`;
      if (wanted === painted) return;
      painted = wanted;
      const height = pulled > 0 ? frame.current!.offsetHeight : 1;
      const settling = settleMs ? `transform ${settleMs}ms cubic-bezier(0.215, 0.61, 0.355, 1)` : '';
      for (const { current } of [frame, picture, head]) current!.style.transition = settling;
      // The frame cuts off what is above the title bar, and the picture within it moves at half the speed.
      frame.current!.style.overflow = look.away > 0 ? '' : 'visible';
      // In the end a pixel further: rounded, its dark edge would else look out below the title bar.
      frame.current!.style.transform = `translateY(${-look.away - look.progress}px)`;
      picture.current!.style.transform = `translateY(${look.away / 2}px) scaleY(${(height + pulled) / height})`;
      veil.current!.style.opacity = String(look.veil);
      head.current!.style.transform = `translateY(${pulled - look.away + 12 * look.progress}px)`;
      head.current!.style.opacity = String(look.head);
      head.current!.style.visibility = look.head > 0.02 ? '' : 'hidden';
      bar.current!.style.opacity = String(look.bar);
      bar.current!.style.visibility = look.progress > 0.01 ? '' : 'hidden';
      bar.current!.style.pointerEvents = look.progress < 0.35 ? 'none' : '';
      title.current!.style.opacity = String(look.title);
      camera.current!.dataset.over = look.progress > 0.6 ? 'bar' : 'cover';
    };
    paint();
    list.addEventListener('scroll', paint, { passive: true });
    const unsubscribe = pull.subscribe(paint);
    return () => {
      list.removeEventListener('scroll', paint);
      unsubscribe();
    };
  }, [pull, range]);

  const height = `calc(var(--vemo-inset-top) + ${bodyHeight}px)`;
  return (
    <div ref={overlay} className={css.overlay}>
      <div ref={frame} className={css.frame} style={{ height }}>
        <div ref={picture} className={css.picture}>
          <button
            type="button"
            className={css.cover}
            aria-label="更换封面"
            disabled={isBusy}
            onClick={props.onCover}
          >
            <MomentCoverPicture url={url} />
          </button>
          <div ref={veil} className={css.veil} />
          {isBusy && (
            <div className={css.busy}>
              <Spinner color="#fff" />
            </div>
          )}
        </div>
      </div>
      <div ref={head} className={css.head} style={{ top: height }}>
        <span className={css.name}>{name}</span>
        <button type="button" className={css.messages} onClick={props.onMessages}>
          <CommentIcon size={14} />
          消息
          {unreadCount > 0 && <b>{unreadCount < 100 ? unreadCount : '99+'}</b>}
        </button>
        <button type="button" className={css.avatar} aria-label="我的名片" onClick={props.onAvatar}>
          <VemoAvatar name={name} avatar={session?.avatar ?? ''} size={68} />
        </button>
      </div>
      <div ref={bar} className={css.bar} style={{ height: `calc(var(--vemo-inset-top) + ${barHeight}px)` }}>
        <h1 ref={title}>澜朵圈</h1>
      </div>
      <button
        ref={camera}
        type="button"
        className={css.camera}
        aria-label="发布澜朵圈"
        onClick={props.onCamera}
      >
        <CameraIcon size={24} />
        <span className={css.news}>
          <FeatureUpdateDot featureKey="moments_publish" />
        </span>
      </button>
    </div>
  );
}
