import { type RefObject, useLayoutEffect, useState } from 'react';

/** Moves the focus into a layer when it opens, and back to where it was when it closes. */
export function useLayerFocus(surface: RefObject<HTMLElement | null>, isLeaving: boolean): void {
  // Read while rendering, before anything else takes the focus.
  const [opener] = useState(() => document.activeElement);
  const [wasFramed] = useState(() => opener instanceof HTMLElement && isFramed(opener));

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

/** One whose frame is hidden matches as well. */
function isFramed(element: HTMLElement): boolean {
  return element.matches(':focus-visible') && element.style.outlineStyle !== 'none';
}

/**
 * After typing, browsers take any new focus for the keyboard's and draw a frame. Only who had one before, as somebody
 * has who moves by Tab, needs to see it again.
 */
function focusAgain(opener: HTMLElement, wasFramed: boolean): void {
  if (!wasFramed) {
    opener.style.outlineStyle = 'none';
    for (const event of ['blur', 'keydown']) opener.addEventListener(event, showFrame);
  }
  opener.focus({ preventScroll: true });
}

function showFrame({ type, currentTarget }: Event): void {
  // A window that goes to the back blurs what has the focus, and gives it back.
  if (type === 'blur' && currentTarget === document.activeElement) return;
  (currentTarget as HTMLElement).style.removeProperty('outline-style');
}
