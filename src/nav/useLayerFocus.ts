import { type RefObject, useLayoutEffect, useState } from 'react';

/** Moves the focus into a layer when it opens, and back to where it was when it closes. */
export function useLayerFocus(surface: RefObject<HTMLElement | null>, isLeaving: boolean): void {
  // Read while rendering, before anything else takes the focus.
  const [opener] = useState(() => document.activeElement);
  const [wasFramed] = useState(() => opener?.matches(':focus-visible') === true);

  useLayoutEffect(() => {
    const element = surface.current!;
    if (!isLeaving) {
      // The focus needs the layout, which is made anyway with the next frame.
      const frame = requestAnimationFrame(() => {
        if (!element.contains(document.activeElement)) element.focus({ preventScroll: true });
      });
      return () => cancelAnimationFrame(frame);
    }
    if (document.activeElement === document.body || element.contains(document.activeElement)) {
      if (opener instanceof HTMLElement) focusAgain(opener, wasFramed);
    }
    return undefined;
  }, [surface, isLeaving, opener, wasFramed]);
}

/**
 * After typing, browsers take any new focus for the keyboard's and draw a frame. Only who had one before, as somebody
 * has who moves by Tab, needs to see it again.
 */
function focusAgain(opener: HTMLElement, isFramed: boolean): void {
  if (!isFramed) {
    opener.style.outlineStyle = 'none';
    opener.addEventListener('blur', () => opener.style.removeProperty('outline-style'), { once: true });
  }
  opener.focus({ preventScroll: true });
}
