/*
 * Lets a row be dragged to the left over a label and calls onSwipe when the drag was long or quick
 * enough. The press stores its start in a ref, the moves decide whether it is a swipe, and the
 * release or a cancel puts the row back. The offset is written straight to the element's style, so
 * following the finger needs no render.
 */
import { type PointerEvent, type ReactNode, useRef } from 'react';
import { swallowNextClick } from '@/ui';
import css from './SwipeRow.module.css';

const slopPx = 10;
const farShare = 0.4;
const flingPxPerMs = 0.7;

interface SwipeRowProps {
  /** What lies under the row and shows during the swipe. */
  label: string;
  /** Without it the row stays where it is. */
  onSwipe?: () => void;
  children: ReactNode;
}

/** A row that can be swiped to the left. It always springs back: whether it goes is the list's matter. */
export function SwipeRow({ label, onSwipe, children }: SwipeRowProps) {
  const front = useRef<HTMLDivElement>(null);
  const drag = useRef<{ x: number; y: number; atMs: number; isOn: boolean } | null>(null);

  const onDown = (event: PointerEvent) => {
    const { clientX: x, clientY: y, timeStamp: atMs } = event;
    drag.current = onSwipe && event.isPrimary && event.button === 0 ? { x, y, atMs, isOn: false } : null;
  };
  const onMove = (event: PointerEvent) => {
    const start = drag.current;
    if (!start) return;
    const moved = event.clientX - start.x;
    if (!start.isOn) {
      // Until the swipe is on, more than 10 px up, down or to the right gives up this press, which
      // leaves scrolling alone.
      if (Math.abs(event.clientY - start.y) > slopPx || moved > slopPx) drag.current = null;
      if (!drag.current || moved > -slopPx) return;
      start.isOn = true;
      front.current!.setPointerCapture(event.pointerId);
      front.current!.style.transition = 'none';
    }
    // Adding the slop back avoids a jump at the start: 11 px to the left shifts the row by 1 px.
    front.current!.style.transform = `translateX(${Math.min(0, moved + slopPx)}px)`;
  };
  const onEnd = (event: PointerEvent) => {
    const start = drag.current;
    drag.current = null;
    if (!start?.isOn) return;
    const element = front.current!;
    element.style.transition = '';
    element.style.transform = '';
    if (event.type === 'pointercancel') return;
    swallowNextClick(element);
    const moved = start.x - event.clientX;
    const speed = moved / Math.max(1, event.timeStamp - start.atMs);
    // In a row 300 px wide, 121 px is enough at any speed, and 50 px is enough within 60 ms.
    if (moved > element.clientWidth * farShare || speed > flingPxPerMs) onSwipe?.();
  };

  return (
    <div className={css.row}>
      <span className={css.under} aria-hidden="true">
        {label}
      </span>
      <div
        ref={front}
        className={css.front}
        onPointerDown={onDown}
        onPointerMove={onMove}
        onPointerUp={onEnd}
        onPointerCancel={onEnd}
      >
        {children}
      </div>
    </div>
  );
}
