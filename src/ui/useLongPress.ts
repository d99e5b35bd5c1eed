import { type DOMAttributes, type PointerEvent, useEffect, useState } from 'react';

export interface PressPoint {
  x: number;
  y: number;
  /** The element that holds the handlers, as it lies on the screen. */
  rect: DOMRect;
}

type PressHandlers = DOMAttributes<HTMLElement>;

const slopPx = 10;

/** The second comes when the browser takes the finger over for scrolling. */
const ends = ['pointerup', 'pointercancel'];

function makePress() {
  const press = {
    x: 0,
    y: 0,
    timer: 0,
    hasFired: false,
    cancel() {
      clearTimeout(press.timer);
      for (const end of ends) removeEventListener(end, press.cancel, { capture: true });
    },
  };
  return press;
}

/**
 * Handlers for an element that answers to a long press: by finger, by a held mouse button or by the right one.
 * The click at its end is swallowed, so that a long press never also taps. Give the element `user-select: none`.
 */
export function useLongPress(
  onLongPress: ((point: PressPoint) => void) | undefined,
  delayMs = 500,
): PressHandlers {
  const [press] = useState(makePress);
  useEffect(() => press.cancel, [press]);
  if (!onLongPress) return {};

  const fire = (element: HTMLElement, x: number, y: number) => {
    press.cancel();
    press.hasFired = true;
    onLongPress({ x, y, rect: element.getBoundingClientRect() });
  };

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      press.cancel();
      press.hasFired = false;
      if (event.button !== 0 || !event.isPrimary) return;
      const { currentTarget: element, clientX: x, clientY: y } = event;
      press.x = x;
      press.y = y;
      press.timer = window.setTimeout(() => fire(element, x, y), delayMs);
      // The element itself doesn't hear the end when it has been moved in the document meanwhile.
      for (const end of ends) addEventListener(end, press.cancel, { capture: true });
    },
    onPointerMove(event) {
      if (Math.hypot(event.clientX - press.x, event.clientY - press.y) > slopPx) press.cancel();
    },
    onPointerLeave: press.cancel,
    onContextMenu(event) {
      event.preventDefault();
      // On a phone this may come a moment before or after the timer.
      if (!press.hasFired) fire(event.currentTarget, event.clientX, event.clientY);
    },
    onKeyDownCapture() {
      // No click follows a menu that a key has opened.
      press.hasFired = false;
    },
    onTouchEnd(event) {
      // Else the click would land on the menu that has opened under the finger.
      if (press.hasFired && event.cancelable) event.preventDefault();
      press.hasFired = false;
    },
    onClickCapture(event) {
      if (!press.hasFired) return;
      press.hasFired = false;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
