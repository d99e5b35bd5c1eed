/*
 * Turns pointer events into a scale and an offset for its children. The fingers now down are kept
 * in a map; each move compares their grip before and after and derives the next view from the last
 * one. At scale 1 a single finger is left to the surrounding scroller.
 */
import { type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { clamp } from '@/base';
import css from './AlbumSendPreview.module.css';

interface Point {
  x: number;
  y: number;
}

interface View extends Point {
  scale: number;
}

const unzoomed: View = { scale: 1, x: 0, y: 0 };
const largest = 4;

/** Its content grows under two fingers and can then be moved by one. */
export function PinchZoom({ children }: { children: ReactNode }) {
  const [view, setView] = useState(unzoomed);
  // Changed in place and kept out of the state, since a finger going down or up needs no new
  // render by itself.
  const fingers = useRef(new Map<number, Point>()).current;

  const onPointerDown = ({ pointerId, clientX: x, clientY: y, currentTarget }: PointerEvent<HTMLElement>) => {
    fingers.set(pointerId, { x, y });
    // With one finger on a picture that isn't zoomed the pager turns the page.
    if (fingers.size > 1 || view.scale > 1) currentTarget.setPointerCapture(pointerId);
  };
  const onPointerMove = ({ pointerId, clientX: x, clientY: y, currentTarget }: PointerEvent<HTMLElement>) => {
    // A mouse moves without being pressed, and such moves don't count.
    if (!fingers.has(pointerId)) return;
    const before = gripOf(fingers);
    fingers.set(pointerId, { x, y });
    const after = gripOf(fingers);
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    setView((was) => {
      // Returning the same object spares a render while the pager scrolls.
      if (fingers.size < 2 && was.scale === 1) return was;
      const factor = before.span > 0 ? after.span / before.span : 1;
      const scale = clamp(was.scale * factor, 1, largest);
      // What lies under the fingers stays there.
      const follow = (offset: number, from: number, to: number, middle: number, side: number) => {
        // With the middle at 200, a grip resting at 300 and the scale going from 1 to 2, the
        // offset becomes 100 - 100 * 2 = -100, so the point at 300 stays put.
        const moved = to - middle - ((from - middle - offset) * scale) / was.scale;
        // Half of what sticks out: a side of 400 at scale 2 may move 200 either way. At scale 1
        // the room is 0, which centres the picture again.
        const room = (side * (scale - 1)) / 2;
        return clamp(moved, -room, room);
      };
      return {
        scale,
        x: follow(was.x, before.x, after.x, left + width / 2, width),
        y: follow(was.y, before.y, after.y, top + height / 2, height),
      };
    });
  };
  // The next move takes its grip from the fingers that are left, so the picture doesn't jump when
  // one of two is lifted.
  const lift = ({ pointerId }: PointerEvent<HTMLElement>) => void fingers.delete(pointerId);

  return (
    <div
      className={css.zoom}
      style={{ touchAction: view.scale > 1 ? 'none' : 'pan-x' }}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={lift}
      onPointerCancel={lift}
    >
      <div
        className={css.zoomed}
        style={{ transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})` }}
      >
        {children}
      </div>
    </div>
  );
}

/** The middle between the fingers, and how far they are apart. */
function gripOf(fingers: ReadonlyMap<number, Point>): Point & { span: number } {
  // Takes the two fingers that went down first; further ones are ignored.
  const [first = { x: 0, y: 0 }, second] = fingers.values();
  // A span of 0 stands for a single finger and makes the zoom factor 1, so the picture only moves.
  if (!second) return { ...first, span: 0 };
  const span = Math.hypot(first.x - second.x, first.y - second.y);
  return { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2, span };
}
