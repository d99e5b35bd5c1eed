import { type RefObject, useEffect, useRef, useState } from 'react';

/** Whether the element has come within a screen or so of being seen, so that long grids load what is looked at. */
export function useHasBeenNear<Kind extends Element>(): [RefObject<Kind | null>, boolean] {
  const element = useRef<Kind>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (isNear) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setIsNear(true);
      },
      { scrollMargin: '800px 0px' },
    );
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [isNear]);
  return [element, isNear];
}
