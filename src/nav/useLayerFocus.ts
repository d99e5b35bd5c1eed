import { type RefObject, useLayoutEffect, useState } from 'react';

/** Moves the focus into a layer when it opens, and back to where it was when it closes. */
export function useLayerFocus(surface: RefObject<HTMLElement | null>, isLeaving: boolean): void {
  // Read while rendering, before anything else takes the focus.
  const [opener] = useState(() => document.activeElement);

  useLayoutEffect(() => {
    const element = surface.current!;
    if (!isLeaving) {
      if (!element.contains(document.activeElement)) element.focus({ preventScroll: true });
    } else if (document.activeElement === document.body || element.contains(document.activeElement)) {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    }
  }, [surface, isLeaving, opener]);
}
