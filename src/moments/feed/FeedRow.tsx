import { type ReactNode, type RefObject, startTransition, useEffect, useRef, useState } from 'react';
import css from './DiscoverPage.module.css';

/** How far from being seen a place is filled. */
const aheadPx = 1200;
const nearEndPx = 120;

interface FeedRowProps {
  scroller: RefObject<HTMLDivElement | null>;
  /** Is built at once. The others wait until the reader comes near. */
  isFirst: boolean;
  onNear?: () => void;
  children: ReactNode;
}

/** A place in the feed. It is filled well before it comes into sight, and then stays. */
export function FeedRow({ scroller, isFirst, onNear, children }: FeedRowProps) {
  const row = useRef<HTMLLIElement>(null);
  const [isFilled, setIsFilled] = useState(isFirst);
  const isWatched = !isFilled || onNear !== undefined;
  useNearness(row, scroller, isWatched ? `${aheadPx}px 0px` : undefined, () => {
    // In the pauses of scrolling.
    startTransition(() => setIsFilled(true));
    onNear?.();
  });
  return (
    <li ref={row} className={isFilled ? css.row : css.unfilled}>
      {isFilled && children}
    </li>
  );
}

/** Asks for more shortly before the reader gets to the end. Give each length of the list an end of its own. */
export function FeedEnd({ scroller, onNear }: Pick<FeedRowProps, 'scroller'> & { onNear: () => void }) {
  const end = useRef<HTMLLIElement>(null);
  useNearness(end, scroller, `0px 0px ${nearEndPx}px`, onNear);
  return <li ref={end} />;
}

/** Tells each time when the element comes near the visible part of the list. Without a margin it isn't watched. */
function useNearness(
  element: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
  rootMargin: string | undefined,
  onNear: () => void,
): void {
  const latest = useRef(onNear);
  latest.current = onNear;
  useEffect(() => {
    if (!rootMargin) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) latest.current();
      },
      { root: scroller.current, rootMargin },
    );
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [element, scroller, rootMargin]);
}
