import { type RefObject, useLayoutEffect, useState } from 'react';

/** Moves the focus into a layer when it opens, and back to where it was when it closes. */
export function useLayerFocus(surface: RefObject<HTMLElement | null>, isLeaving: boolean): void {
  // Read while rendering, before anything else takes the focus.
  const [opener] = useState(() => document.activeElement);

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
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    }
    return undefined;
  }, [surface, isLeaving, opener]);
}
