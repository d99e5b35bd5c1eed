import { type RefObject, useLayoutEffect, useState } from 'react';
import type { PlacedScreen } from './placeMenu';

/**
 * The size of a layer that fills the screen, with its top and bottom padding as the system's insets. Follows when
 * the device is turned.
 */
export function useScreen(layer: RefObject<HTMLElement | null>): PlacedScreen | null {
  const [screen, setScreen] = useState<PlacedScreen | null>(null);
  useLayoutEffect(() => {
    const element = layer.current!;
    const measure = () => {
      const { paddingTop, paddingBottom } = getComputedStyle(element);
      const { left, top, width, height } = element.getBoundingClientRect();
      setScreen({
        left,
        top,
        width,
        height,
        insetTop: Number.parseFloat(paddingTop),
        insetBottom: Number.parseFloat(paddingBottom),
      });
    };
    measure();
    addEventListener('resize', measure);
    return () => removeEventListener('resize', measure);
  }, [layer]);
  return screen;
}
