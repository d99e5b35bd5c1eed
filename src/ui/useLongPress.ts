import { type DOMAttributes, type PointerEvent, useEffect, useRef } from 'react';

export interface PressPoint {
  x: number;
  y: number;
  /** The element that holds the handlers, as it lies on the screen. */
  rect: DOMRect;
}

type PressHandlers = DOMAttributes<HTMLElement>;

const slopPx = 10;

/**
 * Handlers for an element that answers to a long press: by finger, by a held mouse button or by the right one.
 * The click at its end is swallowed, so that a long press never also taps. Give the element `user-select: none`.
 */
export function useLongPress(
  onLongPress: ((point: PressPoint) => void) | undefined,
  delayMs = 500,
): PressHandlers {
  const press = useRef({ x: 0, y: 0, timer: 0, hasFired: false }).current;
  useEffect(() => () => clearTimeout(press.timer), [press]);
  if (!onLongPress) return {};

  const fire = (element: HTMLElement, x: number, y: number) => {
    clearTimeout(press.timer);
    press.hasFired = true;
    onLongPress({ x, y, rect: element.getBoundingClientRect() });
  };
  const cancel = () => clearTimeout(press.timer);

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      cancel();
      press.hasFired = false;
      if (event.button !== 0 || !event.isPrimary) return;
      const { currentTarget: element, clientX: x, clientY: y } = event;
      press.x = x;
      press.y = y;
      press.timer = window.setTimeout(() => fire(element, x, y), delayMs);
    },
    onPointerMove(event) {
      if (Math.hypot(event.clientX - press.x, event.clientY - press.y) > slopPx) cancel();
    },
    onPointerUp: cancel,
    onPointerLeave: cancel,
    // The browser took the finger over for scrolling.
    onPointerCancel: cancel,
    onContextMenu(event) {
      event.preventDefault();
      // On a phone this may come a moment before or after the timer.
      if (!press.hasFired) fire(event.currentTarget, event.clientX, event.clientY);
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
